// Whole warps in the real game.
#include "game/ai/combat/threats.h"
#include "game/ai/gunnery/placing.h"
#include "game/ai/motion/bodies.h"
#include "game/ai/order/combatorders.h"
#include "game/ai/order/creworders.h"
#include "game/ai/order/motionorders.h"
#include "game/ai/order/placement.h"
#include "game/ai/order/statbattle.h"
#include "game/ai/order/switches.h"
#include "game/ai/order/warporders.h"
#include "game/ai/warp/destination.h"
#include "game/ai/warp/warpstate.h"
#include "game/core/gamestate.h"
#include "game/hud/keys/keys.h"
#include "game/hud/letterbox.h"
#include "game/hud/spoken.h"
#include "game/ship/flight/place.h"
#include "game/ship/flight/target.h"
#include "game/ship/life/death.h"
#include "game/ship/lifecycle.h"
#include "game/weapon/effects/tractor.h"
#include "game/world/galaxy/locations.h"
#include "game/world/galaxy/starsystem.h"
#include "game/world/galaxy/terrain.h"
#include "game/world/galaxy/wingmen.h"
#include "game/world/viewcamera.h"
#include "tests/game/ai/plan/story.h"
#include "tests/support/pixels.h"

#include <algorithm>

namespace {

const Story::Actor captain{"Varkesh Cruiser", "Captain", 1, {0, 0, 0}};

Location kelmarr() { return *spaceGetPositionByName("Kelmarr"); }

bool isFree(const Ship* ship) {
    return !ShipIsWarping(ship) && !ship->flags2.has(ShipState2::warpAiTick) && ship->speed < 2000;
}

bool controlsWork() {
    return keyFunctionsEnabled() && !hudMessagesActive() && !warpSequenceActive();
}

void leave(Ship* ship) { ASSERT_TRUE(shipWarpToPlanetInSystem(ship, kelmarr(), 1)); }

TEST(Warping, ThePlayerLeavesFromOutsideAndGetsHisBridgeBack) {
    Story story({captain});
    story.then([] {
        viewSetCameraMode(CameraMode::chase);
        shipSetWarpArrival(named("Captain"), {5e5, 0, -7e5});
        leave(named("Captain"));
    });
    story.until("the view from outside", 16, [] { return shipGetPlayer() != named("Captain"); });
    story.then([] { EXPECT_FALSE(controlsWork()); });
    story.until("the bridge", 6, [] { return shipGetPlayer() == named("Captain"); });
    story.then([] { orderStop(agentOf("Captain")); });  // it is dropped
    story.until("the arrival", 16, [] { return isFree(named("Captain")); });
    story.wait(0.2);
    story.then([] {
        const Ship* ship = named("Captain");
        EXPECT_TRUE(spaceIsCurrentLocation(kelmarr()));
        EXPECT_LT(vec3dLength(shipPosition(ship) - DVector(5e5, 0, -7e5)), 50);
        EXPECT_TRUE(controlsWork());
        EXPECT_EQ(viewGetCameraMode(), CameraMode::chase);
        EXPECT_EQ(GetShipCurrentPlanName(ship), "AIGunnerPlan");
        EXPECT_FALSE(ship->aiFlags.has(AiFlag::AI_FLYS_SHIP));
        EXPECT_FALSE(resourceIsOnline(ship->warp));
    });
    story.run();
}

struct Mishap {
    void (*happen)(Ship*);
    bool backAboard;
    DeathState state;
};
const Mishap mishaps[] = {
    {[](Ship* ship) { orderAIOff(ship->ai.get()); }, true, DeathState::none},
    {[](Ship* ship) { shipDelete(ship); }, false, DeathState::none},
    {[](Ship* ship) { shipDie(ship, 1); }, false, DeathState::shipDied},
};
class PlayersWarp : public testing::TestWithParam<Mishap> {};
INSTANTIATE_TEST_SUITE_P(Warping, PlayersWarp, testing::ValuesIn(mishaps));

TEST_P(PlayersWarp, AMishapEndsItsScene) {
    const Mishap mishap = GetParam();
    Story story({captain});
    story.then([] { leave(named("Captain")); });
    story.until("the scene", 16, [] { return shipGetPlayer() != named("Captain"); });
    story.then([&] { mishap.happen(named("Captain")); });
    story.wait(0.2);
    story.then([&] {
        EXPECT_EQ(shipsGetPlayerDeathState(), mishap.state);
        EXPECT_TRUE(mishap.state == DeathState::shipDied || controlsWork());
        EXPECT_EQ(shipGetPlayer() != shipGetCameraShip(), mishap.backAboard);
        EXPECT_TRUE(!mishap.backAboard || isFree(shipGetPlayer()));
    });
    story.run();
}

TEST(Warping, NoMishapLeavesAShipInItsWarp) {
    Story story({captain,
                 {"Dask Cruiser", "Unmanned", 1, {9000, 0, 0}},
                 {"Dask Cruiser", "Crippled", 1, {-9000, 0, 0}},
                 {"Dask Cruiser", "Forbidden", 1, {0, 9000, 0}}});
    story.then([] {
        orderWarpingAllowed(agentOf("Forbidden"), false);
        leave(named("Forbidden"));
        leave(named("Unmanned"));
        aiWarpToLocationInSameSystem(agentOf("Crippled"), {0, 0, -9e6});
    });
    story.wait(0.2);
    story.then([] { EXPECT_TRUE(isFree(named("Forbidden"))); });
    story.until("the cruise", 25,
                [] { return named("Unmanned")->flags2.has(ShipState2::aiTickOnly); });
    story.then([] { named("Unmanned")->aiFlags = {}; });
    story.until("full speed", 15, [] { return named("Crippled")->speed > 2e5; });
    story.then([] { named("Crippled")->flags.set(ShipState::disabled); });
    story.wait(0.2);
    story.then([] {
        EXPECT_TRUE(isFree(named("Unmanned")));
        EXPECT_TRUE(isFree(named("Crippled")));
    });
    story.run();
}

TEST(Warping, TheHelmTellsOfAWreckedDrive) {
    Story story({captain});
    story.then([] {
        named("Captain")->warp->flags.set(ResourceFlag::destroyed);
        aiWarpToLocationInSameSystem(agentOf("Captain"), {0, 0, -9e6});
    });
    story.until("the report", 2, [] {
        return std::ranges::any_of(hudListVoiceQueue(), [](const std::string& line) {
            return line.find("warp drive") != line.npos;
        });
    });
    story.run();
}

TEST(Warping, TheHelmsmanTakesUpHisOrderAgain) {
    Story story({captain, {"Crysand Freighter", "Goal", 1, {0, 20000, 170000}}});
    story.then([] {
        Ship* const ship = named("Captain");
        ship->flags2.set(ShipState2::gunnery);
        ship->maneuverMode = ManeuverMode::pursue;
        aiWarpToLocationInSameSystem(agentOf("Captain"), {0, 20000, 155000});
    });
    story.until("the sight", 25,
                [] { return shipDistance(named("Captain"), named("Goal")) < 20000; });
    story.then([] { shipSetTargetObject(named("Captain"), named("Goal")); });
    story.until("the pursuit", 10, [] {
        return GetShipCurrentPlanName(named("Captain")) == "HelmsmanFollowTargetPlan";
    });
    story.until("its end", 25, [] { return shipDistance(named("Captain"), named("Goal")) < 6000; });
    story.then([] {
        named("Captain")->maneuverMode = ManeuverMode::orbit;
        aiWarpToLocationInSameSystem(agentOf("Captain"), {0, 20000, 0});
    });
    story.until("the orbit", 40, [] {
        return GetShipCurrentPlanName(named("Captain")) == "HelmsmanOrbitEnemyPlan";
    });
    story.run();
}

TEST(Warping, AWingmanLeavesTheBeltFirstAndBringsItsFighters) {
    Story story({captain, {"Varkesh Cruiser", "Wingman", 1, {3000, 0, 0}}});
    story.then([] { leave(named("Wingman")), leave(named("Captain")); });
    story.wait(1);
    story.until("Kelmarr", 45, [] { return isFree(named("Captain")) && isFree(named("Wingman")); });
    story.then([] {
        Ship* const wingman = named("Wingman");
        ASSERT_FALSE(wingman->fighters.empty());
        for (const Ref<Ship>& fighter : wingman->fighters) EXPECT_EQ(fighter->location, kelmarr());
        const SystemBody* belt = nullptr;
        for (const Ship& body : ships())
            if (!belt && shipsInSamePlace(wingman, &body)) belt = terrainObjectBeltBody(&body).body;
        ASSERT_TRUE(belt);
        const DVector middle = *SpotOnTerrainToMeasureDistanceFrom(belt, {1, 0, 0});
        shipSetPositionAndStop(wingman, middle);
        shipSetPositionAndStop(named("Captain"), middle + DVector(0, 400000, 0));
        agentOf("Wingman")->lastWarpTime = 0;
        shipAttachToLeader(named("Captain"), wingman);
    });
    story.until("the way out", 2,
                [] { return leafOf(named("Wingman")) == "WingmanLeaveTerrainBeforeWarpingPlan"; });
    story.until("the warp", 40, [] { return ShipIsWarping(named("Wingman")); });
    story.then([] { EXPECT_FALSE(shipFindEnclosingTerrain(named("Wingman"))); });
    story.until("the formation", 40,
                [] { return shipDistance(named("Wingman"), named("Captain")) < 6000; });
    story.run();
}

TEST(Warping, WhoLeavesTheSystemLeavesItsBattleThere) {
    Story story({captain,
                 {"Dask Cruiser", "Defender", 1, {9000, 0, 0}},
                 {"Dask Cruiser", "Raider", 2, {5000, 0, 0}},
                 {"Dask Cruiser", "Deserter", 2, {-9000, 0, 0}}});
    const auto isCalculated = [](const char* name) {
        return named(name)->flags2.has(ShipState2::inStatisticalBattle);
    };
    story.then([] {
        statBatNew(1);
        statBatAddShipToSideB(1, named("Defender"));
        for (const char* name : {"Raider", "Deserter"}) statBatAddShipToSideA(1, named(name));
        statBatRunViaAI(1);
        for (const char* name : {"Defender", "Raider"}) orderAIOff(agentOf(name));
        leave(named("Deserter"));
    });
    story.until("Kelmarr", 70, [] { return named("Deserter")->location == kelmarr(); });
    story.then([=] {
        EXPECT_FALSE(isCalculated("Raider"));
        shipSetLocationAndSend(named("Captain"), kelmarr());
    });
    story.wait(0.2);
    story.then([=] {
        for (const char* name : {"Defender", "Raider"}) EXPECT_TRUE(isCalculated(name)) << name;
        EXPECT_FALSE(isCalculated("Deserter"));
    });
    story.run();
}

TEST(Warping, WhatIsTowedOutOfABattleIsOutOfItToo) {
    Story story({captain,
                 {"Dask Cruiser", "Defender", 1, {9000, 0, 0}},
                 {"Dask Cruiser", "Raider", 2, {5000, 0, 0}},
                 {"Crysand Freighter", "Prize", 2, {0, 0, 3000}}});
    story.then([] {
        statBatNew(1);
        statBatAddShipToSideB(1, named("Defender"));
        for (const char* name : {"Raider", "Prize"}) statBatAddShipToSideA(1, named(name));
        statBatRunViaAI(1);
        for (const char* name : {"Defender", "Raider", "Prize"}) orderAIOff(agentOf(name));
        leave(named("Captain"));
    });
    story.until("the run-up", 25, [] {
        Ship *const ship = named("Captain"), *const prize = named("Prize");
        shipSetPositionAndStop(prize, shipPosition(ship) + shipAxisZ(ship) * 3000);
        if (!ship->tractoredShip) tractorEngage(ship, prize, nullptr);
        return ShipIsWarpingWithDriveNarrow(ship);
    });
    story.until("Kelmarr", 45, [] {
        EXPECT_FALSE(named("Prize")->flags2.has(ShipState2::inStatisticalBattle));
        return isFree(named("Captain"));
    });
    story.then([] {
        EXPECT_EQ(named("Captain")->tractoredShip, named("Prize"));
        EXPECT_EQ(named("Prize")->location, kelmarr());
        EXPECT_LT(shipDistance(named("Captain"), named("Prize")), 5000);
    });
    story.run();
}

// Nobody fights this battle out, since the player is elsewhere.
TEST(Warping, WhoIsTowedOutOfACalculatedBattleIsFree) {
    Story story({captain,
                 {"Dask Cruiser", "Defender", 1, {9000, 0, 0}},
                 {"Dask Cruiser", "Raider", 2, {5000, 0, 0}},
                 {"Crysand Freighter", "Prize", 2, {0, 0, 3000}},
                 {"Dask Cruiser", "Abductor", 1, {0, 0, 0}}});
    story.then([] {
        shipSetLocationAndSend(named("Captain"), kelmarr());
        statBatNew(1);
        statBatAddShipToSideB(1, named("Defender"));
        for (const char* name : {"Raider", "Prize"}) statBatAddShipToSideA(1, named(name));
        statBatRunStatistically(1);
        leave(named("Abductor"));
    });
    story.until("the run-up", 25, [] {
        Ship *const ship = named("Abductor"), *const prize = named("Prize");
        if (!ship->tractoredShip) {
            shipSetPositionAndStop(prize, shipPosition(ship) + shipAxisZ(ship) * 3000);
            tractorEngage(ship, prize, nullptr);
        }
        return ship->flags.has(ShipState::warpLeaving);
    });
    story.until("Kelmarr", 60, [] { return named("Prize")->location == kelmarr(); });
    story.then([] {
        EXPECT_FALSE(named("Prize")->flags2.has(ShipState2::inStatisticalBattle));
        EXPECT_TRUE(named("Raider")->flags2.has(ShipState2::inStatisticalBattle));
    });
    story.run();
}

TEST(Warping, WhatIsTakenInTowDuringTheRunUpComesAlongToTheBelt) {
    Story story({captain, {"Crysand Freighter", "Prize", 1, {0, 0, 3000}}});
    Vector held;
    story.then([] { leave(named("Captain")); });
    story.wait(1);
    story.until("Kelmarr", 45, [] { return isFree(named("Captain")); });
    story.then([] {
        Ship *const ship = named("Captain"), *const prize = named("Prize");
        shipSetLocationAndSend(prize, kelmarr());
        shipSetPositionAndStop(prize, shipPosition(ship) + shipAxisZ(ship) * 3000);
        EXPECT_TRUE(WarpToPlanetInSameSystem(ship, systemFindBodyIndex("Kelmarr", "The Tailings")));
    });
    story.wait(3);
    story.then([] { tractorEngage(named("Captain"), named("Prize"), nullptr); });
    story.until("the warp", 25, [] { return ShipIsWarpingWithDriveNarrow(named("Captain")); });
    story.then([&] { held = shipGetRelativePosition(named("Captain"), named("Prize")); });
    story.until("the arrival", 25, [&] {
        const Vector now = shipGetRelativePosition(named("Captain"), named("Prize"));
        EXPECT_LT(vectorDistance(now, held), 50);
        return isFree(named("Captain"));
    });
    story.then([] {
        EXPECT_EQ(named("Captain")->tractoredShip, named("Prize"));
        // 30000 off its rim or its faces
        EXPECT_NEAR(shipDistance(named("Captain"), named("Old Brannoch")), 165000, 25000);
    });
    story.run();
}

TEST(Warping, ABetterOrderInTheRunUpLeadsIntoTheNebula) {
    Story story({captain});
    story.then([] {
        Ship* ship = named("Captain");
        shipSetLocationAndSend(ship, *spaceGetPositionByName("Issuvane"));
        leave(ship);
    });
    story.wait(2);
    story.then([] {
        const int veil = systemFindBodyIndex("Issuvane", "The Veil");
        EXPECT_TRUE(WarpToPlanetInSameSystem(named("Captain"), veil));
    });
    story.until("the arrival", 40, [] { return isFree(named("Captain")); });
    story.then([] { EXPECT_TRUE(shipIsInside(named("Captain"), BodyType::nebula)); });
    story.run();
}

TEST(Warping, ShipsBoundForOnePointArriveApart) {
    Story story({captain, {"Varkesh Cruiser", "Twin", 1, {4000, 0, 0}}});
    story.then([] {
        for (const char* name : {"Captain", "Twin"})
            aiWarpToLocationInSameSystem(agentOf(name), {0, 50000, 150000});
    });
    story.wait(1);
    story.until("both", 25, [] { return isFree(named("Captain")) && isFree(named("Twin")); });
    story.then([] { EXPECT_GT(shipGapDistance(named("Captain"), named("Twin")), 900); });
    story.run();
}

TEST(Warping, AFlashIsSeenAtItsBeginningAndItsEnd) {
    Stage stage(Stage::Source{R"(
        include "shared/home.script"
        openSpace()
        board(place("Varkesh Cruiser", "Captain", 1, 0, 0, 0))
        var other = place("Dask Cruiser", "Other", 1, 300, 300, 3000)
        op_AICommandWith4Arg("WarpToLocationInSameSystem", other, 0, 30000, 150000)
        wait 60000)"});
    const auto isFlash = [](Tint seen) { return seen.blue > 130; };
    int flashes = 0;
    bool seen = false;
    for (int i = 0; i < 16; ++i)
        stage.shoot(10.2 + 0.2 * i, [&](const Picture32& picture) {
            const bool before =
                std::exchange(seen, countPixels(picture, {280, 40, 80, 100}, isFlash) > 60);
            flashes += seen && !before;
        });
    stage.setFrameRate(20);
    stage.endAt(13.3);
    EXPECT_EQ(stage.run().failure, "");
    EXPECT_EQ(flashes, 2);
}

TEST(Warping, BesideAWreckAShipTurnsOnTheSpot) {
    Story story({captain, {"Dask Cruiser", "Wreck", 1, {700, 300, 1600}}});
    double nearest = 1e9;
    story.always(
        [&] { nearest = std::min(nearest, shipGapDistance(named("Captain"), named("Wreck"))); });
    story.then([] { aiWarpToLocationInSameSystem(agentOf("Captain"), {60000, 5000, -130000}); });
    story.until("the warp", 25, [] { return ShipIsWarpingWithDrive(named("Captain")); });
    story.then([&] { EXPECT_GT(nearest, 900); });
    story.run();
}

TEST(Warping, AShipGoesAroundThePlanetAndItsHunterAfterIt) {
    Story story({captain,
                 {"Dask Cruiser", "Prey", 1, {0, 0, 9000}},
                 {"Varkesh Cruiser", "Hunter", 2, {0, 0, -40000}}});
    DVector goal;
    double nearest = 1e9;
    story.always([&] {
        nearest = std::min(nearest, shipGapDistance(named("Prey"), named("Varkesh Prime")));
    });
    story.then([&] {
        agentOf("Hunter")->lastWarpTime = -100;
        orderAttack(agentOf("Hunter"), named("Prey"));
        goal = shipPosition(named("Varkesh Prime")) * 2;
        aiWarpToLocationInSameSystem(agentOf("Prey"), goal);
    });
    story.until("the chase", 16,
                [] { return leafOf(named("Hunter")) == "FollowTargetShipDuringInSystemWarpPlan"; });
    story.until("the hunter's drive", 16, [] { return ShipIsWarpingWithDrive(named("Hunter")); });
    story.until("its arrival", 16, [] { return isFree(named("Hunter")); });
    story.then([&] {
        EXPECT_GT(nearest, 1000);
        EXPECT_LT(vec3dLength(shipPosition(named("Prey")) - goal), 100);
        EXPECT_EQ(GetShipCurrentPlanName(named("Prey")), "");
        EXPECT_NEAR(shipDistance(named("Hunter"), named("Prey")), 20000, 5500);
        EXPECT_EQ(GetShipCurrentPlanName(named("Hunter")), "FightPlan");
    });
    story.run();
}

TEST(Warping, WingmenAndFollowersComeAlongEvenFromAFight) {
    Story story({captain,
                 {"Varkesh Cruiser", "Wingman", 1, {3000, 0, -3000}},
                 {"Dask Cruiser", "Brawler", 1, {-3000, 0, -3000}},
                 {"Nolvari Cruiser", "Follower", 1, {0, 3000, -5000}},
                 {"Dask Cruiser", "Enemy", 2, {0, 0, -70000}}});
    story.then([] {
        shipAttachToLeader(named("Captain"), named("Wingman"));
        shipAttachToLeader(named("Captain"), named("Brawler"));
        orderAttack(agentOf("Brawler"), named("Enemy"));
        orderFollow(agentOf("Follower"), named("Captain"));
        leave(named("Captain"));
    });
    for (const char* name : {"Wingman", "Brawler", "Follower"}) {
        story.until(name, 55,
                    [=] { return named(name)->location == kelmarr() && isFree(named(name)); });
        story.then([=] { EXPECT_LT(shipDistance(named(name), named("Captain")), 12000) << name; });
    }
    story.wait(0.2);
    story.then([] {
        EXPECT_EQ(GetShipCurrentPlanName(named("Brawler")), "FollowAsWingmanPlan");
        EXPECT_EQ(leafOf(named("Follower")), "FollowShipPlan");
    });
    story.run();
}

}  // namespace
