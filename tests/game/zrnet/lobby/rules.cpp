// Scenarios, settings, slots and prices, without a screen.
#include "game/ship/load/classes.h"
#include "game/zrnet/lobby/cmdline.h"
#include "game/zrnet/lobby/findgame.h"
#include "game/zrnet/lobby/lobby.h"
#include "game/zrnet/lobby/room.h"
#include "game/zrnet/lobby/scenarios.h"
#include "game/zrnet/lobby/screens/sliders.h"
#include "game/zrnet/lobby/selection.h"
#include "game/zrnet/lobby/slots.h"
#include "tests/support/script.h"
#include "tools/script/assembler.h"

#include <algorithm>

namespace {

using Texts = std::vector<std::string>;
using Pair = std::array<int, 2>;

// --- Scenarios

class LobbyScenarios : public ScriptFilesTest {
protected:
    ~LobbyScenarios() override { netScenarioClear(); }

    void add(const std::string& name, const std::string& type, const std::string& more = "") {
        const auto script =
            make::assembleScript("proc mscenarioGetType { return " + type + " }\n" +
                                     "proc mscenarioGetName { return \"" + name + "\" }\n" + more,
                                 name);
        ASSERT_EQ(script.error, "");
        folder.put(name + "/" + name + "info.int", script.code);
    }
    const ScenarioData& only(const std::string& procedures) {
        add("duel", "1", procedures);
        folder.put("netscen.lst", "duel");
        netScenarioReload();
        lobbyResetNetState();
        return *netScenarioSelected(gameSettings());
    }
};

TEST_F(LobbyScenarios, TheFirstLineNamesThemAndEachTellsItsKind) {
    for (const auto& [name, type] : {std::pair("duel", "1"),
                                     {"ctf", "1"},
                                     {"saga", "0"},
                                     {"other", "1"},
                                     {"not", "2"},
                                     {"low", "-1"},
                                     {"high", "99999999"},
                                     {"text", "\"1\""}})
        add(name, type);
    folder.put("bad/badinfo.int", "no script");
    folder.put("netscen.lst", "duel  gone bad\tsaga not low high text ctf\r\nother\n");
    netScenarioReload();
    netScenarioReload();
    EXPECT_EQ(netScenarioNames(ScenarioKind::quickMatch), (Texts{"duel", "ctf"}));
    EXPECT_EQ(netScenarioNames(ScenarioKind::campaign), Texts{"saga"});
    EXPECT_EQ(netScenarioCount(ScenarioKind::none), 0);
}

TEST_F(LobbyScenarios, WithoutAnAnswerOfTheRightTypeTheLobbyHasItsOwn) {
    const ScenarioData& duel = only(R"(
        proc mscenarioGetDesc { return 7 }
        proc mscenarioGetDefaultDiff { return 4.5 }
        proc mscenarioGetDefaultKills { return 0x10003 })");
    EXPECT_EQ(duel.GetDesc(), "Missing");
    EXPECT_EQ(duel.GetStartScript(), "network.int");
    EXPECT_EQ(duel.GetDefaultDiff(), 2);
    EXPECT_EQ(duel.GetDefaultKills(), 3);

    const auto time = &ScenarioData::ModifyTimeLimit, kills = &ScenarioData::ModifyKills,
               points = &ScenarioData::ModifyMaxShipPointValue;
    for (const auto& [modify, from, up, to] : {std::tuple(time, 90, true, 10),
                                               {time, 10, false, 90},
                                               {time, 45, true, 50},
                                               {kills, 50, true, 1},
                                               {kills, 1, false, 50},
                                               {points, -1, true, 5},
                                               {points, -1, false, 50},
                                               {points, 50, true, -1},
                                               {points, 5, false, -1}})
        EXPECT_EQ((duel.*modify)(from, up), to) << from;
}

Packet packetOf(const GameSettings& settings) {
    Packet packet(NetMessage::gameSettings);
    gameSettingsWrite(settings, packet);
    return packet;
}

TEST_F(LobbyScenarios, AClientFindsTheHostsByItsStartScriptAndKeepsHisValuesWithoutIt) {
    folder.put("ours.int", "");
    only(R"(proc mscenarioGetStartScript { return "ours.int" })");
    GameSettings host = gameSettings();
    host.kills = 33;
    for (const auto& [index, script, found] :
         {std::tuple(0, "ours.int", true), {5, "ours.int", true}, {0, "theirs.int", false}}) {
        gameSettings().shipLists[0] = {{"Stale"}};
        host.quickMatchIndex = index;
        host.startScript = script;
        Packet packet = packetOf(host);
        lobbyReceiveSettings(packet);
        EXPECT_EQ(gameSettings().kills, 33);
        EXPECT_EQ(lobbyGetCurrent(), script);
        EXPECT_EQ(shipListCount(gameSettings(), 0), 0);
        EXPECT_EQ(netScenarioSelected(gameSettings()) != nullptr, found);
    }
}

// --- Settings

TEST(LobbySettings, OnTheWire) {
    GameSettings settings;
    settings.scenarioKind = ScenarioKind::quickMatch;
    settings.gameType = GameType::open;
    settings.timeLimit = 90;
    settings.difficulty = 3;
    settings.kills = 10;
    settings.teamsSharePoints = false;
    settings.quickMatchIndex = 2;
    settings.maxShipPointValue = 300;
    settings.bandwidth = 2048;
    const std::vector<uint8_t> payload{0,   1,   0,   0,   0, 1, 0,    90,   1, 0, 3, 0, 10, 0,
                                       255, 255, 255, 255, 0, 0, 0,    2,    0, 0, 0, 0, 1,  44,
                                       0,   0,   0,   0,   0, 0, 0xF0, 0x3F, 0, 0, 8, 0};
    const Packet packet = packetOf(settings);
    const auto sent = packet.GetFrame().subspan(Packet::headerSize);
    EXPECT_EQ(std::vector(sent.begin(), sent.end()), payload);
}

TEST(LobbySettings, AHostileHostGetsNothingHarmfulThrough) {
    GameSettings host, ours;
    host.gameSpeed = 0;
    host.bandwidth = INT32_MAX;
    for (const char* script : {"..\\x.int", "@/tmp/x.int", "/x.int", "c:x.int", "options.cfg"}) {
        host.startScript = script;
        Packet packet = packetOf(host);
        ASSERT_TRUE(gameSettingsRead(ours, packet));
        EXPECT_EQ(ours.startScript, usualStartScript) << script;
    }
    EXPECT_EQ(ours.gameSpeed, 0.6);
    EXPECT_EQ(ours.bandwidth, 20480);

    host.gameSpeed = NAN;
    for (Packet packet : {packetOf(host), Packet(NetMessage::gameSettings).WriteShort(1)})
        EXPECT_FALSE(gameSettingsRead(ours, packet));
    EXPECT_EQ(ours.scenarioKind, ScenarioKind::campaign);
}

TEST(LobbySettings, SlidersGoInStepsAndFindTheirValuesAgain) {
    constexpr ScreenRange range{0, 168};
    EXPECT_DOUBLE_EQ(netGameSpeedAt(84, range), 0.9);
    EXPECT_EQ(netBandwidthAt(84, range), 10752);
    EXPECT_EQ(netGameSpeedPosition(1.2, range), 168);
    for (int position = 0; position <= range.maximum; ++position) {
        const double speed = netGameSpeedAt(position, range);
        EXPECT_DOUBLE_EQ(netGameSpeedAt(netGameSpeedPosition(speed, range), range), speed);
        const int bandwidth = netBandwidthAt(position, range);
        EXPECT_EQ(netBandwidthAt(netBandwidthPosition(bandwidth, range), range), bandwidth);
    }
    EXPECT_STREQ(netBandwidthDescription(2048), "28kbps modem");
    EXPECT_STREQ(netBandwidthDescription(2049), "56kbps modem");
    EXPECT_STREQ(netBandwidthDescription(13312), "LAN/DSL/cable modem");
}

// --- Slots and prices

class LobbySlots : public testing::Test {
protected:
    LobbySlots() {
        folder.put("ships/cutter/cutter.shp",
                   "Name: Cutter\r\n#Crew: 1: 1\r\ncrew: 350: 300: 7\r\nMarines: 40: 9\r\n");
        folder.put("ships/barge/barge.shp", "Name: Barge\nCrew: 20: 15\nMarines: 5\n");
        shipsScanClassFiles();
        gameSettings().shipLists = {
            {{{"Cutter", 40}, {"Barge", 10}}, {{"Cutter", 90}}, {}, {{"Barge", 20}}}};
        gameSettingsEdit() = gameSettings();
        slotsResetAll();
    }
    static PlayerSlot& seat(int slot, SlotType type, int team) {
        PlayerSlot& record = playerSlot(slot);
        record.type = type;
        record.team = team;
        lobbySlotChanged(slot);
        return record;
    }

    OpenDataFolder folder;
};

TEST_F(LobbySlots, WhatAnOutfitCosts) {
    PlayerSlot record = playerSlot(0);
    EXPECT_EQ(record.selection.counts, (Pair{300, 40}));
    record.selection.experience = {1.25f, 1.5f};
    EXPECT_EQ(selectionCost(record), 80);
    record.selection.eliteOfficers = {true, false, false, false, true, false};
    EXPECT_EQ(selectionCost(record), 230);
    record.selection.counts = {305, 30};  // half of the room costs a quarter of the ship
    EXPECT_EQ(selectionCost(record), 240);

    slotSetShipIndex(0, 1);  // which has no room at all
    selectionChangeCount(playerSlot(0).selection, selectionCrew, 1, 20);
    EXPECT_EQ(playerSlot(0).selection.counts, (Pair{16, 4}));
    EXPECT_EQ(selectionCost(playerSlot(0)), 10);
    EXPECT_EQ(classCrewData("Unknown").maximum, 2);
}

TEST_F(LobbySlots, CountsAndExperienceStopAtTheirEnds) {
    for (const auto& [from, kind, step, to] :
         {std::tuple(Pair{1, 0}, selectionCrew, -1, Pair{1, 0}),
          {{1, 0}, selectionMarines, -1, {1, 0}},
          {{1, 9}, selectionMarines, 1, {1, 9}},
          {{2, 8}, selectionMarines, 1, {1, 9}},
          {{10, 0}, selectionCrew, 1, {10, 0}}}) {
        ShipSelection selection{.counts = from};
        selectionChangeCount(selection, kind, step, 10);
        EXPECT_EQ(selection.counts, to);
    }
    ShipSelection selection;
    for (int i = 0; i < 60; ++i) selectionChangeExperience(selection, selectionCrew, 1);
    for (int i = 0; i < 25; ++i) selectionChangeExperience(selection, selectionCrew, -1);
    EXPECT_EQ(selection.experience[selectionCrew], 1.25f);
}

TEST_F(LobbySlots, TeamsAndEscortsPayTogetherButEmptySlotsAreFree) {
    seat(0, SlotType::human, 3);  // the team of the open slot 3
    seat(1, SlotType::human, 3);
    seat(2, SlotType::computer, 3);
    seat(4, SlotType::computer, 3);
    const auto total = [](int slot) { return selectionTeamCost(playerSlot(slot), slot); };
    EXPECT_EQ(total(1), 160);
    gameSettings().teamsSharePoints = false;
    EXPECT_EQ((std::array{total(0), total(1), total(2)}), (std::array{120, 40, 120}));
}

TEST_F(LobbySlots, ANewcomerIsOnNobodysTeam) {
    seat(0, SlotType::human, 0);
    seat(2, SlotType::computer, 1);
    for (const int slot : {1, 4}) lobbySeatPlayer(slot, "Ann", {});
    EXPECT_EQ(playerSlot(1).team, 2);
    EXPECT_EQ(playerSlot(4).team, 4) << "its own, where nobody has it";
}

TEST_F(LobbySlots, ExactlyOneMachineFliesAComputersShip) {
    const auto drivers = [] {
        std::vector<int> slots;
        for (const int own : {0, 2, 7}) {
            netState().ownSlot = own;
            netSession().isHost = own == 0;
            if (slotIsControlledHere(5)) slots.push_back(own);
        }
        return slots;
    };
    seat(0, SlotType::human, 0);
    seat(5, SlotType::computer, 3);
    EXPECT_EQ(drivers(), std::vector{0});
    seat(2, SlotType::human, 3);
    seat(7, SlotType::human, 3);
    EXPECT_EQ(drivers(), std::vector{2});
    slotNextEscort(5);
    EXPECT_EQ(drivers(), std::vector{7});
    slotResetToOpen(7);  // and nobody has repaired the escort yet
    EXPECT_EQ(drivers(), std::vector{0});

    lobbyClearSlot(2);
    netState().gameActive = true;
    seat(2, SlotType::human, 3);  // a latecomer
    EXPECT_EQ(drivers(), std::vector{0});
}

TEST_F(LobbySlots, RacesWithoutAnAffordableShipArePassedOver) {
    gameSettings().maxShipPointValue = 20;
    slotNextRace(0);
    EXPECT_EQ(playerSlot(0).race, 3);
    slotNextRace(0);
    EXPECT_EQ((Pair{playerSlot(0).race, playerSlot(0).shipIndex}), (Pair{0, 1}));
    EXPECT_EQ(playerSlot(0).selection.counts, (Pair{15, 5}));
}

TEST_F(LobbySlots, NewSettingsTakeOnlyWhatIsOverTheLimit) {
    netSetHost(true);
    for (const int slot : {1, 2}) slotSetShipIndex(slot, 1);
    playerSlot(1).selection.experience[selectionCrew] = 1.5f;
    playerSlot(2).selection.eliteOfficers[0] = true;
    gameSettingsEdit().maxShipPointValue = 30;
    lobbyConfirmSettings();
    for (const auto& [slot, cost] : {Pair{0, 10}, {1, 20}, {2, 10}}) {
        EXPECT_EQ(slotShipClassName(playerSlot(slot)), "Barge");
        EXPECT_EQ(selectionCost(playerSlot(slot)), cost);
    }
}

// --- Finding a game

TEST(LobbyGameList, TheSelectionStaysWithItsGame) {
    FakeClock clock;
    const Installed<Clock> installed(clock);
    const auto announce = [](const char* name, uint32_t ip, bool open = true) {
        gameListUpdate(name, {.type = NetProtocol::ip, .ipAddress = ip, .ipPort = 6003}, false,
                       open);
    };
    announce("", 1);
    announce("Duel", 2);
    announce("Duel", 3);
    gameListSelect(2);
    clock.advance(10000);
    announce("Duel", 3);
    gameListExpire();
    EXPECT_EQ(gameListNames(), (Texts{"Fixed game name", "Duel", "Duel"}));
    clock.advance(1);
    gameListExpire();
    EXPECT_EQ(gameListSelected(), 0);
    EXPECT_EQ(gameListGetSelectedAddress()->ipAddress, 3u);
    announce("Duel", 3, false);
    for (uint32_t ip = 10; ip < 400; ++ip) announce("Flood", ip);
    EXPECT_FALSE(gameListGetSelectedAddress());
    EXPECT_EQ(gameListNames().size(), 256u);
}

TEST(LobbyCommandLine, TheFirstNameStaysAndRetriesEndAfterAMinute) {
    netCmdLineName(" \xE6\x97\xA5 ");  // nothing that the fonts have
    netCmdLineName("J\xC3\xB6rg and others");
    netCmdLineName("Second");
    lobbySetPlayerName("Options");
    EXPECT_EQ(lobbyPlayerName(), "J\xF6rg and ot");

    FakeClock clock;
    const Installed<Clock> installed(clock);
    EXPECT_FALSE(netConnectRetryWindow());
    clock.advance(60000);
    EXPECT_FALSE(netConnectRetryWindow());
    clock.advance(1);
    EXPECT_TRUE(netConnectRetryWindow());
}

}  // namespace
