#include "game/ai/combat/damagetotal.h"
#include "game/ai/combat/threats.h"
#include "game/ai/core/compounds.h"
#include "game/ai/gunnery/targetvalue.h"
#include "game/ai/motion/emergency.h"
#include "game/ai/motion/queries.h"
#include "game/ai/plan/cameraplans.h"
#include "game/ai/plan/followplans.h"
#include "game/ai/plan/stopplans.h"
#include "game/ai/plan/travelplans.h"
#include "game/ai/process/dodge.h"
#include "game/ai/process/flyto.h"
#include "game/ai/process/formation.h"
#include "game/ai/process/hide.h"
#include "game/ai/process/inplace.h"
#include "game/ai/process/monitors.h"
#include "game/ai/process/orbit.h"
#include "game/ai/process/wiring.h"
#include "game/core/teams.h"
#include "game/ship/lifecycle.h"
#include "game/world/galaxy/starsystem.h"
#include "game/world/galaxy/wingmen.h"
#include "math/rotation.h"
#include "tests/game/ai/process/airfield.h"

#include <algorithm>

namespace {

class Manoeuvres : public Airfield {
protected:
    static void setSpeed(Ship* ship, float speed) {
        ship->velocity.z = ship->object->localVelocity.z = speed;
    }
    static double speedOf(const Ship* ship) { return vec3dLength(shipWorldVelocity(ship)); }
    static bool isOn(const Ship* ship) { return ship->aiFlags.has(AiFlag::AI_ON); }

    static constexpr size_t fore = 0, toStarboard = 3;
    // A mount that is ready.
    static Resource* arm(Ship* ship, size_t group, size_t arc, float damage) {
        Resource* bank = switchOn(addSystem(ship, "Bank"));
        WeaponGroup& weapons = ship->weaponGroups[group];
        weapons.ship = ship;
        weapons.damage = damage;
        weapons.ammunition = unlimitedAmmunition;
        WeaponMount& mount = weapons.mounts.emplace_back();
        weapons.arcSystems[arc] = bank;
        mount.group = &weapons;
        return mount.system = switchOn(addSystem(ship, "Mount", bank));
    }
};

TEST_F(Manoeuvres, AGoToEndsAtItsPointWithTheAIOff) {
    struct Case {
        Vector start;
        DVector way;
    };
    for (const Case& each : {Case{{}, {3000, 1000, -4000}}, Case{{4e7, 0, 4e7}, {500, 0, 2000}},
                             Case{{0, 9e4, 0}, {6, 0, 0}}, Case{{0, -9e4, 0}, {}}}) {
        Ship* ship = launch(each.start);
        const DVector goal = DVector(each.start) + each.way;
        order(ship, GoToPlan(goal));
        for (int second = 0; second < 40 && isOn(ship); ++second) fly(1);
        EXPECT_FALSE(isOn(ship)) << each.way.x;
        EXPECT_LT(distanceTo(ship, goal), 10) << each.way.x;
        EXPECT_LT(speedOf(ship), 0.01);
        shipDelete(ship);
    }
}

TEST_F(Manoeuvres, AGoToWaitsForTheDriveAndForTheFirstFrame) {
    const DVector goal(0, 0, 5000);
    Ship *crippled = launch(), *paused = launch({0, 9e4, 0});
    crippled->impulse->efficiency = 0;
    order(crippled, GoToPlan(goal));
    fly(1);
    EXPECT_TRUE(isOn(crippled));
    crippled->impulse->efficiency = 1;
    for (int second = 0; second < 40 && isOn(crippled); ++second) fly(1);
    EXPECT_LT(distanceTo(crippled, goal), 10);

    setStep(0);
    order(paused, GoToPlan({0, 9e4, 5000}));
    dt = 1;
    fly(1);
    EXPECT_TRUE(isOn(paused));
}

TEST_F(Manoeuvres, AGoToGetsBehindAPlanet) {
    Ship *ship = launch(), *planet = addPlanet({200, 0, 16000}, 5000);
    order(ship, GoToPlan({0, 0, 32000}));
    double nearest = 1e30;
    for (int second = 0; second < 120 && isOn(ship); ++second)
        fly(1, [&] { nearest = std::min(nearest, shipGapDistance(ship, planet)); });
    EXPECT_GT(nearest, 200);
    EXPECT_LT(distanceTo(ship, {0, 0, 32000}), 10);
}

TEST_F(Manoeuvres, AWaitingShipStopsAndTakesOnTheFirstLiveEnemyInRange) {
    teamSetRelationship(0, 1, teamEnemy);
    Ship *ship = launch(), *enemy = launch({15000, 0, 0}, 1);
    launch({-5000, 0, 0}, 1)->flags2.set(ShipState2::hulk);
    launch({0, 5000, 0});
    setSpeed(ship, 400);
    order(ship, WaitPlan(10000));
    fly(15);
    EXPECT_EQ(speedOf(ship), 0);
    EXPECT_EQ(GetShipCurrentPlanName(ship), "WaitPlan");

    shipStorePosition(enemy, {8000, 0, 0});
    fly(dt);
    EXPECT_EQ(GetShipCurrentPlanName(ship), "FightPlan");
    EXPECT_EQ(ship->ai->target(), enemy);
}

TEST_F(Manoeuvres, AFleeingShipRunsToItsClearanceAndRestsWhenTheThreatIsGone) {
    Ship *ship = launch({0, 0, -1500}), *threat = launch();
    order(ship, FleeShipPlan(threat, 4000));
    fly(30);
    EXPECT_GT(shipGapDistance(ship, threat), 4000);
    EXPECT_LT(speedOf(ship), 1);

    shipDelete(threat);
    const DVector rest = shipPosition(ship);
    fly(2);
    EXPECT_LT(distanceTo(ship, rest), 1);
}

TEST_F(Manoeuvres, AShipThatRestsAfterItsWorkIsNotDrawnBackToWhereItBegan) {
    Ship *ship = launch({0, 0, 9000}), *threat = launch();
    order(ship, FleeShipPlan(threat, 4000));
    fly(dt);
    shipStorePosition(ship, {0, 0, 12000});
    recordHistory(*ship);
    recordHistory(*ship);
    shipDelete(threat);
    fly(1);
    EXPECT_EQ(shipPosition(ship), DVector(0, 0, 12000));
}

TEST_F(Manoeuvres, AShipCoastsBeforeItSlowsAndAnotherBacksOffFacingItsNeighbor) {
    Ship *coasting = launch({50000, 0, 0}), *facing = launch(), *other = launch({260, 0, 0});
    setSpeed(coasting, 300);
    order(coasting, CoastThenStopPlan(0.5));
    order(facing, StopAndFacePlan(other));
    fly(10);
    EXPECT_NEAR(speedOf(coasting), 300, 1);  // the game's clock has stood still
    passTime(1);
    fly(15);
    EXPECT_NEAR(speedOf(coasting), 300 / std::exp(1), 5);
    EXPECT_LT(angleBetween(shipAxisZ(facing), shipVectorTo(facing, other)), 0.01);
    EXPECT_GT(shipDistance(facing, other), 299);
    EXPECT_LT(speedOf(facing), 1);
}

TEST_F(Manoeuvres, RangeAndSightMonitorsEndAtTheirLimits) {
    Ship *ship = launch(), *other = launch({0, 0, 2000});
    const ShipCell cell(other);
    const auto ends = [&](const ProcessPtr& watch) {
        return step(ship, *watch) != Status::running;
    };
    EXPECT_FALSE(ends(RWithinRange(cell, NumberCell(2000))));
    EXPECT_TRUE(ends(RWithinRange(cell, NumberCell(2001))));
    EXPECT_FALSE(ends(ROutOfRange(cell, NumberCell(2000))));
    EXPECT_TRUE(ends(ROutOfRange(cell, NumberCell(1999))));
    EXPECT_TRUE(ends(RCanSee(cell)));

    shipDelete(other);
    EXPECT_FALSE(ends(RWithinRange(cell, NumberCell(2001))));
    EXPECT_TRUE(ends(ROutOfRange(cell, NumberCell(2000))));
    EXPECT_FALSE(ends(RCanSee(cell)));
}

TEST_F(Manoeuvres, AnAttackIsFavourableAheadInRangeAndAmongFewEnemies) {
    teamSetRelationship(0, 1, teamEnemy);
    Ship *ship = launch(), *enemy = launch({}, 1);
    arm(ship, 1, fore, 10);
    ship->weaponGroups[1].range = 5000;
    runSystems(30, 1);
    const auto favourableAt = [&](const DVector& place) {
        shipStorePosition(enemy, place);
        mainCountFrame();
        return shipFavourableAttackTest(GetOrMakeShipAI(ship), enemy);
    };
    EXPECT_TRUE(favourableAt({3000, 0, 2000}));   // 56 degrees off the nose
    EXPECT_FALSE(favourableAt({3500, 0, 2000}));  // 60
    EXPECT_FALSE(favourableAt({0, 0, 5300}));
    launch({0, 900, 0}, 1);
    EXPECT_TRUE(favourableAt({0, 0, 2000}));
    launch({0, -900, 0}, 1);
    EXPECT_FALSE(favourableAt({0, 0, 2000}));
}

TEST_F(Manoeuvres, StoppingAtRestDoesNotPullTowardTheOrigin) {
    Ship *resting = launch({0, 0, -9000}), *moving = launch({9000, 0, 0});
    resting->positionHistory.fill(shipPosition(resting));
    setSpeed(moving, 100);
    recordHistory(*moving);
    order(resting, StopPlan());
    order(moving, StopThenAIOffPlan());
    fly(2.5);
    EXPECT_NEAR(speedOf(moving), 50, 2);
    fly(3);
    EXPECT_FALSE(isOn(moving));
    EXPECT_EQ(distanceTo(resting, {0, 0, -9000}), 0);
}

TEST_F(Manoeuvres, StoppingNeverTurnsADriftIntoSpeedAhead) {
    for (const Vector drift : {Vector{600, 0, 100}, {0, 400, 0}, {0, 0, -200}, {300, 0, -100}}) {
        Ship* ship = launch();
        ship->object->localVelocity = drift;
        ship->velocity.z = drift.z;
        order(ship, StopPlan());
        fly(15, [&] {
            EXPECT_LE(std::abs(ship->object->localVelocity.z), std::abs(drift.z) + 5)
                << drift.x << " " << drift.y << " " << drift.z;
        });
        EXPECT_LT(vectorLength(ship->object->localVelocity), 5);
        shipDelete(ship);
    }
}

TEST_F(Manoeuvres, OrdersEndInTurbulentAirToo) {
    const DVector goal{0, 3000, 5000};
    Ship *traveller = launch(), *stopping = launch({50000, 0, 0});
    setSpeed(stopping, 200);
    recordHistory(*stopping);
    order(traveller, GoToPlan(goal));
    order(stopping, StopThenAIOffPlan());
    for (int second = 0; second < 60 && (isOn(traveller) || isOn(stopping)); ++second)
        fly(1, [&] {
            for (Ship* ship : {traveller, stopping}) shipAISetTerrainValue(ship, 5);
        });
    EXPECT_FALSE(isOn(traveller));
    EXPECT_FALSE(isOn(stopping));
    EXPECT_LT(distanceTo(traveller, goal), 40);
}

TEST_F(Manoeuvres, AShipKeepsAwayFromTheOneThatAScriptNames) {
    for (const bool hasGoal : {true, false}) {
        Ship *ship = launch(), *feared = launch({500, 0, 15000});
        GetOrMakeShipAI(ship)->SetAvoidShip(feared);
        GetOrMakeShipAI(ship)->avoidDistance = 6000;
        order(ship, hasGoal ? GoToPlan({0, 0, 30000}) : FlyInDirectionPlan({0, 0, 1}, topSpeed));
        double gap = 1e9;
        fly(60, [&] { gap = std::min(gap, shipGapDistance(ship, feared)); });
        EXPECT_GT(gap, 5500) << hasGoal;
        EXPECT_GT(shipPosition(ship).z, 25000) << hasGoal;
        shipDelete(ship);
        shipDelete(feared);
    }
}

TEST_F(Manoeuvres, OrbitAndLoiterKeepTheirDistance) {
    Ship *planet = addPlanet({}, 2000), *orbiter = launch({0, 1000, -7000});
    Ship* loiterer = launch({50000, 0, 0});
    order(orbiter, OrbitPlan(planet));
    order(loiterer, shipPlan("Loiter", [](RShipAI& agent) {
              const HelmCells helm(agent.ship, 0);
              return RDisabling(
                  LoiterAroundCurrentLocation(NumberCell(3000), helm.point, helm.heading),
                  helmFor(helm));
          }));
    fly(20);
    const DVector start = shipPosition(orbiter);
    fly(12, [&] {
        if (HasFailure()) return;
        EXPECT_NEAR(shipDistance(orbiter, planet), 4650, 200);
        EXPECT_NEAR(distanceTo(loiterer, {50000, 0, 0}), 3000, 600);
    });
    EXPECT_GT(angleBetween(start, shipPosition(orbiter)), 1);
    EXPECT_GT(speedOf(loiterer), 500);
}

TEST_F(Manoeuvres, AnApproachSucceedsAtItsGapAndAtRest) {
    Ship *ship = launch(), *other = launch({1000, 0, 6000});
    order(ship, shipPlan("Approach", [&](RShipAI& agent) {
              const HelmCells helm(agent.ship, 0);
              return RSequential(
                  RDisabling(FlyToShipThenSucceedProcess(ShipCell(other), NumberCell(2000),
                                                         helm.point, helm.heading),
                             helmFor(helm)),
                  shipProcess("Done", {}, {}, [](const ShipStep& done) {
                      done.agent.suspendPlan();
                      return Status::running;
                  }));
          }));
    for (int second = 0; second < 40 && isOn(ship); ++second) fly(1);
    EXPECT_FALSE(isOn(ship));
    EXPECT_NEAR(shipGapDistance(ship, other), 2000, 10);
}

TEST_F(Manoeuvres, AWingmanThatIsDetachedHoldsItsCourseAndHasLostItsLeader) {
    Ship *leader = launch(), *wingman = launch({0, 0, -5000});
    shipInsertAttached(leader, wingman, 0)->offset = {0, 0, -1000};
    const HelmCells helm(wingman);
    const ShipCell boss(nullptr);
    const ProcessPtr follow = FollowAsWingman(helm.point, helm.heading, boss);
    const ProcessPtr watch = SucceedWhenWingmanBossDies();
    step(wingman, *follow);
    EXPECT_EQ(boss.get(), leader);
    EXPECT_GT(helm.point.get().z, -5000);
    EXPECT_EQ(step(wingman, *watch), Status::running);

    shipDetachFromLeader(wingman, true);
    step(wingman, *follow);
    EXPECT_EQ(helm.point.get(), shipPosition(wingman));
    EXPECT_EQ(step(wingman, *watch), Status::succeeded);
}

TEST_F(Manoeuvres, TheCameraFollowsWithoutADriveOfItsOwn) {
    Ship *subject = launch(), *camera = addShip("External Camera", {0, 0, 3000});
    shipSetCameraShip(camera);
    camera->MaxVelocity = 600;
    order(camera, CameraFollowPlan(subject, 1000, 0));
    fly(25);
    EXPECT_LT(distanceTo(camera, {0, 0, -1000}), 1);

    const DVector offset(0, 300, -1500);
    order(camera, CameraFollowPlan2(subject, offset));
    fly(dt);
    EXPECT_LT(distanceTo(camera, offset), 1e-3);
    order(subject, FlyInDirectionPlan({0, 0, 1}, 600));
    fly(10);
    EXPECT_LT(distanceTo(camera, shipPosition(subject) + offset), 60);
    order(subject, FlyInDirectionPlan({1, 0, 0}, 600));
    fly(25);
    EXPECT_LT(distanceTo(camera, shipPosition(subject) + shipOrientation(subject) * offset), 150);
    EXPECT_LT(angleBetween(shipAxisZ(camera), shipVectorTo(camera, subject)), 0.03);

    const DVector place = shipPosition(camera) + offset;
    order(camera, CameraPanPlan({0, 0, 1}, offset, {1, 0, 0}, 2));
    fly(1 + dt);
    EXPECT_NEAR(shipAxisZ(camera).x, std::sqrt(0.5), 0.01);
    EXPECT_LT(distanceTo(camera, place), 1e-3);
}

TEST_F(Manoeuvres, ADodgeTurnsAwayOnlyFromAnImminentCollision) {
    Ship *ship = launch(), *other = launch();
    setSpeed(ship, 1000);
    const auto dodgeAt = [&](const DVector& place) {
        shipStorePosition(other, place);
        mainCountFrame();
        return shipPointAlongDirection(ship, other, {0, 0, 1});
    };
    EXPECT_FALSE(dodgeAt({500, 0, 2000}));
    EXPECT_FALSE(dodgeAt({0, 0, 5200}));  // more than one and a half quarter turns away
    const std::optional<Course> dodge = dodgeAt({50, 0, 2000});
    ASSERT_TRUE(dodge);
    EXPECT_NEAR(angleBetween(dodge->heading, {0, 0, 1}), 0.5 * dt, 1e-6);
    EXPECT_NEAR(dodge->heading.x, 0, 1e-9);  // not toward the side on which the other is
    EXPECT_EQ(ship->emergencyTurnTime, 0);
    EXPECT_TRUE(dodgeAt({50, 0, 700}));
    EXPECT_GT(ship->emergencyTurnTime, 0);
}

TEST_F(Manoeuvres, ASpinTiltsItsPlaneOntoTheTarget) {
    setStep(16);
    Ship *ship = launch(), *target = launch({0, 2000, 4000});
    ship->MaxAngularAcceleration = {0.5, 0.5, 0.5};
    order(ship,
          shipPlan("Spin", [&](RShipAI&) { return RSpinAt(ShipCell(target), NumberCell(0.4)); }));
    fly(8);
    EXPECT_NEAR(vec3Dot(shipAxisY(ship), shipVectorTo(ship, target)), 0, 0.03);
    EXPECT_NEAR(ship->currentAngularVelocity.y, 0.4, 0.01);
}

TEST_F(Manoeuvres, ATractorFightKeepsTheStrongestSideToTheEnemy) {
    Ship *ship = launch(), *enemy = launch({0, 0, 2000});
    arm(ship, 0, fore, 10);
    Resource* starboard = arm(ship, 1, toStarboard, 20);
    runSystems(30, 1);
    const HelmCells helm(ship);
    const auto fight = [&] { return RTractorFight1({}, helm.point, helm.up, helm.heading); };
    EXPECT_EQ(step(ship, *fight()), Status::succeeded);

    ship->tractoredShip = enemy;
    const ProcessPtr process = fight();
    EXPECT_EQ(step(ship, *process), Status::running);
    EXPECT_LT(helm.heading.get().x, 0);
    EXPECT_EQ(helm.point.get(), DVector(0, 0, -1500));
    starboard->flags.set(ResourceFlag::destroyed);
    step(ship, *process);
    EXPECT_LT(helm.heading.get().x, 0);
    step(ship, *fight());
    EXPECT_EQ(helm.heading.get().x, 0);
    ship->tractoredShip = nullptr;
}

TEST_F(Manoeuvres, ABreakdownDoesNotCountAsLosingTheWeapons) {
    Ship* ship = launch();
    Resource* mount = arm(ship, 0, fore, 10);
    runSystems(30, 1);
    const ProcessPtr watch = FailWhenWeaponsNotOperable();
    shipBreakdown(ship, 3);
    EXPECT_EQ(step(ship, *watch), Status::running);
    mount->flags.set(ResourceFlag::destroyed);
    EXPECT_EQ(step(ship, *watch), Status::failed);
}

TEST_F(Manoeuvres, ACorneredShipFailsOnlyAtFullSpeedAndWithAFullLog) {
    Ship *ship = launch(), *chaser = launch({0, 0, -3000});
    const ProcessPtr watch = RCantGetAwayFrom(ShipCell(chaser));
    setSpeed(ship, 999.5);
    for (int frame = 0; frame < 9; ++frame) EXPECT_EQ(step(ship, *watch), Status::running);
    EXPECT_EQ(step(ship, *watch), Status::failed);
    setSpeed(ship, 990);
    EXPECT_EQ(step(ship, *watch), Status::running);
    setSpeed(ship, 1000);
    shipStorePosition(chaser, {0, 0, -3100});
    EXPECT_EQ(step(ship, *watch), Status::running);
}

TEST_F(Manoeuvres, WaitsRunOnGameTime) {
    struct Case {
        double seconds;
        Status atOnce, afterThree;
    };
    Ship* ship = launch();
    for (const Case& each :
         {Case{0.0009, Status::failed, Status::failed}, Case{2.9, Status::running, Status::failed},
          Case{3.1, Status::running, Status::running},
          Case{4294968, Status::running, Status::running},
          Case{-1, Status::running, Status::running}}) {
        const ProcessPtr wait = FailAfterWaitingNSeconds(NumberCell(each.seconds));
        EXPECT_EQ(step(ship, *wait), each.atOnce) << each.seconds;
        passTime(3);
        EXPECT_EQ(step(ship, *wait), each.afterThree) << each.seconds;
        wait->Reset();
        EXPECT_EQ(step(ship, *wait), each.atOnce) << each.seconds;
    }
}

TEST_F(Manoeuvres, TheDamageTotalCountsListedSystemsAndAllOfALostShip) {
    Ship* ship = addCruiser("Ember");
    shipInitResourceTargetValues(ship);
    ship->flags.set(ShipState::interfacePushed);
    ship->cloak->efficiency = 0;
    EXPECT_EQ(shipTotalDamage(ship), 0);
    ship->impulse->efficiency = 0.25;
    ASSERT_GT(resourceTargetValue(ship->impulse), 0);
    EXPECT_DOUBLE_EQ(shipTotalDamage(ship), 0.75 * resourceTargetValue(ship->impulse));
    ship->flags2.set(ShipState2::warpAiTick);
    EXPECT_EQ(shipTotalDamage(ship), shipTotalValue(ship));
}

TEST_F(Manoeuvres, PlanetsAndEnemiesAreFoundByTheirDistance) {
    teamSetRelationship(0, 1, teamEnemy);
    Ship *ship = launch(), *near = launch({0, 0, -4000}, 1), *far = launch({0, 9000, 0}, 1);
    addPlanet({20000, 0, 0}, 1000);
    Ship* giant = addPlanet({0, 30000, 0}, 15000);
    const ShipCell found(near);
    EXPECT_EQ(step(ship, *RFindClosestNearbyPlanet(NumberCell(14000), found)), Status::failed);
    EXPECT_EQ(found.get(), nullptr);
    EXPECT_EQ(step(ship, *RFindClosestNearbyPlanet(NumberCell(50000), found)), Status::succeeded);
    EXPECT_EQ(found.get(), giant);

    SystemBody planet, air;
    air.type = BodyType::shell;
    air.subtype = BodySubtype::atmosphere;
    air.shell.radii = {23000, 20000, 20000};
    air.parent = &planet;
    EXPECT_EQ(shipNearestVisibleEnemy(ship).ship, near);
    EXPECT_EQ(terrainNearestVisibleEnemy(ship, &air, {0, -1, 0}).ship, nullptr);
    planet.ship = giant;
    const NearestEnemy enemy = terrainNearestVisibleEnemy(ship, &air, {0, -1, 0});
    EXPECT_EQ(enemy.ship, far);
    EXPECT_EQ(enemy.distance, 2000);
}

}  // namespace
