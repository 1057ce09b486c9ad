// Whole games, from the title to the debriefing.
#include "engine3d/object.h"
#include "game/bridge/hudpass.h"
#include "game/hud/layout.h"
#include "game/hud/multidisplay.h"
#include "game/hud/spoken.h"
#include "game/hud/verbal/comm.h"
#include "game/resource/crew.h"
#include "game/resource/marines.h"
#include "game/ship/indexstring.h"
#include "game/ship/life/objectives.h"
#include "game/ship/ship.h"
#include "game/world/galaxy/wingmen.h"
#include "game/zrnet/lobby/selection.h"
#include "game/zrnet/lobby/slots.h"
#include "game/zrnet/ping.h"
#include "tests/network/table.h"

#include <algorithm>
#include <cmath>

using namespace lobbyLayout;

namespace {

class WholeGame : public Table {
protected:
    static void jump(LivePlayer& player, int x, int z) {
        player.run("op_AICommandWith4Arg(\"xgoto\", " + shipOf(player) + ", " + std::to_string(x) +
                   ", -10000, " + std::to_string(z) + ")\nop_AICommandWith4Arg(\"ZPoint\", " +
                   shipOf(player) + ", 0, 0, 1)");
    }
    static bool isCloaked(LivePlayer& viewer, int slot) {
        return viewer.waitFor([slot] {
            const Ship* ship = shipFindById(playerSlot(slot).shipNetId);
            return ship && ship->flags.has(ShipState::cloaked);
        });
    }
    // Its next hit is its end.
    static void weaken(LivePlayer& player) {
        player.run("turnoff(" + shipOf(player) + ", \"Shields\")\ndamageShipSys(" + shipOf(player) +
                   ", \"Hull\", 99)");
    }
    static void aim(LivePlayer& player, LivePlayer& victim) {
        player.run("shipsettarget(" + shipOf(player) + ", " + shipOf(victim) + ")");
    }
    Result beats(LivePlayer& winner, LivePlayer& victim, int kills) {
        weaken(victim);
        aim(winner, victim);
        winner.hold("Space", true);
        const std::string slot = winner.run("return getMySlot()");
        Result counted = allSee("getSlotString(" + slot + ", 1)", std::to_string(kills));
        winner.hold("Space", false);
        return counted;
    }

    static constexpr auto hasPrize = [] {  // among the player's escorts
        return std::ranges::any_of(shipGetPlayer()->wingmen, [](const Ref<Ship>& ship) {
            return ship && ship->name == "Prize";
        });
    };

    static Result chooseSafeConduct(LivePlayer& host) {
        host.click(setup::scenarioType);
        return Result(host.confirmSettings());
    }
    // The host flies the freighter: it jumps to its next mark, so that the test is short.
    void skipLeg(LivePlayer& host, int leg) {
        host.run("op_AICommandWith4Arg(\"xgoto\", " + freighter + ", " +
                 std::to_string(30000 + leg * 15000) + ", 16000, 0)");
    }
    const std::string freighter = "getShipFromNetId(atoi(getSlotString(0, 1)))";
    const std::string waveAndRaiders = "getSlotString(0, 2) + \" \" + getSlotString(0, 3)";
};

}  // namespace

TEST_F(WholeGame, OpenAccountsIsTheSameOnAllMachines) {
    LivePlayer &host = add("Host"), &ann = add("Ann");
    LivePlayer &bob = add("Bob", LivePlayer::Reach::walledIn), &cy = add("Cy");
    ASSERT_TRUE(host.createGame());
    clickTimes(host, arrowDown(quickMatch::goalUp), 3);
    ASSERT_TRUE(host.confirmSettings());
    ASSERT_TRUE(ann.pickGame(host) && sees(ann, "getMySlot()") && gather(host, {}));
    ASSERT_TRUE(bob.join(host));
    playing = {&host, &ann, &bob};
    clickTimes(ann, room::inRow(room::race, 1), 5);
    ASSERT_TRUE(start());
    for (LivePlayer* player : playing) order(*player, "GunnerCeaseFire");
    EXPECT_TRUE(allSee("getShipClass(getShipFromSlot(1))", "Sickle"));
    EXPECT_TRUE(allSee("shipGetName(getShipFromSlot(2))", "Bob"));
    EXPECT_TRUE(host.ask([] { return playerSlot(1).routed != playerSlot(2).routed; }));

    // Ann and Bob have no link, so all that follows between them goes through the host.
    ann.press("Enter");
    ann.type("well met");
    ann.press("Enter");
    for (LivePlayer* player : playing) EXPECT_TRUE(hears(*player, "Ann: well met"));
    bob.ask([] { netTogglePingDisplay(); });
    EXPECT_TRUE(bob.waitFor([] { return pingRoundTrip(0) && pingRoundTrip(1); }));

    jump(bob, 60000, 0);
    jump(ann, 60000, 2500);
    EXPECT_TRUE(allSee(
        "floor((getShipDistance(getShipFromSlot(1), getShipFromSlot(2)) + 250) / 500)", "5"));

    ann.run("shipaction(getShipFromSlot(1), \"cloak\", 0, \"\")");
    for (LivePlayer* player : playing) EXPECT_TRUE(isCloaked(*player, 1)) << player->name();

    // A latecomer finds things as they are.
    bob.run("damageShipSys(getShipFromSlot(2), \"Impulse\", 10)");
    ASSERT_TRUE(joinLate(cy) && allHaveShips());
    order(cy, "GunnerCeaseFire");
    EXPECT_TRUE(isCloaked(cy, 1));
    EXPECT_TRUE(allSee("getShipResEff(getShipFromSlot(2), \"Impulse\") < 100"));

    ann.run(
        "shipaction(getShipFromSlot(1), \"uncloak\", 0, \"\")\nturnoff(getShipFromSlot(1), "
        "\"Shields\")");
    ASSERT_TRUE(bob.waitFor(
        [] { return !shipFindById(playerSlot(1).shipNetId)->flags.hasAny(shipCloakStates); }));
    aim(bob, ann);
    bob.run(R"(var ship = getShipFromSlot(2)
               turnoff(ship, "Shields")  // for their power
               turnon(ship, "Tractor Beam"); throttleResource(ship, "Tractor Beam", 2, 1, 0)
               turnon(ship, "Transporter"); throttleResource(ship, "Transporter", 20, 0, 0))");
    EXPECT_TRUE(comesTo(
        bob,
        [&] {
            return bob.run(
                "if not isTractoring(getShipFromSlot(2)) { manualtractoron(getShipFromSlot(2), "
                "getShipFromSlot(1)) }\n"
                "return isTractoring(getShipFromSlot(2)) != 0");
        },
        "1"));
    EXPECT_TRUE(allSee("isTractored(getShipFromSlot(1)) == getShipFromSlot(2)"));
    bob.run("manualtractoroff(getShipFromSlot(2))");
    EXPECT_TRUE(allSee("isTractored(getShipFromSlot(1))", "0"));

    bob.run("DoThingToOtherShip(getShipFromSlot(2), \"Security\", getShipFromSlot(1))");
    for (LivePlayer* player : {&ann, &bob})
        EXPECT_TRUE(sees(*player, "countEnemyMarines(getShipFromSlot(1), getShipFromSlot(2)) > 0"));
    bob.run("setBoardingPartyTarget(getShipFromSlot(1), getShipFromSlot(2), \"Medical\")");
    EXPECT_TRUE(
        sees(ann, "getBoardingPartyTarget(getShipFromSlot(1), getShipFromSlot(2))", "Medical"));

    // She looks at another window. That neither stops her ship nor saves it.
    const std::string firstShip = ann.run("return getNetIdFromSlot(1)");
    ann.looksAway(true);
    ASSERT_TRUE(beats(bob, ann, 1));
    EXPECT_TRUE(hears(cy, "Bob has beaten Ann."));
    ASSERT_TRUE(allSee("getNetIdFromSlot(1) != 0 and getNetIdFromSlot(1) != " + firstShip));
    ASSERT_TRUE(allHaveShips());
    EXPECT_TRUE(ann.ask([] { return shipGetPlayer()->netId == playerSlot(1).shipNetId; }));
    EXPECT_TRUE(allSee("getShipFromNetId(" + firstShip + ")", "0"));
    ann.looksAway(false);

    // The menu stops nothing, not even on the host.
    host.press("Esc");
    ASSERT_TRUE(host.waitFor([] { return feMainMenuActive(); }));
    jump(bob, 60000, 0);
    jump(cy, 60000, 2500);
    ASSERT_TRUE(beats(bob, cy, 2));

    for (LivePlayer* player : playing)
        EXPECT_TRUE(isDebriefed(*player,
                                "Bob (C): 2 beaten, 0 lost.\nHost (A): 0 beaten, 0 lost.\n"
                                "Ann (B): 0 beaten, 1 lost.\nCy (D): 0 beaten, 1 lost."));
    EXPECT_TRUE(isDebriefed(bob, "The field is ours"));
    EXPECT_TRUE(isDebriefed(host, "not in our favour"));
    EXPECT_EQ(bob.ask([] { return debrief().names[0]; }), "2") << "ships destroyed";
}

TEST_F(WholeGame, TwoWhoComeLateTogetherSeeEachOtherAndThePlanet) {
    LivePlayer &host = add("Host"), &ann = add("Ann"), &bob = add("Bob"), &cy = add("Cy");
    ann.run("getStarDate(144000)");  // her game and his have been open for long
    bob.run("getStarDate(288000)");
    ASSERT_TRUE(host.createGame() && host.confirmSettings() && gather(host, {&ann}) && start());
    for (LivePlayer* late : {&bob, &cy}) ASSERT_TRUE(late->join(host));
    EXPECT_TRUE(isAddressed(bob, "The game is on."));
    bob.type("wait for me");
    bob.press("Enter");
    EXPECT_TRUE(hears(ann, "Bob: wait for me"));
    for (const char* key : {"Enter", "Y", "Enter"}) ann.press(key);
    EXPECT_TRUE(isAddressed(bob, "Ann: y"));
    for (LivePlayer* late : {&bob, &cy}) {
        late->click(room::start);
        playing.push_back(late);
    }
    EXPECT_TRUE(allHaveShips());
    EXPECT_TRUE(
        host.ask([] { return std::ranges::none_of(netSession().slots, &PlayerSlot::routed); }));
    EXPECT_TRUE(allSee("getPos(findobj(\"Varkesh Prime\"), 2) > 240000"));

    // They lose each other, and the host brings them together again.
    bob.ask([] { netSession().PlayerSocketGroup.FindBySlot(3)->Fail(); });
    EXPECT_TRUE(cy.waitFor([] { return playerSlot(2).routed != playerSlot(3).routed; }));
    EXPECT_TRUE(allHaveShips());
    jump(bob, 60000, 0);
    jump(cy, 60000, 2500);
    EXPECT_TRUE(allSee(
        "floor((getShipDistance(getShipFromSlot(2), getShipFromSlot(3)) + 250) / 500)", "5"));
}

TEST_F(WholeGame, AGuestsEscortTakesHisOrders) {
    LivePlayer &host = add("Host"), &ann = add("Ann");
    ASSERT_TRUE(host.createGame() && host.confirmSettings() && gather(host, {&ann}));
    clickTimes(host, room::inRow(room::type, 2), 2);
    clickTimes(host, room::inRow(room::team, 2), 11);  // from C to B, which is hers
    ASSERT_TRUE(start());
    const std::string formsUp = "shipGetAIPlanName(getShipFromSlot(2)) == \"FollowAsWingmanPlan\"";
    const auto isOrdered = [&] {
        const bool follows = ann.waitFor([] {
            const Ship* const escort = shipFindById(playerSlot(2).shipNetId);
            const Ship* const leader = shipGetLeader(escort);
            return leader && leader == shipGetPlayer() && verbalCanHail(leader, escort);
        });
        for (const char* digit : {"0", "3", "3", "4"}) ann.press(digit);
        return follows;
    };
    ASSERT_TRUE(sees(ann, formsUp, "0") && isOrdered());
    EXPECT_TRUE(sees(ann, formsUp));

    // It fights on when she is lost, and then has her next ship for its leader. So does its prize.
    ASSERT_TRUE(takesAShip(ann, 2));
    ann.run("blowShipUp(getShipFromSlot(1))");
    ASSERT_TRUE(sees(ann, formsUp, "0") && allHaveShips() && isOrdered());
    EXPECT_TRUE(sees(ann, formsUp));
    EXPECT_TRUE(ann.waitFor(hasPrize));
    EXPECT_EQ(ann.ask([] { return shipGetPlayer()->objectives->items.size(); }), 1u);

    // Its marines go for the bridge, on the machine of the ship that they are to take.
    for (LivePlayer* player : playing) order(*player, "GunnerCeaseFire");
    jump(host, 60000, 0);
    jump(ann, 60000, -4000);
    host.run("turnoff(getShipFromSlot(0), \"Shields\")");
    ann.run("op_AICommandWith4Arg(\"xgoto\", getShipFromSlot(2), 60000, -9000, -3000)");
    aim(ann, host);
    for (const char* digit : {"0", "3", "3", "3"}) ann.press(digit);
    EXPECT_TRUE(
        sees(host, "getBoardingPartyTarget(getShipFromSlot(0), getShipFromSlot(2))", "Bridge"));
}

TEST_F(WholeGame, WhoWasHiredIsAboardOnAllMachines) {
    LivePlayer &host = add("Host"), &ann = add("Ann");
    ASSERT_TRUE(host.createGame() && host.confirmSettings() && gather(host, {&ann}));
    ann.click(room::inRow(room::ship, 1));
    constexpr int helmsman = 2, chiefOfSecurity = 4;
    for (const int officer : {helmsman, chiefOfSecurity}) ann.click(ship::officer(officer));
    ann.click(ship::people[selectionMarines].countUp);
    ann.click(ship::ok);
    ASSERT_TRUE(start());
    const auto marinesOf = [](int slot) {
        return "shipCountPeople(getShipFromSlot(" + std::to_string(slot) + "), 1, 0)";
    };
    EXPECT_TRUE(allSee(marinesOf(1) + " - " + marinesOf(0)));
    const auto turnRate = [&](int slot) {
        return std::stod(ann.run("return getShipRate(getShipFromSlot(" + std::to_string(slot) +
                                 "), \"MaxAngVelY\")"));
    };
    EXPECT_GT(turnRate(1), 1.2 * turnRate(0));
    // Her marines' fights run on the other machine.
    EXPECT_TRUE(host.waitFor([] {
        const Ship* const hers = shipFindById(playerSlot(1).shipNetId);
        return hers && hers->Legendary.has(Officer::security);
    }));
}

// Ann's marines take the host's ship while Bob's are aboard, who is on her side.
TEST_F(WholeGame, TeammatesTakeAShipTogether) {
    LivePlayer &host = add("Host"), &ann = add("Ann"), &bob = add("Bob");
    ASSERT_TRUE(host.createGame() && host.confirmSettings() && gather(host, {&ann, &bob}));
    clickTimes(bob, room::inRow(room::team, 2), 11);  // from C to B, which is hers
    ASSERT_TRUE(start());
    for (LivePlayer* player : playing) order(*player, "GunnerCeaseFire");
    host.run("shipname(getShipFromSlot(0), \"Prize\")\nturnoff(getShipFromSlot(0), \"Shields\")");
    jump(host, 60000, 0);
    jump(ann, 60000, 2500);
    jump(bob, 60000, -2500);
    const std::string prize = "findobj(\"Prize\")";
    const auto marinesOf = [](LivePlayer& captain) {
        return "countEnemyMarines(findobj(\"Prize\"), " + shipOf(captain) + ")";
    };
    const auto board = [](LivePlayer& player, const std::string& victim) {
        const std::string ship = shipOf(player);
        player.run("turnoff(" + ship + ", \"Shields\")\nturnon(" + ship +
                   ", \"Transporter\")\nthrottleResource(" + ship +
                   ", \"Transporter\", 20, 0, 0)\nDoThingToOtherShip(" + ship + ", \"Security\", " +
                   victim + ")");
    };
    for (LivePlayer* player : {&ann, &bob}) {
        ASSERT_TRUE(sees(*player, "validShipHandle(" + prize + ")"));
        board(*player, prize);
        EXPECT_TRUE(allSee(marinesOf(*player) + " > 0"));
    }
    // The host's own give up with their ship, aboard that of the third.
    const std::string aboardBobs = "shipCountPeople(" + shipOf(bob) + ", 3, 0)";
    board(host, shipOf(bob));
    EXPECT_TRUE(sees(bob, aboardBobs + " > 0"));

    host.ask([] {
        Ship* const ship = shipGetPlayer();
        shipGetMarines(ship)->count = {};
        ship->bridge->maxCharge = ship->bridge->charge = 1;
        const std::string bridge = "Bridge";
        SetSabotageTargets(FindBoardingParty(shipFindById(playerSlot(1).shipNetId), ship),
                           {&bridge, 1});
    });
    ASSERT_TRUE(allSee("shipGetJamTeam(" + prize + ")", "1"));
    const auto spokenLines = [] { return joined(hudListVoiceQueue()); };
    const std::string loss = "They have taken the bridge";
    EXPECT_TRUE(comesTo(
        host, [&] { return host.ask(spokenLines); }, loss));
    for (LivePlayer* player : playing) {
        EXPECT_TRUE(sees(*player, "shipCountPeople(" + prize + ", 3, 0)", "0")) << player->name();
        EXPECT_TRUE(sees(*player, "shipCountPeople(" + prize + ", 1, 0) > 20")) << player->name();
    }
    EXPECT_TRUE(sees(bob, aboardBobs, "0"));
    const std::string told = host.ask(spokenLines);
    EXPECT_EQ(told.find(loss), told.rfind(loss)) << told;

    // She stays Ann's when Ann has to take a new ship, which comes from outside.
    const std::string firstShip = ann.run("return getNetIdFromSlot(1)");
    ann.run("blowShipUp(getShipFromSlot(1))");
    ASSERT_TRUE(allSee("getNetIdFromSlot(1) != 0 and getNetIdFromSlot(1) != " + firstShip));
    EXPECT_TRUE(ann.waitFor(hasPrize));
    EXPECT_TRUE(ann.ask([] {
        const Vector& place = shipGetPlayer()->object->position;
        return std::hypot(place.x - 45000, place.z) > 15000;
    }));

    // Who beats his teammate has no victory by it.
    const std::string kills = ann.run("return getSlotString(1, 1)");
    ann.run("netCallback(65535, 2, 0, \"2 1\")");
    EXPECT_TRUE(allSee("getSlotString(2, 2)", "1"));
    EXPECT_EQ(ann.run("return getSlotString(1, 1)"), kills);
}

TEST_F(WholeGame, SafeConductBringsTheFreighterThroughThreeWaves) {
    // Two start from the command line: whoever calls too early tries again.
    constexpr auto anybody = LivePlayer::Reach::anybody;
    LivePlayer& host = add("Host", anybody, "-n Harbour -se");
    LivePlayer &ann = add("Ann", anybody, "-c " + host.address()), &bob = add("Bob");
    ASSERT_TRUE(host.waitFor([] { return lobbyScreen() == LobbyScreen::quickMatch; }));
    ASSERT_TRUE(chooseSafeConduct(host));
    ASSERT_TRUE(ann.waitFor([] { return lobbyScreen() == LobbyScreen::room; }));
    playing = {&host, &ann};
    ASSERT_TRUE(start());
    EXPECT_TRUE(allSee("getSlotPlayerName(0) + getSlotPlayerName(1)", "HarbourAnn"));
    ASSERT_TRUE(allSee("getPos(" + freighter + ", 0) > 30100"));
    // Her hull is shown as the host has told it. A copy of her can be many seconds late.
    ann.ask([] { slotSetString(hostSlot, 5, "37", true); });
    EXPECT_TRUE(comesTo(
        ann, [&] { return ann.ask([] { return hudReadTimedTexts(3).second; }); }, "37%"));
    const auto beatWave = [&](int wave) {
        host.run("for i = 0 to 7 {\nvar ship = shipFindByIndex(\"raider" + std::to_string(wave) +
                 "\" + i)\nif validShipHandle(ship) { blowShipUp(ship) }\n}");
        return allSee(waveAndRaiders, std::to_string(wave) + " 0");
    };

    skipLeg(host, 1);
    ASSERT_TRUE(allSee(waveAndRaiders, "1 1"));
    EXPECT_TRUE(hears(ann, "Dask ahead!"));
    // A latecomer fights at once, and the dead return later.
    ann.run("blowShipUp(getShipFromSlot(1))");
    const std::string sinceLoss = "getNetTime() - " + ann.run("return getNetTime()");
    ASSERT_TRUE(joinLate(bob) && allSee("validShipHandle(" + freighter + ")"));
    EXPECT_TRUE(allSee("validShipHandle(getShipFromSlot(2))"));
    EXPECT_TRUE(ann.waitFor([] {
        return shipHudIsDisplayOnly() && hudElementVisible(HudElement::multiDisplay);
    })) << "she can read when she gets her next ship, whatever flies behind it";
    EXPECT_TRUE(sees(ann, sinceLoss + " > 7000"));
    EXPECT_EQ(ann.run("return validShipHandle(getShipFromSlot(1)) and " + sinceLoss + " < 29000"),
              "0")
        << "during a wave she waits for half a minute";
    ASSERT_TRUE(beatWave(1) && allHaveShips());
    EXPECT_TRUE(allSee("getPos(" + freighter + ", 0) > 45100")) << "she goes on";

    skipLeg(host, 2);
    ASSERT_TRUE(allSee(waveAndRaiders, "2 2"));
    host.ask([] {
        Ship* const raider = shipFindIndexed("raider20");
        BoardingParty* const anns = AddBoardingParty(shipFindById(playerSlot(1).shipNetId), raider);
        BoardingPartyCaptureShip(raider, anns);
        RemoveBoardingParty(raider, anns);
    });
    EXPECT_TRUE(allSee("getSlotString(1, 4)", "1"));
    ASSERT_TRUE(beatWave(2));
    skipLeg(host, 3);
    ASSERT_TRUE(allSee(waveAndRaiders, "3 3"));
    EXPECT_TRUE(
        host.ask([] { return shipFindIndexed("raider30")->flags.hasAny(shipCloakStates); }));
    ASSERT_TRUE(beatWave(3));
    skipLeg(host, 4);
    EXPECT_TRUE(isDebriefed(bob, "is across"));
    for (LivePlayer* player : {&host, &ann}) {
        ASSERT_TRUE(isDebriefed(*player, "is across"));
        player->leaveForGood();
        EXPECT_TRUE(player->quits());
    }
}

TEST_F(WholeGame, WhoWaitsInTheRoomIsNoCaptain) {
    LivePlayer &host = add("Host"), &ann = add("Ann"), &bob = add("Bob"), &cy = add("Cy");
    ASSERT_TRUE(host.createGame() && chooseSafeConduct(host));
    for (const int slot : {1, 2}) clickTimes(host, room::inRow(room::type, slot), 2);
    ASSERT_TRUE(gather(host, {}) && start());

    // Of four seats one is free.
    ASSERT_TRUE(ann.join(host) && bob.join(host));
    for (LivePlayer* late : {&ann, &bob})
        EXPECT_TRUE(isAddressed(*late, "LOCK SETTINGS leads into it."));
    skipLeg(host, 1);
    EXPECT_TRUE(allSee(waveAndRaiders, "1 2"));
    EXPECT_TRUE(sees(host, "shipGetAIPlanName(getShipFromSlot(1)) == \"FightPlan\""));
    ann.click(room::start);
    playing.push_back(&ann);
    ASSERT_TRUE(allHaveShips());
    bob.click(room::start);
    EXPECT_TRUE(isAddressed(bob, "for four captains at most."));
    ASSERT_TRUE(cy.join(host) && isAddressed(cy, "The game is on, but has no seat for you yet."));

    ann.closesWindow();
    EXPECT_TRUE(ann.quits());
    std::erase(playing, &ann);
    EXPECT_TRUE(hears(host, "Ann has left"));
    ASSERT_TRUE(isAddressed(cy, "LOCK SETTINGS leads into it."));  // now there is a seat
    bob.click(room::start);
    playing.push_back(&bob);
    ASSERT_TRUE(allHaveShips());

    host.run("blowShipUp(" + freighter + ")");
    for (LivePlayer* player : playing)
        EXPECT_TRUE(
            isDebriefed(*player,
                        "Host: 0 beaten.\nSurety: 0 beaten.\nPledge: 0 beaten.\nAnn: 0 beaten.\n"
                        "Bob: 0 beaten.\n "));
    EXPECT_TRUE(isTold(cy, "Host has closed it."));
}

TEST_F(WholeGame, AllLoseWithTheFreighterThenPlayAgainstTheClock) {
    LivePlayer &host = add("Host"), &ann = add("Ann");
    ASSERT_TRUE(host.createGame() && chooseSafeConduct(host) && gather(host, {&ann}) && start());
    host.run("damageShipSys(" + freighter + ", \"Impulse\", 100)");  // she will never arrive
    for (LivePlayer* player : playing) {
        ASSERT_TRUE(isDebriefed(*player, "is lost"));
        ASSERT_TRUE(player->leaveDebriefing());
    }

    ASSERT_TRUE(ann.createGame());
    ann.click(quickMatch::victory);
    ASSERT_TRUE(ann.confirmSettings() && gather(ann, {&host}) && start());
    EXPECT_TRUE(allSee("getSystemName(getShipFromSlot(1)) + getSlotString(0, 0)", "Orrowen"));
    // As if her guest had scored, and the game had begun long ago.
    ann.run(R"(setSlotString(1, 1, "3"); setSlotString(0, 29, "" + (getNetTime() - 599000)))");
    EXPECT_TRUE(isDebriefed(host, "The field is ours"));
    EXPECT_TRUE(isDebriefed(ann, "not in our favour"));
}
