// What scripts can do in a network game. tests/network/ plays the scenarios themselves.
#include "game/builtin/registrar.h"
#include "game/resource/crew.h"
#include "game/script/calls.h"
#include "game/script/schedule.h"
#include "game/ship/handles.h"
#include "game/zrnet/callbacks.h"
#include "game/zrnet/lobby/settings.h"
#include "game/zrnet/sync/sync.h"
#include "tests/support/netmachines.h"
#include "tests/support/testship.h"

#include <gmock/gmock.h>

namespace {

// The scripts run on the host.
class NetScripts : public ShipTest {
protected:
    NetScripts() {
        interpretInitGameOpcodes();
        net.startGame();
    }

    std::string ask(const std::string& statements) {
        return host.run([&] {
            const Script script(
                "proc asked { return \"\" + body() }\n"
                "proc body {\n" +
                statements + "\n}");
            return answerOf(script, "asked");
        });
    }
    static std::string answerOf(const Script& script, std::string_view procedure) {
        ScriptArg result;
        interpretCallProcedureResult(script, script.number(procedure), &result, {});
        return result.text;
    }

    NetMachines net;
    NetMachine &host = net.host(), &ann = net.join("Ann");
};

class NetCallbacks : public NetScripts {
protected:
    NetCallbacks() {
        for (int frame = 0; frame < 5; ++frame) interpretRunAll();
        for (const int id : {1, 2}) netCallbackBind(id, listener.proc("hear"));
        host.onMessage = netCallbackReceive;
    }
    std::string heardAfter(uint32_t milliseconds) {
        net.wait(milliseconds);
        host.run(netCallbackRunDue);
        return answerOf(listener, "take");
    }

    Script listener{R"(
        var heard = ""
        proc hear(id, from, sent, due, text) { heard += text + from + " " }
        proc again(id, from, sent, due, text) { heard += floor((due - sent) * 10 + 0.5); netCallback(0, id, 0, "") }
        proc take { var was = heard; heard = ""; return was })"};
};

}  // namespace

TEST_F(NetCallbacks, RunByDueTimeThenInOrderAndReachWhomTheyName) {
    ask(R"(netCallback(0, 1, 2, "late"); netCallback(0, 2, 0, "a"); netCallback(0, 1, 0, "b")
           netCallback(-1, 1, 0, "nobody"); netCallback(0, 9, 0, "unbound"))");
    EXPECT_EQ(heardAfter(0), "a0 b0 ");
    EXPECT_TRUE(ann.heard.empty());
    ask(R"(netCallback(65535, 1, 0.5, "all"); netCallback(1, 1, 0, "Ann's"))");
    EXPECT_EQ(heardAfter(0), "");
    EXPECT_EQ(ann.heard.size(), 2u);
    EXPECT_EQ(heardAfter(2000), "all0 late0 ");
}

TEST_F(NetCallbacks, ClearingKeepsOrDropsTheHandler) {
    const std::string both = R"(netCallback(0, 1, 0, "one"); netCallback(0, 2, 0, "two"))";
    ask(both + "\nclearNetCallback(1); clearNetCallbackHandler(2)");
    EXPECT_EQ(heardAfter(0), "");
    ask(both);
    EXPECT_EQ(heardAfter(0), "one0 ");
}

TEST_F(NetCallbacks, OneThatCallsItselfRunsOnceATick) {
    netCallbackBind(1, listener.proc("again"));
    ask(R"(netCallback(0, 1, 0.3, ""))");
    EXPECT_EQ(heardAfter(300), "3");
    EXPECT_EQ(heardAfter(0), "0");
}

TEST_F(NetCallbacks, ThoseThatFallDueDuringAMovieFollowIt) {
    ask(R"(netCallback(0, 1, 0, "on"))");
    interpretSetEnabled(0);
    host.run(netCallbackRunDue);
    interpretSetEnabled(1);
    EXPECT_EQ(heardAfter(0), "on0 ");
}

TEST_F(NetCallbacks, APeerSpeaksForItselfAndCannotFillTheMemory) {
    Packet packet(NetMessage::scriptCall);
    packet.WriteShort(1).WriteShort(7).WriteInt(0).WriteInt(host.run(netGetTime)).WriteString("x");
    ann.run([&] { netSendToSlot(hostSlot, packet); });
    EXPECT_EQ(heardAfter(0), "x1 ");

    for (int i = 0; i < 1500; ++i) {
        packet.Rewind();
        netCallbackReceive(1, packet);
    }
    EXPECT_EQ(heardAfter(0).size(), 1024u * 3);

    // Nor stop the others' calls, by two times that have no order.
    ask(R"(netCallback(0, 1, 0, "on"))");
    for (const uint32_t later : {0xA0000000u, 0x40000000u}) {
        Packet strange(NetMessage::scriptCall);
        strange.WriteShort(9).WriteShort(1).WriteInt(0);
        strange.WriteInt(host.run(netGetTime) + later).WriteString("");
        netCallbackReceive(1, strange);
    }
    EXPECT_EQ(heardAfter(0), "on0 ");
}

TEST_F(NetScripts, SlotsAnswerAndWrongOnesAreEmpty) {
    gameSettings().shipLists[2] = {{"First", 40}, {"Second", 60}};
    PlayerSlot& record = host.session.slots[1];
    record.race = 2;
    record.shipIndex = 1;
    record.selection.shipName = "Debt";
    record.selection.counts = {1, 0};
    record.selection.experience[0] = 1.25f;
    record.selection.eliteOfficers[1] = true;
    const std::pair<const char*, const char*> cases[] = {
        {"getSlotPlayerName(1) + getSlotShipName(1) + getSlotShipClass(1)", "AnnDebtSecond"},
        {"getSlotCrew(1) * 10 + getSlotMarines(1)", "10"},
        {"floor(getSlotCrewExperience(1) * 100 + getSlotMarinesExperience(1))", "126"},
        {"getSlotEliteOfficer(1, 1) - getSlotEliteOfficer(1, 0) - getSlotEliteOfficer(1, 6)", "1"},
        {"getSlotPointCost(1)", "165"},
        {"isSlotLocal(0) - isSlotLocal(1) - isSlotLocal(12)", "1"},
        {"getSlotShipClass(0) + getSlotPlayerName(-1) + getSlotString(1, 32) + getSlotType(12)",
         "0"},
        {"getNetIdFromSlot(99) + getShipFromSlot(-1) + isShipLocal(0)", "1"},
        {"addShipToScenario(0, \"Raft\")", "0"},
    };
    for (const auto& [expression, expected] : cases)
        EXPECT_EQ(ask(std::string("return ") + expression), expected) << expression;

    ask(R"(setSlotString(1, 4, "x"); setSlotString(1, 4, "x"); setSlotString(1, 32, "y"))");
    net.settle();
    EXPECT_EQ(ann.heard.size(), 1u);
    ask("getSlotRace(\"one\")");
    EXPECT_THAT(scriptOutput(), testing::HasSubstr("invalid arg 1"));
}

TEST_F(NetScripts, HearOfShipsThatChangeHands) {
    Script script(R"(
        var heard = ""
        proc switched(oldSlot, oldShip, slot, ship) { heard += oldSlot + "," + oldShip + "," + slot + "," + ship + " " }
        proc taken(taker, ship) { heard += taker + "," + ship }
        proc listen { setSwitchShipHandler(switched); setTakeOverShiphandler(taken); return "" }
        proc take { return heard })");
    host.run([&] {
        answerOf(script, "listen");
        for (const int slot : {3, 12}) {
            Packet packet(NetMessage::switchShip);
            packet.WriteShort(-1).WriteInt(0).WriteShort(slot).WriteInt(7);
            netDispatchSyncMessage(packet);
        }
        netCallTakeOverShip(5, 6);
    });
    EXPECT_EQ(answerOf(script, "take"), "-1,0,3,7 5,6");
}

TEST_F(NetScripts, FitAShipOut) {
    Ship* const ship = addCruiser("Ember");
    interpretAddHandle(ship);
    const std::string it = std::to_string(static_cast<int>(interpretGetShipHandle(ship)));
    EXPECT_EQ(ask("var ship = " + it + R"(
        shipSetLegendaryOfficer(ship, 1, 1); shipSetLegendaryOfficer(ship, 5, 1)
        shipSetLegendaryOfficer(ship, 6, 1); shipSetLegendaryOfficer(ship, 6, 0)
        return shipSetLifeForms(ship, 0, 77) + shipSetLifeForms(ship, 1, 9) +
               shipSetLifeForms(ship, 2, 5) + shipSetLegendaryOfficer(ship, 9, 1))"),
              "2");
    EXPECT_EQ(ship->Legendary, Flags<Officer>({Officer::weapons, Officer::medical}));
    EXPECT_EQ(shipGetPeople(ship, ShipPeople::crew, PeopleKind::all), 77);
    EXPECT_EQ(shipGetPeople(ship, ShipPeople::marines, PeopleKind::all), 9);
}
