#include "game/ai/motion/agentmotion.h"
#include "game/ai/motion/avoidance.h"
#include "game/ai/motion/emergency.h"
#include "game/ai/motion/forces.h"
#include "game/ai/motion/impacts.h"
#include "game/ai/motion/limits.h"
#include "game/ai/motion/path.h"
#include "game/ai/motion/queries.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/core/frametime.h"
#include "game/ship/lifecycle.h"
#include "game/ship/systems/curves.h"
#include "game/weapon/effects/tractor.h"
#include "math/rotation.h"
#include "tests/support/testship.h"

#include <algorithm>

namespace {

class Flight : public ShipTest {
protected:
    Flight() { setFrameRate(60); }
    ~Flight() override {
        shipStorePlayer(nullptr);
        mainForgetFrame();
    }

    void setFrameRate(int frames) {
        dt = 1.f / float(frames);
        mainRestoreFrame({.step = uint32_t(1000 / frames), .stepSeconds = float(dt)});
    }

    // Flown by the AI, with a top speed of 1000, a thrust of 200 and turns of 0.5.
    Ship* launch(const Vector& position = {}, float speed = 0, float mass = 1000) {
        Ship* ship = addShip("Ship", position);
        Resource* drive = addSystem(ship, "Impulse");
        drive->outputParams = testCurve(10, 0, 20, 1000);
        resourcePrepareTree(drive);
        switchOn(drive);
        runSystems();
        ship->MaxAngularVelocity = {0.5, 0.5, 0.5};
        ship->MaxAngularAcceleration = {1, 1, 1};
        ship->MaxAcceleration = {50, 50, 200};
        ship->Mass = mass;
        ship->radius = 100;
        ship->lastFrameMs = 0;  // no history is kept here
        ship->velocity.z = ship->object->localVelocity.z = speed;
        shipPredictPath(ship);
        shipSetAIFlags(ship, AiFlag::AI_FLYS_SHIP);
        return ship;
    }

    void fly(
        double seconds, const std::function<void()>& eachFrame = [] {}) {
        for (long frames = std::lround(seconds / dt); frames > 0; --frames) {
            eachFrame();
            for (Ship& ship : ships())
                if (ship.impulse) shipUpdateMotion(&ship);
        }
    }

    void steerTo(Ship* ship, const DVector& goal, Flags<SteerFlag> flags) {
        const DVector heading = vec3Normalized(goal - shipPosition(ship));
        shipSteer(ship, nullptr, {shipPosition(ship) + heading * (600 * dt), heading}, flags);
    }

    static float speedOf(const Ship* ship) { return ship->object->localVelocity.z; }

    double dt = 0;
};

TEST_F(Flight, ThrustBrakingAndReverseKeepTheirLimitsAtAnyFrameRate) {
    for (const int frames : {30, 60}) {
        setFrameRate(frames);
        Ship* ship = launch();
        const auto speedAfter = [&](float commanded, double seconds) {
            ship->velocity.z = commanded;
            fly(seconds);
            return speedOf(ship);
        };
        EXPECT_NEAR(speedAfter(5000, 2), 400, 0.1);
        EXPECT_NEAR(speedAfter(5000, 4), 1000, 0.1);
        EXPECT_NEAR(speedAfter(0, 2), 800, 0.1);
        EXPECT_NEAR(speedAfter(-5000, 12), -250, 0.1);
        EXPECT_NEAR(shipAgentMotion(ship).backingTime, 4, 0.1);
    }
}

TEST_F(Flight, ASlowShipFarOutKeepsItsSpeedAndCanStillBeMoved) {
    Ship* ship = launch({0, 0, 4e7}, 10);
    fly(3);
    EXPECT_NEAR(shipPosition(ship).z - 4e7, 30, 0.01);
    ship->object->position = {1, 2, 3};
    EXPECT_EQ(shipPosition(ship), DVector(1, 2, 3));
}

TEST_F(Flight, TheSpeedFollowsTheNoseAndThePathIsForeseen) {
    Ship* ship = launch({}, 800);
    ship->angularVelocity.y = 3;
    fly(1);
    EXPECT_FLOAT_EQ(ship->currentAngularVelocity.y, 0.5f);
    EXPECT_NEAR(speedOf(ship), 800, 1);
    EXPECT_NEAR(ship->object->localVelocity.x, 0, 0.5);
    const PredictedPath path = shipGetPredictedPath(ship);
    ASSERT_EQ(path.count(), 192);
    fly(3.2);
    EXPECT_LT(vec3dLength(path.positions.back() - shipPosition(ship)), 5);
}

TEST_F(Flight, TurnLimitsDependOnPilotDamageAndEmergency) {
    Ship* ship = launch();
    EXPECT_EQ(shipMaxTurnRate(ship), 0.5);
    shipStorePlayer(ship);
    EXPECT_EQ(shipMaxTurnRate(ship), 0.25);
    ship->object->localVelocity.z = 400;
    ship->emergencyTurnTime = 4;
    EXPECT_EQ(shipMaxTurnRate(ship), 1);
    ship->impulse->efficiency = 0.1f;
    EXPECT_EQ(shipMaxTurnRate(ship), 0.25);
    ship->MaxAngularVelocity = {};
    EXPECT_EQ(shipTimeToTurn(ship, 1), 1000);
}

TEST_F(Flight, DisabledShipsDriftAndImmovableOnesStay) {
    Ship *wreck = launch({}, 100), *base = launch({9, 9, 9}, 100), *inWarp = launch();
    wreck->flags.set(ShipState::disabled);
    shipAgentMotion(base).mode.set(AgentMode::immovable);
    inWarp->velocity.z = 5e4;
    fly(1, [&] { shipAgentMotion(inWarp).mode.set(AgentMode::warpMotion); });
    EXPECT_NEAR(speedOf(wreck), 100 * std::pow(0.997, 60), 0.01);
    EXPECT_EQ(shipPosition(base), DVector(9, 9, 9));
    EXPECT_NEAR(shipPosition(inWarp).z, 5e4, 1);
}

TEST_F(Flight, APushThatIsNotFiniteIsForgotten) {
    Ship* ship = launch({}, 60);
    shipAgentMotion(ship).externalForce.x = std::nan("");
    fly(1);
    EXPECT_NEAR(shipPosition(ship).z, 59, 0.01);
}

TEST_F(Flight, EmergencyStopAndReverseBrakeHardAtARisk) {
    Ship *stopping = launch({}, 1000), *reversing = launch({}, 250);
    shipAgentMotion(stopping).emergencyStopCountdown = 0.01;
    shipAgentMotion(reversing).emergencyReverseCountdown = 0.01;
    shipAgentMotion(reversing).reverseSpeed = -250;
    fly(1.1);
    EXPECT_NEAR(speedOf(reversing), -250, 0.01);
    EXPECT_FALSE(shipHasMode(reversing, AgentMode::emergencyReverse));
    EXPECT_TRUE(shipHasMode(stopping, AgentMode::emergencyStop));
    fly(1);
    EXPECT_NEAR(speedOf(stopping), 0, 0.01);
    EXPECT_FALSE(shipHasMode(stopping, AgentMode::emergencyStop));
    EXPECT_NEAR(stopping->breakdownChance, 0.02, 0.001);
}

TEST_F(Flight, ABrokenDownShipTumblesAndFindsItsWayAgain) {
    Ship* ship = launch({}, 500);
    shipBreakdown(ship, 4);
    fly(1);
    EXPECT_GE(vectorLength(ship->currentAngularVelocity), 0.5f);
    EXPECT_TRUE(shipIsBrokenDown(ship));
    fly(3.1);
    EXPECT_FALSE(shipIsBrokenDown(ship));
    EXPECT_GT(shipAxisZ(ship).z, 0.95);
}

TEST_F(Flight, CollisionsLoseHalfTheEnergyAndWallsDontGiveWay) {
    Ship *left = launch({}, 100), *right = launch({0, 0, 200}, -100);
    EXPECT_NEAR(shipCollideWithShip(left, right, false)[1], 100 + std::sqrt(5000), 1e-6);
    EXPECT_TRUE(shipIsBrokenDown(left) && shipIsBrokenDown(right));
    EXPECT_EQ(shipAgentMotion(left).spinKick, DVector());

    Ship *resting = launch({0, 0, 5000}), *base = launch({200, 0, 5000}, 0, 30000);
    EXPECT_EQ(shipCollideWithShip(resting, base, false)[1], 0);
    fly(dt);
    EXPECT_NEAR(shipWorldVelocity(resting).x, -20, 0.1);

    Ship* grazing = launch({}, 100);
    shipCollideWithObstacle(grazing, {100, 0, 100}, {0, 0, 0.1}, 50);
    EXPECT_NEAR(shipAgentMotion(grazing).velocityKick.x, -99.9 * std::sqrt(0.5 - 1 / 32.0), 1e-3);
    EXPECT_GT(shipAgentMotion(grazing).spinKick.y, 0);
}

TEST_F(Flight, GravityPullsUnlessTheDriveHolds) {
    Ship* planet = addShip("Planet", {1000, 0, 0});
    planet->flags2.set(ShipState2::celestialBody);
    planet->radius = 500;
    planet->GravitationalRange = 4;
    planet->Mass = 4e8;  // 400 at the centre, and the drive holds 40
    Ship *near = launch(), *far = launch({-500, 0, 0});
    shipGravityStep(near);
    shipGravityStep(far);
    EXPECT_NEAR(shipAgentMotion(near).externalForce.x / 1000, 60, 0.01);
    EXPECT_EQ(shipAgentMotion(far).externalForce, DVector());
    EXPECT_NEAR(shipGravityLimitRadius(far, planet), 2000 * (1 - std::sqrt(0.1)), 0.1);

    EXPECT_EQ(shipImpulsePowerAgainstGravity(near), resourceGetPowerHigh(near->impulse));
    const float needed = float(shipImpulsePowerAgainstGravity(far));
    EXPECT_LT(needed, resourceGetPowerHigh(far->impulse));
    for (const bool enough : {true, false}) {
        far->impulse->powerRequest = enough ? needed : 0.95f * needed;
        runSystems();
        shipAgentMotion(far).externalForce = {};
        shipGravityStep(far);
        EXPECT_EQ(shipAgentMotion(far).externalForce == DVector(), enough);
    }
}

TEST_F(Flight, ATractorBeamReelsItsCatchInAndThenLetsItBe) {
    Ship *holder = launch({}, 0, 1e5), *held = launch({1000, 0, 0}, 0, 10);
    Resource* beam = addSystem(holder, "Tractor Beam");
    beam->outputParams = testCurve(10, 0, 20, 3000);
    resourcePrepareTree(beam);
    switchOn(beam);
    runSystems();
    holder->tractorLink = std::make_shared<TractorLink>();
    holder->tractoredShip = held;
    held->tractorHolder = holder;
    holder->tractorDistance = 100;
    fly(10);
    EXPECT_NEAR(shipGapDistance(holder, held), 100, 2);
    shipPlaceWithOrientation(holder, {}, {});
    shipPlaceWithOrientation(held, {0, 0, 300}, {});
    EXPECT_EQ(shipTractorForces(holder, held, dt).onTarget, DVector());
    shipPlaceWithOrientation(held, {0, 0, 40}, {});
    EXPECT_EQ(shipBeyondHoldDistance(holder, held), -260) << "they overlap";
}

TEST_F(Flight, TurbulenceShakesAndLeavesTheShipOnItsTrack) {
    Ship* ship = launch();
    shipAgentMotion(ship).mode.set(AgentMode::immovable);
    const Shake& shake = shipAgentMotion(ship).turbulence;
    double widest = 0;
    fly(3, [&] {
        shipAISetTerrainValue(ship, 5);
        widest = std::max(widest, vec3dLength(shake.offset));
    });
    EXPECT_EQ(shipAIGetTerrainValue(ship), 5) << "for the sounds, which come after the motion";
    EXPECT_GT(widest, 5);
    EXPECT_LT(widest, 30);
    fly(1);
    EXPECT_EQ(shipAIGetTerrainValue(ship), 0);
    EXPECT_FALSE(shipHasMode(ship, AgentMode::turbulenceShake));
    EXPECT_LT(vec3dLength(shake.offset), 0.001);
}

TEST_F(Flight, TheHelmTurnsAboutBanksAndKeepsAZeroHeading) {
    Ship* ship = launch({}, 600);
    fly(1, [&] { shipSteer(ship, nullptr, {{0, 0, 1e5}, {}}, SteerFlag::reachableHeading); });
    EXPECT_NEAR(shipAxisZ(ship).z, 1, 1e-6);
    fly(2, [&] { steerTo(ship, {1e6, 0, 0}, SteerFlag::reachableHeading); });
    EXPECT_GT(shipAxisY(ship).x, 0.1) << "it leans into the turn";
    fly(6, [&] { steerTo(ship, {1e6, 0, 0}, SteerFlag::reachableHeading); });
    EXPECT_GT(shipAxisZ(ship).x, 0.999);

    Ship* camera = launch();
    shipTeleportTo(camera, ship, {1, 2, 3}, shipAxisZ(ship) * -7);
    EXPECT_NEAR(vec3Dot(shipAxisZ(camera), shipAxisZ(ship)), -1, 1e-5);
    EXPECT_NEAR(vec3Dot(shipAxisY(camera), shipAxisY(ship)), 1, 1e-5);
}

TEST_F(Flight, WhatLiesDeadAheadIsPassedUntouched) {
    for (const bool planet : {false, true}) {
        Ship* ship = launch({}, 600);
        Ship* obstacle = addShip("Obstacle", {0, 0, 5000});
        obstacle->radius = planet ? 1500 : 200;
        obstacle->flags2.set(ShipState2::celestialBody, planet);
        double gap = 1e9;
        fly(planet ? 40 : 12, [&] {
            steerTo(ship, {0, 0, 1e5}, {SteerFlag::avoidShips, SteerFlag::reachableHeading});
            gap = std::min(gap, shipGapDistance(ship, obstacle));
        });
        EXPECT_GT(gap, 0) << planet;
        EXPECT_GT(shipPosition(ship).z, 5000) << planet;
        ship->impulse = nullptr;
        for (Ship* done : {ship, obstacle}) done->flags.set(ShipState::hidden);
    }
}

TEST_F(Flight, APlanetIsPassedWhereverTheCourseMeetsIt) {
    setFrameRate(30);
    for (const float aside : {1000.f, 4000.f, 8000.f}) {
        Ship* ship = launch({aside, 0, 0}, 600);
        Ship* planet = addShip("Planet", {0, 0, 15000});
        planet->radius = 10000;
        planet->object->localVelocity.y = 2;  // on its orbit
        planet->flags2.set(ShipState2::celestialBody);
        double gap = 1e9;
        fly(100, [&] {
            steerTo(ship, {aside, 0, 1e6}, {SteerFlag::avoidShips, SteerFlag::reachableHeading});
            gap = std::min(gap, shipGapDistance(ship, planet));
        });
        EXPECT_GT(gap, 200) << aside;
        EXPECT_GT(shipPosition(ship).z, 25000) << aside;
        shipDelete(ship);
        shipDelete(planet);
    }
}

struct Passage {
    DVector from;              // the planet's side at first, as a resting ship sees it
    double orbitSpeed, aside;  // how far its track misses the ship's place
    float turnRate = 0.5f;
};

TEST_F(Flight, APlanetOnItsOrbitPushesNobodyOver) {
    constexpr double radius = 10000, startingGap = 2500;
    constexpr Passage passages[] = {
        {{0, 0, 1}, 25, 300},        {{0, 0, 1}, 50, 0},        {{0, 0, 1}, 25, 0, 0.15f},
        {{0, 0, -1}, 25, 300},       {{1, 0, 0}, 25, 300},      {{1, 0, 0}, 50, 0, 0.15f},
        {{0, -1, 0}, 25, 0},         {{0.6, 0.6, 0.53}, 25, 0}, {{0.6, 0.6, 0.53}, 100, 300},
        {{-0.4, 0.1, -0.91}, 50, 0}, {{1, 0, 0}, 25, radius},
    };
    for (const int frames : {20, 60}) {
        setFrameRate(frames);
        for (const auto& [from, orbitSpeed, aside, turnRate] : passages) {
            Ship *ship = launch(), *planet = addShip("Planet");
            ship->MaxAngularVelocity = {turnRate, turnRate, turnRate};
            planet->radius = float(radius);
            planet->flags2.set(ShipState2::celestialBody);
            planet->object->localVelocity = vec3dToFloats(from * -orbitSpeed);
            const DVector across = vec3dAnyPerpendicular(from) * aside;
            double ahead = radius + startingGap, gap = startingGap;
            fly(2 * startingGap / orbitSpeed, [&] {
                ahead -= orbitSpeed * dt;
                shipStorePosition(planet, across + from * ahead);
                shipSteer(ship, nullptr, {shipPosition(ship), shipAxisZ(ship)},
                          {SteerFlag::avoidShips, SteerFlag::reachableHeading});
                gap = std::min(gap, shipGapDistance(ship, planet));
            });
            EXPECT_GT(gap, 450) << from.x << " " << from.z << ", " << orbitSpeed << ", "
                                << turnRate;
            shipDelete(ship);
            shipDelete(planet);
        }
    }
}

TEST_F(Flight, APlanetThatPassesFarOffIsNotDodged) {
    Ship *ship = launch(), *planet = addShip("Planet", {0, 11500, 2000});
    planet->radius = 10000;
    planet->flags2.set(ShipState2::celestialBody);
    planet->object->localVelocity.z = -25;
    fly(160, [&] {
        planet->object->position.z -= 25 * float(dt);
        shipSteer(ship, nullptr, {shipPosition(ship), shipAxisZ(ship)},
                  {SteerFlag::avoidShips, SteerFlag::reachableHeading});
    });
    EXPECT_EQ(shipPosition(ship), DVector());
}

}  // namespace
