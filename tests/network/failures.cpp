// Players who are refused, and players who vanish: nobody hangs, and everybody is told why.
#include "game/core/files.h"
#include "game/zrnet/link/sending.h"
#include "game/zrnet/lobby/settings.h"
#include "tests/network/table.h"

using namespace lobbyLayout;

namespace {

class Vanishing : public Table {
protected:
    void SetUp() override {
        ASSERT_TRUE(host.createGame() && host.confirmSettings() && gather(host, {&ann, &bob}));
    }
    // They wait for Bob, whose machine hangs.
    bool beginToLink() {
        lockAll();
        if (!host.waitFor([] { return playerSlot(2).locked; })) return false;
        bob.freeze();
        return host.startWhenAllHaveLocked() &&
               ann.waitFor([] { return lobbyScreen() == LobbyScreen::gameStart; });
    }
    void killFrozenBob() {
        bob.kill();
        std::erase(playing, &bob);
    }
    static bool leavesByTheMenu(LivePlayer& player) {
        player.press("Esc");
        if (!player.waitFor([] { return feMainMenuActive(); })) return false;
        player.click({460, 161, 120, 16});  // EXIT
        player.click({140, 404, 40, 12});   // CONFIRM
        return true;
    }
    static bool getsBackFromTheBox(LivePlayer& player) {
        player.click({300, 230, 40, 20});
        return player.waitFor([] {
            return lobbyScreen() == LobbyScreen::playerName ||
                   lobbyScreen() == LobbyScreen::gameList;
        });
    }

    LivePlayer &host = add("Host"), &ann = add("Ann"), &bob = add("Bob");
};

}  // namespace

TEST_F(Vanishing, InTheLobby) {
    kill(bob);
    EXPECT_TRUE(allSee("getSlotType(2) + \" \" + getNumHumanPlayers()", "1 2"));
    kill(host);
    EXPECT_TRUE(isTold(ann, "Connection to host lost"));
    EXPECT_TRUE(getsBackFromTheBox(ann));
}

TEST_F(Vanishing, AClientWhileLinking) {
    ASSERT_TRUE(beginToLink());
    killFrozenBob();
    EXPECT_TRUE(allHaveShips());
    EXPECT_TRUE(allSee("getNumHumanPlayers()", "2"));
}

TEST_F(Vanishing, TheHostWhileLinking) {
    ASSERT_TRUE(beginToLink());
    kill(host);
    EXPECT_TRUE(isTold(ann, "Connection to host lost"));
    EXPECT_TRUE(getsBackFromTheBox(ann));
    killFrozenBob();
}

TEST_F(Vanishing, InBattle) {
    // A computer player on Bob's team, whom his machine flies.
    clickTimes(host, room::inRow(room::type, 3), 2);
    bob.click(room::inRow(room::team, 2));
    ASSERT_TRUE(allSee("getSlotEscortOf(3)", "2") && start());
    ASSERT_TRUE(allSee("getPlayerIdFromShip(getShipFromSlot(3))", "2"));
    const std::string bobsShip = bob.run("return getNetIdFromSlot(2)");
    ASSERT_TRUE(takesAShip(bob, 2));
    ASSERT_TRUE(sees(host, "shipGetJamTeam(findobj(\"Prize\")) == getSlotTeam(2)"));

    kill(bob);
    EXPECT_TRUE(hears(ann, "Connection lost"));
    EXPECT_TRUE(allSee(
        "getSlotType(2) + \" \" + findobj(\"Bob\") + getShipFromNetId(" + bobsShip + ")", "1 00"));
    EXPECT_TRUE(allSee(
        "validShipHandle(getShipFromSlot(3)) and getPlayerIdFromShip(getShipFromSlot(3)) == 0"));
    EXPECT_TRUE(sees(ann, "getshipspeed(getShipFromSlot(3)) > 0"));
    EXPECT_TRUE(sees(host, "shipGetAIPlanName(getShipFromSlot(3)) != 0"));
    // So does what he had captured.
    EXPECT_TRUE(sees(ann, "getPlayerIdFromShip(findobj(\"Prize\"))", "0"));
    EXPECT_TRUE(sees(host, "shipGetAIPlanName(findobj(\"Prize\")) == \"FightPlan\""));

    kill(host);
    EXPECT_TRUE(isDebriefed(ann, "Connection to host lost"));
    EXPECT_TRUE(ann.leaveDebriefing());
}

TEST_F(Vanishing, WhoLeavesByTheMenuIsNotLostAndAClientComesBackWithHisShip) {
    const auto ship = [&] { return bob.run("return getSlotShipClass(2)"); };
    const std::string proposed = ship();
    bob.click(room::inRow(room::race, 2));
    const std::string chosen = ship();
    EXPECT_NE(chosen, proposed);
    ASSERT_TRUE(start());
    ASSERT_TRUE(leavesByTheMenu(bob));
    ASSERT_TRUE(isDebriefed(bob, "Bob (C)") && bob.leaveDebriefing());
    std::erase(playing, &bob);
    EXPECT_TRUE(hears(ann, "Bob has left"));
    EXPECT_TRUE(allSee("getSlotType(2) + \" \" + findobj(\"Bob\")", "1 0"));

    ASSERT_TRUE(bob.callHost(host) && bob.waitFor([] {  // his last address gives way
        return playerSlot(2).human() && lobbyScreen() == LobbyScreen::room;
    }));
    EXPECT_TRUE(sees(host, "getSlotShipClass(2)", chosen));
    bob.click(room::start);
    playing.push_back(&bob);
    ASSERT_TRUE(sees(bob, "isLateJoiner()") && allHaveShips());

    ASSERT_TRUE(leavesByTheMenu(host));
    EXPECT_TRUE(isDebriefed(ann, "Host has left. The game is over."));
}

using Refusals = Table;

TEST_F(Refusals, HaveTheirTexts) {
    LivePlayer &host = add("Host"), &ann = add("Ann");
    ASSERT_TRUE(host.createGame("sesame") && host.confirmSettings());
    const auto askedForPassword = [&] {
        return ann.waitFor([] { return lobbyScreen() == LobbyScreen::password; });
    };
    const auto answer = [&](std::string_view password) {
        ASSERT_TRUE(askedForPassword());
        ann.type(password);
        ann.click(question::send);
    };
    const auto tryAgain = [&] {
        ann.click({300, 230, 40, 20});
        return ann.pickGame(host);
    };

    ASSERT_TRUE(ann.pickGame(host));
    answer("barley");
    answer("rye");
    EXPECT_TRUE(isTold(ann, "Incorrect password"));

    ASSERT_TRUE(tryAgain() && askedForPassword());
    ann.ask([] {
        Packet request(NetMessage::joinRequest);
        netSendToHost(request.WriteString("Ann").WriteString("sesame").WriteString("1.0.1"));
        netSession().joinPending = true;
    });
    EXPECT_TRUE(isTold(ann, "Game versions do not match"));

    for (int slot = 1; slot < slotCount; ++slot) host.click(room::inRow(room::type, slot));
    ASSERT_TRUE(tryAgain());
    answer("sesame");
    EXPECT_TRUE(isTold(ann, "Game full"));

    clickTimes(host, room::inRow(room::type, 5), 2);
    ASSERT_TRUE(tryAgain());
    answer("sesame");
    EXPECT_TRUE(sees(ann, "getMySlot()", "5"));
}

TEST_F(Refusals, AGuestWithoutTheHostsScenarioIsTold) {
    LivePlayer &host = add("Host"), &ann = add("Ann");
    ann.ask([] {
        const DbFilePtr list = fileOpen("netscen.lst", "w");
        dbfPuts("accounts\n", list.get());
    });
    ASSERT_TRUE(host.createGame());
    host.click(setup::scenarioType);
    ASSERT_TRUE(host.confirmSettings() && ann.join(host));
    EXPECT_TRUE(comesTo(
        ann, [&] { return ann.ask([] { return gameSettings().startScript; }); }, "conduct"));
    ann.click(room::start);
    EXPECT_TRUE(isAddressed(ann, "\"conduct/conduct.int\" is missing here."));
    EXPECT_TRUE(sees(host, "getNumHumanPlayers()", "2"));
    EXPECT_FALSE(host.ask([] { return playerSlot(1).locked; }));
}
