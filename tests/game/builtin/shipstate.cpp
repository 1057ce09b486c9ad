// Scripts steer, place, measure and switch ships.
#include "tools/stage/stage.h"

#include <gtest/gtest.h>

namespace {

SceneVerdict verdictOf(const std::string& script) {
    Stage stage(Stage::Source{R"(include "shared/space.script"
        var a
        var b
        openSpace()
        a = loadshipat("Varkesh Cruiser", 0, 0, 0)
        b = loadshipat("Varkesh Cruiser", 0, 0, 4000)
        )" + script + "\nfinish()"});
    return stage.run();
}
std::string failureOf(const std::string& script) { return verdictOf(script).failure; }

TEST(ShipBuiltins, PlaceAndMeasure) {
    EXPECT_EQ(failureOf(R"(
        expect(shipGetRelativePos(a, b) == 1 and shipGetRelativePos(b, a) == 2, "ahead and astern")
        moveToOffset(b, a, 3000, 0, 100)
        expect(getPos(b, 0) == 3000 and shipGetRelativePos(a, b) == 8, "to starboard")
        expect(InRangeOf(b, 1, 100) == 0, "nobody near")
        moveBetween(b, a, b, 2)
        expectBetween(getShipDistance(a, b), 6003, 6004, "the distance")
        shipsetaim(a, b, 0)
        expectBetween(getShipAxis(a, 2, 0), 1.53, 1.54, "the yaw")
        expect(getShipAxis(a, 3, 0) == 0 and getShipDistance(a, 0) > 1000000, "neutral results")
        shipname(b, "Far Out")
        expect(findobj("far out") == b and findobj("nobody") == 0, "found by name")
    )"),
              "");
}

TEST(ShipBuiltins, FindTheBodiesOfAStarSystemAndOnlyWhoIsThere) {
    EXPECT_EQ(failureOf(R"(
        const anywhere = 200000000
        var suns = ""
        proc name(sun) { suns += shipGetName(sun) }
        shipsetplayer(a)
        moveto(a, "Orrowen", 1)
        moveto(b, "Kelmarr", 1)
        moveToOffset(b, a, 0, 0, 100)
        expect(InRangeOf(a, 1, 9000) == 0, "neither the camera nor a ship of another star system")
        expect(InRangeOf(a, 2, anywhere) == findobj("Varkesh Prime"), "the planet")
        expect(InRangeOf(a, 4, anywhere) == getplanet(2), "its moon")
        var rock = loadobject("Ice Moon")
        moveToOffset(rock, a, 0, 0, 5000)
        expect(InRangeOf(a, 2, 9000) == rock, "the rock")
        moveto(rock, "Kelmarr", -1)
        expect(InRangeOf(a, 2, 9000) == 0, "no rock of another star system")
        expect(getsuninfo() == 1, "one planet")
        IterateOver(8, name)
        expect(suns == "OrrowKelm", "both suns, not " + suns)
        moveInFrontOf(b, a, "Comm", 500)
        expectBetween(getShipDistance(a, b), 499, 501, "the way to a system without a spot of its own")
    )"),
              "");
}

TEST(ShipBuiltins, WhoOnlyShootsHasPowerForIt) {
    EXPECT_EQ(failureOf(R"(
        var hits = 0
        critical proc count(ship, amount, kind, attacker) { hits += 1 }
        shipSetJamTeam(a, 1)
        shipSetJamTeam(b, 2)
        setTeamRelationship(1, 2, enemies)
        shipdamagehandler(b, count)
        op_AICommandWith1Arg("stop", a)
        wait 2000
        op_AICommandWith2Arg("shootat", a, b)
        wait 9000
        expectBetween(hits, 3, 20, "the hits")
    )"),
              "");
}

TEST(ShipBuiltins, ALegendaryOfficerImprovesHisSystem) {
    EXPECT_EQ(failureOf(R"(
        const engineer = 0
        throttleResource(a, "DamageControl", 100, 0, 0)
        wait 100
        var before = getshippower(a, "DamageControl")
        shipSetLegendaryOfficer(a, engineer, 1)
        wait 100
        expect(getshippower(a, "DamageControl") > before, "more than " + before)
    )"),
              "");
}

TEST(ShipBuiltins, AShipThatAScriptDestroysIsNobodysVictory) {
    EXPECT_EQ(failureOf(R"(
        const killsByWeapons = 0x40000001
        var wreck = loadshipat("Crysand Freighter", 9000, 0, 0)
        var bomb = loadshipat("Crysand Freighter", -9000, 0, 0)
        shipSetIndex(a, "player")
        shipSetJamTeam(b, enemies)
        shipSetJamTeam(wreck, enemies)
        shipSetJamTeam(bomb, enemies)
        wait 100
        op_AICommandWith2Arg("shootphaser1xat", a, b)
        wait 1500
        shipHulkifyShip(wreck, -1)
        shipWarpCoreBreach(bomb, 0, 1)
        wait 100
        blowShipUp(b)
        expect(tallyDamage("all", "all", killsByWeapons) == 3, "three losses")
        expect(tallyDamage("player", "all", killsByWeapons) == 0, "no victory")
    )"),
              "");
}

TEST(ShipBuiltins, AHandlerThatWantsOtherArgumentsIsTold) {
    const std::string told = verdictOf(R"(
        proc died { }
        shipdeathhandler(b, died)
        blowShipUp(b)
        wait 3000
    )")
                                 .told;
    EXPECT_EQ(told, "scripts\\main.int: Wrong number of args to procedure died\n");
}

TEST(ShipBuiltins, AMisspeltObjectiveIsTold) {
    const std::string told = verdictOf(R"(
        shipaddobjective(a, "visits", "See both places", 1)
        setobjectivestate(a, "visits", 1)
        setobjectivestate(a, "vists", 1)
        setobjectivestate(a, "Visits", 1)
    )")
                                 .told;
    EXPECT_EQ(told, "scripts\\main.int: setobjectivestate: there is no objective \"vists\"\n");
}

TEST(ShipBuiltins, IteratingSkipsTheCameraAndSurvivesTheMissionsEnd) {
    EXPECT_EQ(failureOf(R"(
        var calls = 0
        proc count(ship) { calls = calls + 1 }
        proc quit(ship) { calls = calls + 1  endmission() }
        IterateOver(1, count)
        expect(calls == 6, "two cruisers and their fighters")
        IterateOver(1, quit)
        expect(calls == 7, "no ship after the end")
    )"),
              "");
}

// Of a mission that ends in a handler, which an order of the player's calls.
std::string failureOfEnd(const std::string& handler, const char* keys) {
    Stage stage(Stage::Source{R"(include "shared/space.script"
        var ship = 0
        proc ends(stage) { endmission()  return 0 }
        openSpace()
        ship = loadshipat("Varkesh Cruiser", 0, 0, 0)
        shipsettarget(ship, loadshipat("Dask Cruiser", 0, 0, 3000))
        board(ship)
        turnoff(ship, "Impulse")
        wait 300
        )" + handler + R"(
        wait 3000
        expect(not validHandle(ship), "the mission to have ended")
        finish())",
                              keys});
    return stage.run().failure;
}

TEST(ShipBuiltins, AMissionMayEndInTheHandlerOfASystemThatAnOrderSwitches) {
    EXPECT_EQ(failureOfEnd("setactivatehandler(ship, \"Impulse\", ends)",
                           "1 key 2\n1.2 key 4\n1.4 key 3\n"),
              "");
}

TEST(ShipBuiltins, AMissionMayEndWithAScan) {
    EXPECT_EQ(failureOfEnd("shipsetscan(ship, ends)", "1 key N\n"), "");
}

TEST(ShipBuiltins, RatesStatesAndTargets) {
    EXPECT_EQ(failureOf(R"(
        shipsettarget(a, b)
        manualtractoron(b, a)
        expect(shipgettarget(a) == b and shipgettarget(b) == 0, "targets as they were")
        setShipRate(a, "generator", 10)
        expectBetween(getShipRate(a, "ImpulseGenerator"), 2.99, 3.01, "its share")
        expectBetween(getShipRate(a, "Generator"), 4.59, 4.61, "the weighted sum")
        expect(makeUncapturable(a) == 0 and makeUncapturable(a) == 1, "the state before")
        shipHulkifyShip(b, -1)
        expect(not validShipHandle(b) and validHandle(b) and shipGetName(b) == "Hulk", "a hulk")
        expect(not validHandle("text"), "no handle")
    )"),
              "");
}

using WrongCall = std::pair<const char*, const char*>;
constexpr WrongCall wrongCalls[] = {
    {"getPos(a, -1)", "getPos: Arg -1 out of range"},
    {"moveToOffset(a, 0, 1, 1, 1)", "Error moving object in moveToOffset"},
    {"setShipRate(a, \"AuxiliaryGenerator\", 1)", "invalid string AuxiliaryGenerator."},
    {"shipsettarget(a, 77)", "Error: invalid target 77 passed to shipSetTarget."},
    {"shipHulkifyShip(b, 1)  blowShipUp(b)", "blowShipUp:  age of ship invalid."},
    {"shipSetInvulnerable(\"a\", 1)", "Invalid ship argument 1 to shipSetInvulnerable."},
};

class WrongShipCall : public testing::TestWithParam<size_t> {};
INSTANTIATE_TEST_SUITE_P(ShipBuiltins, WrongShipCall,
                         testing::Range(size_t{0}, std::size(wrongCalls)));

TEST_P(WrongShipCall, EndsTheScriptWithItsMessage) {
    const auto& [script, message] = wrongCalls[GetParam()];
    const std::string failure = failureOf(script);
    EXPECT_NE(failure.find(message), std::string::npos) << script << ": " << failure;
}

}  // namespace
