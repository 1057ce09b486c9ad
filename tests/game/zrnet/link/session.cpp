#include "game/zrnet/link/dispatch.h"
#include "tests/support/hostilepeer.h"

#include <gmock/gmock.h>
#include <random>

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using Heard = NetMachine::Heard;
using enum NetMessage;

namespace {

class SessionTest : public testing::Test {
protected:
    bool allPlay() {
        return std::ranges::all_of(net.machines, [](const NetMachine& machine) {
            return !machine.session.started() || machine.state.gameActive;
        });
    }
    // Each player gets what another sends to all, and what he sends to him, exactly once.
    void expectEverybodyHearsEverybody() {
        for (NetMachine& from : net.machines) {
            for (NetMachine& machine : net.machines) machine.heard.clear();
            from.run([] {
                netSendToAllPlayers(Packet(cloak));
                for (int slot = -1; slot <= slotCount; ++slot) netSendToSlot(slot, Packet(chat));
            });
            net.settle();
            for (NetMachine& to : net.machines) {
                std::vector<Heard> expected;
                if (&to != &from) expected = {{from.slot(), cloak}, {from.slot(), chat}};
                EXPECT_EQ(to.heard, expected) << from.slot() << " to " << to.slot();
            }
        }
    }

    static std::vector<std::string> noticesInGame(const NetMachine& machine) {
        auto lines = machine.notices;
        std::erase_if(lines, [](const std::string& line) { return line.starts_with("Duel at"); });
        return lines;
    }

    NetMachines net;
    NetMachine& host = net.host();
};

}  // namespace

// --- Finding and joining

TEST_F(SessionTest, AHostAnnouncesItsGameEveryFiveSeconds) {
    NetMachine& seeker = net.add();
    host.session.password = "secret";
    host.run([] { netAnnounceSet(true); });
    net.wait(4000);
    EXPECT_THAT(seeker.notices, ElementsAre("Duel at 10.0.0.1 port 6003, password, open"));
    net.wait(1000);
    host.run([] { netSetGameOpen(false); });
    host.session.datagramSocket->SendBroadcast(
        netDatagramPort,
        Packet(announcement).WriteString("Old").WriteShort(1).WriteString("1.0.1"));
    net.wait(20'000);
    ASSERT_EQ(seeker.notices.size(), 3u);
    EXPECT_EQ(seeker.notices[2], "Duel at 10.0.0.1 port 6003, password");
}

TEST_F(SessionTest, AJoinerGetsTheLowestOpenSlotOnce) {
    host.session.slots[1].type = SlotType::closed;
    NetMachine& ann = net.join("Annabelle the Third");
    ann.run([] { netSendJoinRequest("Twin", ""); });
    net.settle();
    EXPECT_EQ(ann.slot(), 2);
    EXPECT_EQ(ann.session.gameName, "Duel");
    EXPECT_EQ(ann.session.slots[2].playerName, "Annabelle t");
    EXPECT_EQ(ann.session.slots[2].address.Format(), "10.0.0.2 port 6003");
    EXPECT_FALSE(host.session.slots[3].human());
}

TEST_F(SessionTest, RefusalsTellTheirReason) {
    const auto flags = [](const NetMachine& machine) {
        const JoinAnswer answer = machine.answer.value();
        return std::array{answer.passwordOk, answer.slotFree, answer.accepting, answer.versionOk};
    };
    host.session.password = "secret";
    NetMachine& ann = net.join("Ann", "Secret");
    EXPECT_THAT(flags(ann), ElementsAre(false, true, true, true));
    ann.run([] {
        netSendToHost(Packet(joinRequest).WriteString("Ann").WriteString("").WriteString("1.0.1"));
        netSession().joinPending = true;
    });
    net.settle();
    EXPECT_THAT(flags(ann), ElementsAre(false, true, true, false));
    ann.run([] { netSendJoinRequest("Ann", "secret"); });  // on the same connection
    net.settle();
    EXPECT_EQ(ann.slot(), 1);

    ann.stalled = true;
    net.startGame();
    EXPECT_THAT(flags(net.join("Bob", "secret")), ElementsAre(true, true, false, true));
    ann.stalled = false;
    net.settle();
    host.run([] { netSetGameOpen(false); });
    EXPECT_THAT(flags(net.join("Cy", "secret")), ElementsAre(true, true, false, true));

    host.run([] { netSetGameOpen(true); });
    for (int slot = 2; slot < slotCount; ++slot)
        host.session.slots[size_t(slot)].type = SlotType::closed;
    NetMachine& dan = net.join("Dan", "secret");
    EXPECT_THAT(flags(dan), ElementsAre(true, false, true, true));
    EXPECT_FALSE(dan.session.hostConnection);
    EXPECT_THAT(dan.told, IsEmpty());
}

TEST_F(SessionTest, AFailedConnectOrListenLeavesTheSessionUsable) {
    NetMachine& ann = net.add();
    ann.run([] { EXPECT_TRUE(netConnectToHostByName("10.9.9.9", netStreamPort)); });
    net.settle();
    EXPECT_FALSE(ann.run(netHasHostConnection));
    EXPECT_THAT(ann.told, IsEmpty());

    NetMachine twin(net.sockets, host.ip);
    EXPECT_FALSE(twin.run(netStartListening));
    EXPECT_TRUE(twin.session.datagramSocket);
    EXPECT_FALSE(twin.run([] { return netSetProtocol(NetProtocol::ipx); }));
    EXPECT_TRUE(twin.run([] { return netSetProtocol(NetProtocol::ip); }));
    EXPECT_TRUE(twin.session.datagramSocket);
}

TEST_F(SessionTest, WhoLeavesTheLobbyIsMissed) {
    NetMachine &ann = net.join("Ann"), &bob = net.join("Bob"), &cy = net.join("Cy");
    ann.run(netSendByeAndLeave);
    net.settle();
    bob.kill();
    net.settle();
    host.run(netSendByeAndLeave);
    net.settle();
    EXPECT_THAT(host.told, ElementsAre("left 1", "left 2"));
    EXPECT_THAT(ann.told, IsEmpty());
    EXPECT_THAT(cy.told, ElementsAre("the host has left"));
    EXPECT_EQ(cy.session.phase, NetPhase::none);
}

TEST_F(SessionTest, AKickedPlayerCannotTouchHisSlotAgain) {
    NetMachine &ann = net.join("Ann"), &bob = net.join("Bob");
    ann.stalled = true;
    EXPECT_TRUE(host.run([] { return netKickSlot(1); }));
    EXPECT_FALSE(host.run([] { return netKickSlot(5); }));
    host.session.slots[1].type = SlotType::open;
    ann.run([] { netSendToHost(Packet(lobbyChat)); });
    EXPECT_EQ(net.join("Cy").slot(), 1);
    ann.stalled = false;
    net.wait(6000);
    EXPECT_THAT(ann.told, ElementsAre("We were kicked by the host"));
    EXPECT_THAT(bob.notices, Contains("Host has kicked 'Ann'"));
    EXPECT_THAT(host.notices, ElementsAre("Kicking slot #2 'Ann'", "Kicking slot #6 ''",
                                          "No socket for slot #5 ''"));
    EXPECT_THAT(host.told, IsEmpty());
    EXPECT_THAT(host.heard, IsEmpty());
}

// --- Into the game

class PlayersTest : public SessionTest, public testing::WithParamInterface<int> {};

TEST_P(PlayersTest, AllLinkBeginAndKeepOneTime) {
    for (int i = 1; i < GetParam(); ++i) net.join("Player");
    net.startGame();
    ASSERT_TRUE(allPlay());
    expectEverybodyHearsEverybody();
    net.wait(60'000);
    for (NetMachine& machine : net.machines) {
        EXPECT_NEAR(machine.run(netGetTime), host.run(netGetTime), 10);
        EXPECT_EQ(std::ssize(machine.session.PlayerSocketGroup.Live()), GetParam() - 1);
        EXPECT_THAT(machine.told, IsEmpty());
    }
}
INSTANTIATE_TEST_SUITE_P(, PlayersTest, testing::Values(1, 2, 3, 12));

TEST_F(SessionTest, OfTwoWhoCannotLinkTheFirstIsRouted) {
    NetMachine &ann = net.join("Ann"), &bob = net.join("Bob"), &cy = net.join("Cy");
    net.separate(ann, bob);
    net.sockets.refused.insert({bob.ip, cy.ip});  // one direction is enough
    net.startGame();
    ASSERT_TRUE(allPlay());
    EXPECT_EQ(bob.run(netFormatLinkList),
              "Connected to host slot 0 [Host]\nSlot 1 is host routed [Ann]\nWe are slot 2 [Bob]\n"
              "No connection to 3 [Cy]\n");
    for (const NetMachine& machine : net.machines) {
        EXPECT_TRUE(machine.session.slots[1].routed);
        EXPECT_FALSE(machine.session.slots[2].routed || machine.session.slots[3].routed);
        EXPECT_THAT(machine.told, IsEmpty());
    }
    EXPECT_EQ(cy.run(netBandwidthShare), 1000u);
    EXPECT_TRUE(cy.run([] { return netIsSlotReachable(1); }));
    expectEverybodyHearsEverybody();
}

TEST_F(SessionTest, TheHostDecidesAfterFifteenSecondsAndAClientGivesUpAfterThirty) {
    NetMachine &ann = net.join("Ann"), &bob = net.join("Bob");
    net.sockets.unanswered = {{ann.ip, bob.ip}, {bob.ip, ann.ip}};
    net.startGame();
    net.wait(14'000);
    EXPECT_EQ(host.session.phase, NetPhase::linking);
    bob.stalled = true;
    net.wait(1000);
    EXPECT_EQ(ann.session.phase, NetPhase::linked);
    bob.stalled = false;
    net.settle();
    ASSERT_TRUE(allPlay());
    expectEverybodyHearsEverybody();

    NetMachine& cy = net.join("Cy");
    net.lock(cy);
    net.frame();
    host.stalled = true;
    net.settle();
    net.wait(29'000);
    EXPECT_THAT(cy.told, IsEmpty());
    net.wait(1000);
    EXPECT_THAT(
        cy.told,
        ElementsAre(testing::StartsWith(
            "Timed out attempting to connect to clients\n\nConnected to host slot 0 [Host]\n")));
    EXPECT_EQ(cy.session.phase, NetPhase::none);
}

// At every frame between the host's Start and the game.
class LossTest : public SessionTest, public testing::WithParamInterface<int> {
protected:
    void startAndKill(NetMachine& victim) {
        host.run(netSendStartLinking);
        for (int i = 0; i < GetParam(); ++i) net.frame();
        victim.kill();
        net.settle();
    }
    NetMachine &ann = net.join("Ann"), &bob = net.join("Bob"), &cy = net.join("Cy");
};

TEST_P(LossTest, NobodyWaitsForALostClient) {
    startAndKill(bob);
    EXPECT_TRUE(allPlay());
    EXPECT_THAT(host.told, testing::AnyOf(Contains("left 2"), Contains("lost 0 2")));
    EXPECT_FALSE(host.session.slots[1].routed);
}

TEST_P(LossTest, NobodyWaitsForALostHost) {
    startAndKill(host);
    for (const NetMachine* client : {&ann, &bob, &cy}) {
        const bool playing = client->state.gameActive;
        EXPECT_EQ(client->session.phase, playing ? NetPhase::playing : NetPhase::none);
        EXPECT_THAT(client->told, Contains(playing ? "lost " + std::to_string(client->slot()) + " 0"
                                                   : "Connection to host lost"));
    }
}
INSTANTIATE_TEST_SUITE_P(, LossTest, testing::Range(0, 9));

// --- In the game

class LateJoinTest : public SessionTest, public testing::WithParamInterface<const char*> {};

TEST_P(LateJoinTest, TheLatecomerGetsEverybodysShipsAndTheTime) {
    const std::string_view how = GetParam();
    if (how != "alone") net.join("Ann"), net.join("Bob");
    NetMachine& last = net.machines.back();
    net.startGame();
    const int players = static_cast<int>(net.machines.size());
    NetMachine& late = net.join("Late");
    EXPECT_EQ(late.session.phase, NetPhase::lobby);
    if (how == "refused") net.separate(late, last);
    if (how == "unanswered") net.sockets.unanswered.insert({late.ip, last.ip});
    net.lock(late);
    net.lock(late);
    net.settle();
    if (how == "unanswered") net.wait(15'000);

    ASSERT_TRUE(allPlay());
    EXPECT_TRUE(late.session.lateJoiner);
    EXPECT_GT(late.timeAtStart, host.timeAtStart);
    EXPECT_EQ(late.session.slots[size_t(players)].routed, how == "refused" || how == "unanswered");
    EXPECT_EQ(std::ssize(late.heard), players);
    for (const NetMachine& machine : net.machines)
        if (&machine != &late) {
            EXPECT_THAT(machine.told, ElementsAre("late " + std::to_string(players)));
        }
    expectEverybodyHearsEverybody();
}
INSTANTIATE_TEST_SUITE_P(, LateJoinTest,
                         testing::Values("alone", "linked", "refused", "unanswered"));

// The second locks his settings so many frames after the first.
class LatecomersTest : public SessionTest, public testing::WithParamInterface<int> {};

TEST_P(LatecomersTest, HaveADirectLink) {
    net.join("Ann");
    net.startGame();
    NetMachine &bob = net.join("Bob"), &cy = net.join("Cy");
    net.lock(cy);
    for (int i = 0; i < GetParam(); ++i) net.frame();
    net.lock(bob);
    net.settle();
    ASSERT_TRUE(allPlay());
    for (const PlayerSlot& slot : host.session.slots) EXPECT_FALSE(slot.routed);
    expectEverybodyHearsEverybody();
}
INSTANTIATE_TEST_SUITE_P(, LatecomersTest, testing::Range(0, 9));

TEST_F(SessionTest, APlayerWhoComesBackReplacesHisDeadLink) {
    NetMachine &ann = net.join("Ann"), &bob = net.join("Bob");
    net.startGame();
    // His machine has crashed, and only the host has noticed.
    bob.stalled = true;
    host.run([] { netSession().PlayerSocketGroup.FindBySlot(2)->Fail(); });
    net.settle();
    host.session.slots[2].type = SlotType::open;
    NetMachine& again = net.machines.emplace_back(net.sockets, bob.ip);
    again.run([&] {
        if (netConnectToHost(net.addressOf(host))) netSendJoinRequest("Bob", "");
    });
    net.settle();
    net.lock(again);
    net.settle();
    again.heard.clear();
    ann.run([] { netSendToAllPlayers(Packet(cloak)); });
    net.settle();
    EXPECT_THAT(again.heard, ElementsAre(Heard{1, cloak}));
    EXPECT_FALSE(host.session.slots[2].routed);
}

TEST_F(SessionTest, WhatOvertakesTheHostsWordOnANewLinkIsKept) {
    NetMachine& ann = net.join("Ann");
    net.startGame();
    NetMachine& late = net.join("Late");
    net.lock(late);
    net.frame();
    host.stalled = true;
    net.settle();
    for (NetMachine* machine : {&ann, &late})
        machine->run([] { netSendToGroup(netSession().XConnectedSocketGroup, Packet(cloak)); });
    net.settle();
    host.stalled = false;
    net.settle();
    EXPECT_THAT(ann.heard, ElementsAre(Heard{2, cloak}));
    EXPECT_THAT(late.heard, ElementsAre(Heard{1, cloak}, Heard{0, shipName}, Heard{1, shipName}));
}

TEST_F(SessionTest, LostAndKickedPlayersAreToldToTheScriptsButTheEndIsNot) {
    NetMachine &ann = net.join("Ann"), &bob = net.join("Bob"), &cy = net.join("Cy");
    net.startGame();
    bob.kill();
    net.settle();
    EXPECT_THAT(host.told, ElementsAre("lost 0 2", "lost 1 2", "lost 3 2"));
    EXPECT_THAT(ann.told, testing::UnorderedElementsAre("lost 0 2", "lost 1 2", "lost 3 2"));
    EXPECT_THAT(noticesInGame(ann), ElementsAre("Connection lost (Host<->Bob)"));

    host.run([] { return netKickSlot(3); });
    net.settle();
    EXPECT_THAT(cy.notices, Contains("Host has kicked us!"));
    EXPECT_THAT(cy.told, Contains("lost 3 0"));
    EXPECT_THAT(host.told, Contains("lost 0 3"));

    NetMachine& waiting = net.join("Dan");
    host.told.clear();
    host.run([] { netSetGameInProgress(false); });
    net.settle();
    EXPECT_THAT(host.told, IsEmpty());
    EXPECT_THAT(ann.told, Contains("lost 1 0"));
    EXPECT_THAT(waiting.told, ElementsAre("the host has left"));
}

TEST_F(SessionTest, WhoLeavesSaysSoOnce) {
    NetMachine &ann = net.join("Ann"), &bob = net.join("Bob");
    net.join("Cy");
    net.startGame();
    bob.run([] { netSetGameInProgress(false); });
    net.wait(3000);
    for (const NetMachine* machine : {&host, &ann}) {
        EXPECT_THAT(noticesInGame(*machine), ElementsAre("Bob has left"));
        EXPECT_THAT(machine->told, Contains("lost 0 2"));
    }
    host.run([] { netSetGameInProgress(false); });
    net.settle();
    EXPECT_THAT(noticesInGame(ann), ElementsAre("Bob has left", "Host has left"));
    EXPECT_THAT(ann.told, Contains("lost 1 0"));
}

TEST_F(SessionTest, AGoodbyeIsHeardEvenIfTheNextWordToTheLeaverFailsFirst) {
    NetMachine& ann = net.join("Ann");
    net.startGame();
    ann.run([] { netSetGameInProgress(false); });
    ann.frame();
    host.run([] { netSendToAllPlayers(Packet(cloak)); });
    net.settle();
    EXPECT_THAT(noticesInGame(host), ElementsAre("Ann has left"));
    EXPECT_THAT(host.told, Contains("lost 0 1"));
}

TEST_F(SessionTest, TheHostPassesAGoodbyeOnBeforeHeTellsOfTheLostLink) {
    NetMachine &ann = net.join("Ann"), &bob = net.join("Bob");
    net.startGame();
    ann.run([] { netSession().PlayerSocketGroup.FindBySlot(2)->Fail(); });
    net.settle();
    bob.run([] { netSetGameInProgress(false); });
    net.settle();
    EXPECT_THAT(noticesInGame(ann), ElementsAre("Bob has left"));
}

TEST_F(SessionTest, OfTwoWhoLoseEachOtherInTheGameOneIsRouted) {
    NetMachine &ann = net.join("Ann"), &bob = net.join("Bob"), &cy = net.join("Cy");
    net.startGame();
    ann.run([] {
        for (const int slot : {2, 3}) netSession().PlayerSocketGroup.FindBySlot(slot)->Fail();
    });
    net.settle();
    net.wait(3000);
    for (const NetMachine* machine : {&host, &ann, &bob, &cy}) {
        EXPECT_THAT(noticesInGame(*machine), IsEmpty());
        for (const int slot : {1, 2, 3})
            EXPECT_EQ(machine->session.slots[size_t(slot)].routed, slot == 1);
    }
    EXPECT_THAT(ann.told, testing::IsSupersetOf({"rerouted 2", "rerouted 3"}));
    EXPECT_THAT(bob.told, Contains("rerouted 1"));
    expectEverybodyHearsEverybody();
}

TEST_F(SessionTest, SidesAreAddressedAndSendsCountForThreeSeconds) {
    NetMachine &ann = net.join("Ann"), &bob = net.join("Bob"), &cy = net.join("Cy");
    net.startGame();
    ann.run([] {
        netSendToTeam(Packet(chat));
        netSendToEnemies(Packet(cloak));
    });
    net.settle();
    EXPECT_THAT(cy.heard, ElementsAre(Heard{1, chat}));
    EXPECT_THAT(bob.heard, ElementsAre(Heard{1, cloak}));
    EXPECT_THAT(host.heard, ElementsAre(Heard{1, cloak}));

    host.run([] {
        netClearSendLog();
        netSendToAllPlayers(Packet::LoadFrame(std::vector<uint8_t>(4 + 2000)));
    });
    net.wait(2700);
    EXPECT_EQ(host.run(netSendRate), 2000u);
    EXPECT_FALSE(host.run(netUnderBandwidthLimit));
    net.settle();
    EXPECT_TRUE(host.run(netUnderBandwidthLimit));
}

TEST_F(SessionTest, GameMessagesWaitForTheWorldInTheirOrder) {
    NetMachine& ann = net.join("Ann");
    net.startGame();
    mainShared().missionLoaded = false;
    for (const NetMessage code : {systemStatus, partyRemoved, slotString, chat, pingRequest})
        ann.run([=] { netSendToAllPlayers(Packet(code)); });
    net.settle();
    EXPECT_THAT(std::exchange(host.heard, {}), ElementsAre(Heard{1, chat}, Heard{1, pingRequest}));

    mainShared().missionLoaded = true;
    ann.run([] { netSendToAllPlayers(Packet(cloak)); });
    host.onMessage = [this](int, Packet&) { net.sockets.pump(); };
    host.run(netProcessQueuedPackets);
    EXPECT_THAT(host.heard,
                ElementsAre(Heard{1, systemStatus}, Heard{1, slotString}, Heard{1, cloak}));
}

// --- Hostile peers

TEST_F(SessionTest, OnlyItsOwnerSpeaksForAShip) {
    NetMachine &ann = net.join("Ann"), &bob = net.join("Bob");
    net.separate(ann, bob);
    net.startGame();
    for (const int id : {0x02000001, 0x01000001}) {
        ann.run([=] {
            netSendToAllPlayers(Packet(shipCreated).WriteString("a").WriteString("b").WriteInt(id));
            netSendToAllPlayers(Packet(shipMotion).WriteInt(id));
            netSendToAllPlayers(Packet(shipPlacement).WriteInt(id));
            netSendToAllPlayers(Packet(shipTakenOver).WriteInt(id ^ 0x03000000).WriteInt(id));
        });
        net.settle();
        for (const NetMachine* machine : {&host, &bob})
            EXPECT_EQ(machine->heard.size(), id >> 24 == 1 ? 4u : 0u);
    }
}

TEST(HostilePeer, NobodyButTheHostGivesAClientOrders) {
    using Role = HostilePeer::Role;
    PlayerSlot closed;
    const Packet orders[] = {slotRecordPacket(1, closed),
                             Packet(startLinking),
                             Packet(linkingResult).WriteShort(0),
                             Packet(NetMessage::gameSettings),
                             Packet(unlockAll),
                             Packet(lateJoin).WriteShort(1),
                             Packet(hostRouted).WriteShort(1),
                             Packet(kick).WriteInt(1),
                             Packet(lobbyChat),
                             Packet(relayed).WriteShort(0).WritePacket(Packet(chat)),
                             Packet(connectionLost).WriteInt(0)};
    for (const auto state :
         {HostilePeer::State::lobby, HostilePeer::State::playing, HostilePeer::State::routed}) {
        HostilePeer peer(state);
        const NetSession& ann = peer.ann.session;
        peer.ann.notices.clear();
        const NetPhase phase = ann.phase;
        const bool routed = ann.slots[1].routed;
        for (const Packet& order : orders) {
            for (const Role role :
                 {Role::linkedClient, Role::strangerToClient, Role::strangerToHost, Role::datagram})
                peer.send(role, order);
            peer.bob.run([&] { netSendToHost(Packet(envelope).WriteShort(1).WritePacket(order)); });
        }
        peer.net.settle();
        EXPECT_EQ(ann.phase, phase);
        EXPECT_TRUE(ann.slots[1].human() && ann.slots[1].routed == routed && !ann.lateJoiner);
        EXPECT_THAT(peer.ann.heard, IsEmpty());
        EXPECT_THAT(peer.ann.told, IsEmpty());
        EXPECT_THAT(peer.ann.notices, IsEmpty());
        EXPECT_THAT(peer.host.heard, IsEmpty());
    }
}

TEST(HostilePeer, StrangersHearNothingOfTheGameAndCannotPileUp) {
    NetMachines net;
    net.host().session.password = "secret";
    NetMachine &ann = net.join("Ann", "secret"), &spy = net.join("Spy");
    static int overheard;
    overheard = 0;
    spy.session.hostConnection->packetHandler = [](PacketSockStream&, Packet& packet) {
        overheard += packet.GetCode() != announcement;
    };
    net.host().session.slots[1].routed = true;
    net.startGame();
    ann.run([] { netSendToAllPlayers(Packet(chat)); });
    net.settle();
    EXPECT_EQ(overheard, 0);

    for (int i = 0; i < 100; ++i)
        (void)spy.session.Create<PacketSockStream>(NetProtocol::ip)
            .ConnectNonBlocking(net.addressOf(net.host()));
    net.settle();
    EXPECT_EQ(net.host().session.IncomingSocketGroup.Live().size(), 33u);
    EXPECT_TRUE(ann.session.hostConnection);
}

TEST(HostilePeer, AStrangerCannotTakeAPlayersPlace) {
    HostilePeer peer(HostilePeer::State::playing);
    NetMachine& spy = peer.net.add();
    const PacketSockStream* const link = peer.ann.session.PlayerSocketGroup.FindBySlot(2);
    spy.run([&] {
        auto& stream = spy.session.Create<PacketSockStream>(NetProtocol::ip);
        (void)stream.ConnectNonBlocking(peer.net.addressOf(peer.ann));
        stream.Send(Packet(linkHello).WriteShort(2).WriteShort(1));
    });
    peer.net.settle();
    EXPECT_TRUE(link && peer.ann.session.PlayerSocketGroup.FindBySlot(2) == link);
    EXPECT_THAT(peer.ann.session.XConnectedSocketGroup.Live(), IsEmpty());
}

class HostileState : public testing::TestWithParam<int> {};

// The sanitizers judge this one.
TEST_P(HostileState, EveryCodeFromEverybodyIsSurvived) {
    std::mt19937 random(static_cast<unsigned>(GetParam()));
    constexpr uint8_t likely[] = {0, 0, 0, 0, 0, 1, 1, 2, 3, 4, 11, 12, 127, 255};
    for (uint8_t role = 0; role < static_cast<int>(HostilePeer::Role::count); ++role)
        for (int first = 0; first < 76; first += 4) {
            std::vector<uint8_t> bytes;
            for (int i = 0; i < 24; ++i) {
                const auto length = static_cast<uint8_t>(random() % 14);
                bytes.insert(bytes.end(), {role, static_cast<uint8_t>(first + 3 - i / 6), length});
                for (int n = 0; n < length; ++n)
                    bytes.push_back(likely[random() % std::size(likely)]);
            }
            HostilePeer(static_cast<HostilePeer::State>(GetParam())).play(bytes);
        }
}
INSTANTIATE_TEST_SUITE_P(, HostileState,
                         testing::Range(0, static_cast<int>(HostilePeer::State::count)));
