// The lobby of the real game, by mouse and keys, with other machines on the stage's network.
#include "base/text.h"
#include "game/core/gamestate.h"
#include "game/frontend/menu.h"
#include "game/screen/controls/container.h"
#include "game/zrnet/lobby/cmdline.h"
#include "game/zrnet/lobby/findgame.h"
#include "game/zrnet/lobby/lobby.h"
#include "game/zrnet/lobby/room.h"
#include "game/zrnet/lobby/roomchat.h"
#include "game/zrnet/lobby/scenarios.h"
#include "game/zrnet/lobby/screens/layout.h"
#include "game/zrnet/lobby/selection.h"
#include "game/zrnet/lobby/settings.h"
#include "game/zrnet/lobby/slots.h"
#include "tests/support/netmachines.h"
#include "tests/support/reading.h"
#include "tools/stage/stage.h"

#include <gtest/gtest.h>

namespace {

using enum LobbyScreen;
using Way = std::vector<LobbyScreen>;
using Texts = std::vector<std::string>;

constexpr uint32_t ourIp = 0xC0A80001, theirIp = 0x0A000001;

// Notes the screens that the lobby shows, and plays one other machine.
class LobbyScreens : public testing::Test {
protected:
    void prepare(std::unique_ptr<Stage> made) {
        stage = std::move(made);
        stage->everyFrame([this] {
            if (other) other->frame();
            if (lobbyScreen() != (way.empty() ? none : way.back())) way.push_back(lobbyScreen());
        });
    }
    // The menu opens with the lobby. The script ends with it.
    void open(const std::string& cues, const std::string& limit = "limit 25\n") {
        prepare(std::make_unique<Stage>(Stage::Source{R"(
            include "shared/verdict.script"
            critical proc play(file) { note(file) }
            createwindow("fullscreen", 0, 0, 640, 480)
            mainmenubutton(0, 0, 0, 0, play, 0, 6)
            finish())",
                                                      limit + cues}));
    }
    void runUntil(double second) {
        stage->at(second, [this] { other.reset(); });
        stage->endAt(second + 0.1);
        EXPECT_EQ(stage->run().failure, "");
    }

    auto timesHeard(NetMessage code) const {
        return std::ranges::count(other->heard, code, &NetMachine::Heard::code);
    }

    void addMachine() { other.emplace(static_cast<FakeSockets&>(Sockets::get()), theirIp); }
    void hostAt(double second, std::string word = "") {
        stage->at(second, [=, this] {
            addMachine();
            other->run([&] {
                netSetHost(true);
                netSetNetworkState(NetPhase::lobby);
                netSession().gameName = "Duel";
                netSession().password = word;
                playerSlot(hostSlot).type = SlotType::human;
                playerSlot(1).type = SlotType::open;
                netAnnounceSet(true);
            });
        });
    }
    void guestAt(double second) {
        stage->at(second, [this] {
            addMachine();
            other->run([] {
                if (netConnectToHost(
                        {.type = NetProtocol::ip, .ipAddress = ourIp, .ipPort = netStreamPort}))
                    netSendJoinRequest("Ann", "");
            });
        });
    }
    void otherAt(double second, std::function<void()> action) {
        stage->at(second, [=, this] { other->run(action); });
    }
    static Texts chat() {
        Texts lines = lobbyChatLines();
        std::erase(lines, "");
        return lines;
    }

    std::unique_ptr<Stage> stage;
    std::optional<NetMachine> other;
    Way way;
};

const std::string toGameList = "0.5 click 284 233\n";
const std::string toOwnRoom =
    toGameList + "0.8 click 240 209\n1.1 click 280 197\n1.4 click 268 392\n";
const std::string toOwnSafeConduct =
    toGameList + "0.8 click 240 209\n1.1 click 280 197\n1.3 click 260 100\n1.5 click 268 392\n";
const std::string joinFirstGame = toGameList + "1.1 click 200 103\n1.4 click 320 209\n";

void say(std::string_view text) {
    const Packet line = Packet(NetMessage::lobbyChat).WriteString("Ann").WriteString(text);
    netIsHost() ? netSendToAuthorized(line) : netSendToHost(line);
}

TEST_F(LobbyScreens, TheWalkOfAHost) {
    prepare(std::make_unique<Stage>("lobby"));
    stage->at(15, [] { EXPECT_EQ(lobbyScreen(), ship); });
    stage->at(16.4, [] {
        EXPECT_EQ(netSession().gameName, "aDefault's Game");
        EXPECT_EQ(netSession().password, "x");
        EXPECT_EQ(gameSettings().victoryCondition, VictoryCondition::timeLimit);
        EXPECT_LT(gameSettings().bandwidth, 2048);
        EXPECT_EQ(playerSlot(1).race, 1);
        EXPECT_EQ(playerSlot(1).escortOf, 0);
        EXPECT_EQ(playerSlot(2).type, SlotType::closed);
        EXPECT_EQ(playerSlot(0).team, 1);  // the click for help has not changed it
        EXPECT_EQ(selectionOfficerCost(playerSlot(0).selection), 0);
        EXPECT_EQ(playerSlot(0).selection.counts[selectionCrew],
                  classCrewData("Varkesh Cruiser").defaults[selectionCrew] + 1);
        EXPECT_EQ(chat(), (Texts{"aDefault: hi", "IP Address: 192.168.0.1"}));
        EXPECT_FALSE(mainIsMissionLoaded());
    });
    EXPECT_EQ(stage->run().failure, "");
    EXPECT_EQ(
        way, (Way{playerName, gameList, hostAddress, connecting, playerName, gameList, newGame,
                  quickMatch, campaign, quickMatch, room, ship, room, gameList, playerName, none}));
    const std::string options = stage->written("options.cfg");
    EXPECT_NE(options.find("defaultPlayerName = aDefault"), options.npos);
    EXPECT_EQ(options.find("defaultGameName"), options.npos);
}

TEST_F(LobbyScreens, AHostStartsWhenHisGuestHasLocked) {
    open(toOwnRoom + "2.2 click 555 349\n2.8 click 555 349\n");
    guestAt(1.8);
    otherAt(2.5, [] {
        PlayerSlot own = playerSlot(1);
        EXPECT_EQ(own.selection.shipName, "Ann");
        own.locked = true;
        own.race = 3;
        netSendToHost(playerSettingsPacket(own));
    });
    stage->shoot(2.65, [](const Picture32& picture) {
        const auto host = readText(picture, "Default", screenControlFont);
        const auto guest = readText(picture, "Ann", screenControlFont);
        ASSERT_TRUE(host && guest);
        EXPECT_NE(host->letters.blue, guest->letters.blue) << "who is ready";
    });
    stage->at(2.7, [this] {
        EXPECT_EQ(chat(), Texts{"Not all players have locked their settings."});
        EXPECT_EQ(screenContainer().FindButton(512)->Label(), "Dask Cruiser");
        EXPECT_EQ(other->session.slots[1].race, 3);
    });
    bool began = false;
    stage->everyFrame([&] {
        if (!other || other->session.phase != NetPhase::playing) return;
        began = netPhase() == NetPhase::playing;
        other.reset();
    });
    const SceneVerdict verdict = stage->run();
    EXPECT_EQ(verdict.failure, "");
    EXPECT_TRUE(began);
    EXPECT_EQ(verdict.notes, Texts{"accounts/accounts.int"});
    EXPECT_EQ(way, (Way{playerName, gameList, newGame, quickMatch, room, gameStart, none}));
}

TEST_F(LobbyScreens, ALatecomerGetsTheStringsThatChangedWhileHeWasInTheRoom) {
    open(toOwnRoom);
    stage->at(1.7, [] {
        netSetNetworkState(NetPhase::playing);
        netSetGameInProgress(true);
        netSetGameOpen(true);
    });
    guestAt(1.8);
    stage->at(2.2, [] { slotSetString(hostSlot, 1, "3 kills", false); });
    stage->at(2.4, [this] { NetMachines::lock(*other); });
    stage->at(3, [this] {
        EXPECT_EQ(other->session.phase, NetPhase::playing);
        EXPECT_EQ(other->session.slots[hostSlot].strings[1], "3 kills");
    });
    runUntil(3.1);
}

// They have locked their settings before they heard that the last seat was taken.
TEST_F(LobbyScreens, AGuestWithoutASeatIsUnlockedAndTold) {
    open(toOwnSafeConduct);
    stage->at(1.7, [] {
        for (const int slot : {2, 3, 4}) playerSlot(slot).type = SlotType::computer;
    });
    guestAt(1.8);
    stage->at(2.4, [this] { NetMachines::lock(*other); });
    stage->at(2.9, [this] {
        EXPECT_FALSE(playerSlot(1).locked);
        EXPECT_EQ(timesHeard(NetMessage::unlockAll), 1);
        EXPECT_EQ(timesHeard(NetMessage::lobbyChat), 1);
    });
    runUntil(3);
}

TEST_F(LobbyScreens, AnotherScenarioUnlocksTheGuests) {
    open(toOwnRoom +
         "2.4 click 538 129\n2.6 click 268 392\n"  // the same one
         "3 click 538 129\n3.2 click 260 100\n3.4 click 268 392\n");
    guestAt(1.8);
    stage->at(2.2, [this] { NetMachines::lock(*other); });
    stage->at(2.9, [] { EXPECT_TRUE(playerSlot(1).locked); });
    stage->at(3.8, [this] {
        EXPECT_FALSE(playerSlot(1).locked || other->session.slots[1].locked);
        EXPECT_EQ(timesHeard(NetMessage::unlockAll), 1);
    });
    runUntil(3.9);
}

// Both at once, so that the host hears of the lock only afterwards.
TEST_F(LobbyScreens, AGuestWhoLocksAsTheScenarioChangesCanChooseAgain) {
    open(toOwnRoom);
    guestAt(1.8);
    stage->at(2.4, [this] {
        NetMachines::lock(*other);
        ++gameSettingsEdit().quickMatchIndex;
        lobbyLoadScenario();
        lobbyConfirmSettings();
    });
    stage->at(2.7, [this] { EXPECT_EQ(timesHeard(NetMessage::unlockAll), 1); });
    runUntil(2.8);
}

TEST_F(LobbyScreens, AHostReadsWhyHisGuestCanNotLock) {
    open(toOwnSafeConduct + "2.4 click 555 349\n");
    stage->at(1.7, [] {
        for (const int slot : {2, 3, 4}) playerSlot(slot).type = SlotType::computer;
    });
    guestAt(1.8);
    stage->at(2.8, [] {
        EXPECT_EQ(chat(), (Texts{"Not all players have locked their settings.",
                                 "Safe Conduct is for four captains at most."}));
    });
    runUntil(2.9);
}

TEST_F(LobbyScreens, ALatecomerWithoutASeatIsUnlockedAgain) {
    open(toOwnSafeConduct);
    stage->at(1.7, [] {
        for (const int slot : {2, 3, 4}) playerSlot(slot).type = SlotType::computer;
        netSetNetworkState(NetPhase::playing);
        netSetGameInProgress(true);
        netSetGameOpen(true);
    });
    guestAt(1.8);
    stage->at(2.4, [this] { NetMachines::lock(*other); });
    stage->at(2.9, [this] {
        EXPECT_EQ(other->session.phase, NetPhase::lobby);
        EXPECT_FALSE(playerSlot(1).locked);
        EXPECT_EQ(timesHeard(NetMessage::unlockAll), 1);
        playerSlot(4).type = SlotType::closed;
        NetMachines::lock(*other);
        other->run([] { netSendToHost(playerSettingsPacket({})); });  // too late
    });
    stage->at(3.5, [this] {
        EXPECT_EQ(other->session.phase, NetPhase::playing);
        EXPECT_TRUE(playerSlot(1).locked);
    });
    runUntil(3.6);
}

TEST_F(LobbyScreens, AKickClosesTheSlotAlsoByADoubleClick) {
    open(toOwnRoom + "2.2 click 11 83\n2.35 click 11 83\n");
    guestAt(1.8);
    stage->at(3, [this] {
        EXPECT_EQ(other->told, Texts{"We were kicked by the host"});
        EXPECT_EQ(playerSlot(1).type, SlotType::closed);
        EXPECT_EQ(chat(), Texts{"Kicking slot #2 'Ann'"});
    });
    runUntil(3.1);
}

TEST_F(LobbyScreens, EscLeadsBackToTheRoomAndClosesItOnlyWhenTheHostAgrees) {
    open(toOwnRoom +
         "2 click 217 66\n2.3 key Esc\n2.6 click 538 129\n2.9 key Esc\n"  // ship, settings
         "3.2 key Esc\n3.4 key Esc\n3.8 key Esc\n4 key Enter\n");
    guestAt(1.8);
    stage->at(3.6, [this] {
        EXPECT_EQ(lobbyScreen(), room);
        EXPECT_EQ(other->told, Texts{});
    });
    stage->at(4.4, [this] {
        EXPECT_EQ(other->told, Texts{"the host has left"});
        EXPECT_FALSE(netSession().announcing || netSession().listener);
    });
    runUntil(4.5);
    EXPECT_EQ(way, (Way{playerName, gameList, newGame, quickMatch, room, ship, room, quickMatch,
                        room, gameList, none}));
}

TEST_F(LobbyScreens, EnterConfirmsAndADoubleClickJoins) {
    open(
        "0.5 key B\n0.6 key O\n0.7 key B\n0.8 key Enter\n1.6 click 200 103\n1.8 click 200 103\n"
        "2.4 key X\n2.5 key Enter\n");
    hostAt(0.9, "x");
    stage->at(3, [this] {
        EXPECT_EQ(lobbyScreen(), room);
        EXPECT_EQ(other->session.slots[1].playerName, "bob");  // in place of the proposed name
    });
    runUntil(3.1);
}

TEST_F(LobbyScreens, TheNextRoomKnowsTheLastChoices) {
    const auto menu = "mainmenubutton(0, 0, 0, 0, play, 0, 6)\n";
    prepare(std::make_unique<Stage>(Stage::Source{
        textFormat("include \"shared/verdict.script\"\ncritical proc play(file) { }\n"
                   "createwindow(\"fullscreen\", 0, 0, 640, 480)\n%swait 1000\n%sfinish()",
                   menu, menu),
        "limit 25\n" + toGameList +
            "0.8 click 240 209\n1.1 click 280 197\n1.3 click 268 303\n1.5 click 268 392\n"
            "1.8 click 130 66\n2.1 click 555 349\n"
            "4 click 284 233\n4.3 click 240 209\n4.6 click 280 197\n5 click 268 392\n"}));
    std::optional<GameSettings> settings;
    stage->at(2, [&] { settings = gameSettings(); });
    stage->at(2.8, netEndGame);
    stage->at(5.5, [&] {
        ASSERT_TRUE(settings);
        EXPECT_EQ(playerSlot(hostSlot).race, 1);
        EXPECT_NE(gameSettings().maxShipPointValue, GameSettings::unlimited);
        EXPECT_EQ(gameSettings().maxShipPointValue, settings->maxShipPointValue);
    });
    runUntil(5.6);
}

TEST_F(LobbyScreens, ChatWaitsBehindTheRoomAndWhispersReachOnlyTheirRecipients) {
    open(toOwnRoom + "2 click 217 66\n3 click 372 434\n");
    guestAt(1.7);
    otherAt(2.5, [] {
        for (const char* text :
             {"all", "2,bob:no", "7,1:slot", "DEF:name", "a:team", "b:no", ":any"})
            say(text);
    });
    stage->at(2.9, [] { EXPECT_EQ(chat(), Texts{}); });
    stage->at(3.5, [] {
        EXPECT_EQ(chat(), (Texts{"Ann: all", "Ann: slot", "Ann: name", "Ann: team", "Ann: any"}));
    });
    runUntil(3.6);
}

TEST_F(LobbyScreens, AGuestGivesThePasswordLocksAndLosesHisHost) {
    open(joinFirstGame +
         "2 key X\n2.3 click 280 185\n3 click 555 349\n3.3 click 319 85\n4.5 click 9 9\n");
    hostAt(0.8, "x");
    otherAt(3.4, [] {
        Packet changed(NetMessage::gameSettings);
        GameSettings slow;
        slow.gameSpeed = 0.6;
        gameSettingsWrite(slow, changed);
        netSendToAuthorized(changed);
    });
    stage->at(3.7, [this] {
        constexpr int speedLine = lobbyLayout::room::descriptionLines - 2;
        EXPECT_EQ(screenContainer().FindText(speedLine)->Text(), "Speed: 0.600");
        EXPECT_TRUE(other->session.slots[1].locked);
        EXPECT_EQ(playerSlot(1).team, 1);
        other->kill();
    });
    stage->at(4.3, [] { EXPECT_TRUE(screenContainer().IsMessageBoxShown()); });
    runUntil(5);
    EXPECT_EQ(way,
              (Way{playerName, gameList, connecting, password, connecting, room, gameList, none}));
}

TEST_F(LobbyScreens, TheThirdWrongPasswordEndsTheJoin) {
    open(joinFirstGame + "2 click 280 185\n2.5 click 280 185\n3.2 key Esc\n");
    hostAt(0.8, "x");
    stage->at(3, [] {
        EXPECT_TRUE(screenContainer().IsMessageBoxShown());
        EXPECT_FALSE(netHasHostConnection());
    });
    runUntil(3.6);
    EXPECT_EQ(way, (Way{playerName, gameList, connecting, password, connecting, password,
                        connecting, gameList, none}));
}

TEST_F(LobbyScreens, BackFromThePasswordHangsUp) {
    open(joinFirstGame + "2 click 385 185\n2.3 click 240 209\n");
    hostAt(0.8, "x");
    stage->at(2.7, [] { EXPECT_EQ(lobbyScreen(), newGame); });
    runUntil(2.8);
}

TEST_F(LobbyScreens, ASilentHostIsGivenUpAfterFifteenSeconds) {
    open(toGameList + "1.1 click 200 116\n1.4 click 320 209\n");
    stage->at(0.7, [] { gameListUpdate("Another", {.ipAddress = ourIp + 1}, false, true); });
    hostAt(0.8);
    stage->at(1, [this] { other->stalled = true; });
    const auto expectText = [this](double second, const char* text) {
        stage->shoot(second, [text](const Picture32& picture) {
            EXPECT_TRUE(readText(picture, text, screenControlFont)) << text;
        });
    };
    expectText(1.3, "Duel");
    expectText(2, "Connecting to 10.0.0.1 port 6003");
    stage->at(16, [] { EXPECT_FALSE(screenContainer().IsMessageBoxShown()); });
    stage->at(17, [] { EXPECT_TRUE(screenContainer().IsMessageBoxShown()); });
    runUntil(17.1);
}

TEST_F(LobbyScreens, AGuestFromTheCommandLineWaitsForHisHostAndQuitsWithTheRoom) {
    netCmdLineConnect("10.0.0.1");
    netCmdLineName("Bob");
    open("2 click 554 379\n");
    hostAt(1);
    stage->at(1.8, [this] {
        EXPECT_EQ(lobbyScreen(), room);
        EXPECT_EQ(other->session.slots[1].playerName, "Bob");
    });
    stage->at(1.9, [this] { other.reset(); });
    stage->at(1.95, [] { EXPECT_FALSE(mainQuitRequested()); });
    EXPECT_LT(stage->run().gameSeconds, 3);
}

TEST_F(LobbyScreens, AHostFromTheCommandLineQuitsWithHisGame) {
    netCmdLineServe();
    open("1 click 372 392\n");
    EXPECT_LT(stage->run().gameSeconds, 2);
    EXPECT_EQ(way.at(0), quickMatch);
}

}  // namespace
