// The helm station, in the real game.
#include "engine3d/camera.h"
#include "game/ai/warp/warpstate.h"
#include "game/ship/ship.h"
#include "game/ship/systems/activation.h"
#include "game/ship/systems/power.h"
#include "game/station/frame/power.h"
#include "game/station/space/map.h"
#include "game/weapon/effects/warpdrive.h"
#include "game/world/galaxy/starsystem.h"
#include "tests/support/pixels.h"
#include "tools/stage/stage.h"

#include <gtest/gtest.h>

namespace {

Stage::Source atHelm(const std::string& cues, const std::string& script = "") {
    return {"include \"shared/visits.script\"\nsitDown()\n" + script + "\nwait 60000",
            "0.1 key 9\n0.3 key 2\n" + cues};
}

Ship& player() { return *shipGetPlayer(); }

struct Checks {
    Stage& stage;
    int open = 0;

    void at(double second, std::function<void()> check) {
        ++open;
        stage.at(second, [this, check] { check(), --open; });
    }
    void runUntil(double second) {
        stage.endAt(second);
        EXPECT_EQ(stage.run().failure, "");
        EXPECT_EQ(open, 0);
    }
};

TEST(Helm, SpeedsFollowTheLeversAndThePower) {
    Stage stage(
        atHelm("0.8 point 594 150\n0.9 left 0.3\n1 point 594 400\n"
               "1.4 point 570 45\n1.5 left 0.3\n1.6 point 570 400\n2 click 420 417",
               "setshipspeed(player, 0, 0, 50)"));
    Checks checks{stage};
    checks.at(0.7, [] {
        EXPECT_NEAR(player().velocity.z, player().MaxVelocity / 2, 2);  // still accelerating
        EXPECT_EQ(player().warp->warpFactor, 0);
        EXPECT_FALSE(stationSystemIsOn(player().warp));
    });
    checks.at(1.3, [] { EXPECT_LE(player().velocity.z, -player().MaxVelocity / 4); });
    checks.at(2.2, [] {
        EXPECT_FALSE(stationSystemIsOn(player().impulse));
        EXPECT_EQ(resourceGetPowerRequest(player().impulse), 0);
        EXPECT_EQ(player().velocity.z, 0);
    });
    checks.at(2.3, [] { EXPECT_EQ(player().maneuverMode, ManeuverMode::evasive); });
    checks.runUntil(2.4);
}

// A request may be for an output, which is no number of the lever's scale.
TEST(Helm, OpeningKeepsThePowerOfARequestedOutput) {
    Stage stage(atHelm(""));
    Checks checks{stage};
    float wanted = 0;
    checks.at(0.2, [&] {
        resourceTurnOn(player().impulse);
        resourceSetPowerRequestLocked(player().impulse, player().MaxVelocity / 2);
        wanted = resourceGetWantedPower(player().impulse);
        EXPECT_GT(std::abs(wanted - resourceGetPowerRequest(player().impulse)), wanted / 10);
    });
    checks.at(0.6, [&] {
        EXPECT_TRUE(stationIsActive());
        EXPECT_NEAR(resourceGetWantedPower(player().impulse), wanted, wanted / 50);
    });
    checks.runUntil(0.7);
}

TEST(Helm, EngageNeedsSomewhereToGo) {
    Stage stage(
        atHelm("0.5 point 100 100\n0.6 left 0.3\n0.7 point 20 400\n"  // out of the chart
               "1.1 key Left\n1.2 key Up\n"
               "1.5 click 165 177\n1.8 click 560 380\n"  // home
               "2.1 click 142 344\n2.4 click 380 47\n"   // the mission's point there
               "2.9 click 100 100\n3.2 click 560 380\n"  // its own cell
               "3.5 key Up\n3.8 click 560 380",
               R"(AddInSystemPtObjective(player, "Meet", "Orrowen", "Meet", 0, 0, 900000))"));
    Checks checks{stage};
    checks.at(1.4, [] {
        ASSERT_TRUE(player().destination);
        EXPECT_EQ(player().destination->location.system, (Location::Triple{0, 30, 16}));
    });
    stage.shoot(1.45, [](const Picture32& picture) {
        const auto isBright = [](Tint seen) { return seen.brightest() > 130; };
        EXPECT_GT(countPixels(picture, {80, 220, 50, 50}, isBright), 15) << "the way there";
    });
    checks.at(2.05, [] { EXPECT_TRUE(stationIsActive() && !player().destination); });
    checks.at(2.7, [] { EXPECT_EQ(mapGetSelectedLocation(), Vector(0, 0, 900000)); });
    checks.at(3.45, [] { EXPECT_TRUE(stationIsActive() && player().destination); });
    checks.at(4.2, [] { EXPECT_TRUE(!stationIsActive() && ShipIsWarping(&player())); });
    checks.runUntil(4.3);
}

// A choice counts by its place in the list.
TEST(Helm, TheMissionListFollowsTheMission) {
    Stage stage(atHelm("0.5 click 142 344\n1.2 click 380 60\n1.6 point 100 400\n",
                       R"(AddInSystemPtObjective(player, "A", "Orrowen", "First", 0, 0, 100000)
                          AddInSystemPtObjective(player, "B", "Orrowen", "Second", 0, 0, 200000)
                          wait 2000
                          DisableSystemObjective(player, "A"))"));
    const auto expectSelected = [&](double second, int top) {
        stage.shoot(second, [=](const Picture32& shown) {
            EXPECT_GT(countPixels(shown, {360, top, 110, 12},
                                  [](Tint at) { return at.brightest() > 165; }),
                      20);
        });
    };
    expectSelected(1.8, 54);
    expectSelected(2.6, 41);
    stage.endAt(2.7);
    EXPECT_EQ(stage.run().failure, "");
}

TEST(Helm, AMissionsPlaceThatHasMovedCanBeChosenAgain) {
    Stage stage(atHelm("0.5 click 142 344\n1.2 click 380 47\n2.4 click 380 47\n",
                       R"(AddInSystemPtObjective(player, "A", "Orrowen", "Site", 0, 0, 100000)
                          wait 2000
                          critical {
                              DisableSystemObjective(player, "A")
                              AddInSystemPtObjective(player, "B", "Orrowen", "Site", 0, 0, 200000)
                          })"));
    Checks checks{stage};
    checks.at(1.6, [] { EXPECT_EQ(mapGetSelectedLocation().z, 100000); });
    checks.at(2.8, [] { EXPECT_EQ(mapGetSelectedLocation().z, 200000); });
    checks.runUntil(2.9);
}

// The pad's depth buttons work before the map has ever shown the system.
TEST(Helm, AGridCellLiesBesideTheShipAtEitherLevel) {
    Stage stage(atHelm("0.5 click 273 335"));
    Checks checks{stage};
    checks.at(0.8, [] {
        const float cell = 1.1f * systemOrbitExtent(player().location) / 8;
        const Vector way = mapCellCentre(mapGetSelectedCell()) - player().object->position;
        EXPECT_NEAR(way.x, 0, cell / 2);
        EXPECT_NEAR(way.z, -cell, cell / 2);
    });
    checks.runUntil(0.9);
}

TEST(Helm, TheMapTurnsNoLongerThanItsArrowIsPressed) {
    Stage stage(
        atHelm("0.5 click 142 344\n1.2 point 59 335\n1.3 left 1\n1.6 point 100 20\n"
               "2.4 click 69 335"));
    Checks checks{stage};
    const auto distance = [] { return vectorLength(cameraGetCurrent()->object->position); };
    float before = 0;
    checks.at(1.5, [] { EXPECT_LT(mapGetRotation().x, 0); });
    checks.at(1.8, [] { EXPECT_EQ(mapGetRotation().x, 0) << "the mouse has left it"; });
    checks.at(2.3, [&] { before = distance(); });
    checks.at(2.7, [&] { EXPECT_LT(distance(), before) << "nearer"; });
    checks.runUntil(2.8);
}

// Where a planet is found again once the chart has been turned away.
TEST(Helm, CenterTurnsTheChartBack) {
    Stage stage(
        atHelm("0.6 click 142 344\n1.9 point 59 335\n2 left 0.5\n2.7 click 256 212\n"
               "3 click 40 352\n3.3 click 256 212"));
    Checks checks{stage};
    checks.at(2.9, [] { EXPECT_EQ(mapGetSelectedBody(), -1); });
    checks.at(3.5, [] { EXPECT_EQ(mapGetSelectedBody(), 1); });
    checks.runUntil(3.6);
}

TEST(Helm, AShipWithoutDrivesHasAHelmToo) {
    Stage stage(atHelm(
        "0.5 point 548 322\n0.6 left 0.2\n0.7 point 548 50\n1 click 189 161\n1.3 click 560 380",
        "player = place(\"Varkesh Base\", \"Base\", friends, 9000, 0, 0)\nboard(player)"));
    Checks checks{stage};
    checks.at(1.2, [] { EXPECT_TRUE(stationIsActive() && player().velocity == Vector()); });
    checks.runUntil(1.8);
}

}  // namespace
