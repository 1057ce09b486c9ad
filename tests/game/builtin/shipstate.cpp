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
