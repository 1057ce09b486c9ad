#include "game/ai/fight/cloakattack.h"
#include "game/ai/fight/orbitattack.h"
#include "game/ai/fight/potshots.h"
#include "game/ai/fight/skirting.h"
#include "math/rotation.h"
#include "tests/game/ai/process/airfield.h"

#include <numbers>

namespace {

using FightGeometry = Airfield;

// A slip in any piece shows as a jump between two pieces, or as a way that ends off the orbit.
TEST_F(FightGeometry, EveryWayOntoTheAttackOrbitIsSmoothAndEndsOnIt) {
    constexpr double radius = 3000, stride = 20;
    const AttackOrbit orbit{{500, -200, 900}, {0, 0, 1}, radius};
    const DVector starts[] = {
        {9000, 0, 0},    {9000, 2000, 7000}, {-5000, 0, -4000},  // far
        {3500, 0, 2500}, {0, 3100, -1500},   {3050, 0, 2900},    // near
        {3000, 0, 0},                                            // on it
        {1000, 500, 0},  {-2000, 0, 5000},   {100, 2900, -800},  // inside
    };
    Pilot pilot(launch(), dt);
    for (const DVector& start : starts) {
        for (const double side : {1.0, -1.0}) {
            SCOPED_TRACE(testing::Message()
                         << start.x << ' ' << start.y << ' ' << start.z << ' ' << side);
            pilot.position = orbit.centre + start;
            pilot.forward = vec3Normalized(vec3Cross(orbit.axis, start)) * side;
            Course last = orbitApproach(pilot, orbit, 1e-3).course;
            EXPECT_LT(vec3dLength(last.point - pilot.position), 0.01);
            EXPECT_GT(vec3Dot(last.heading, pilot.forward), 0) << "it takes the farther sense";
            for (double length = stride; length < 30000; length += stride) {
                const Course next = orbitApproach(pilot, orbit, length).course;
                ASSERT_LT(vec3dLength(next.point - last.point - last.heading * stride), 0.5)
                    << "after " << length;
                last = next;
            }
            EXPECT_NEAR(vec3dLength(last.point - orbit.centre), radius, 0.01);
            EXPECT_NEAR(last.point.z, orbit.centre.z, 0.01);
        }
    }
}

TEST_F(FightGeometry, OnTheTargetsAxisAShipTurnsOutAlongItsNose) {
    const Pilot pilot(launch(), dt);
    const Course first = orbitApproach(pilot, {{0, -2000, 0}, {0, 1, 0}, 3000}, 1).course;
    EXPECT_GT(vec3Dot(first.heading, pilot.forward), 0.95);
    EXPECT_NEAR(vec3dLength(first.point - pilot.position), 1, 0.01);
}

TEST_F(FightGeometry, TheSidePointIsAboveATargetUnlessThatRolls) {
    Ship *ship = launch({3000, 10, 500}), *target = launch();
    ship->DecloakTime = 2;
    const Sighting seen{{}, {}, {}, 100};
    EXPECT_EQ(cloakSidePoint(ship, 100, target, seen).point, DVector(0, 5400, 0));
    target->currentAngularVelocity.z = 0.001f;
    EXPECT_NEAR(cloakSidePoint(ship, 100, target, seen).point.x, 5400, 1);
}

TEST_F(FightGeometry, WithoutBroadsidesAPassShowsTheBestShield) {
    Ship* ship = addCruiser("Ember");
    EXPECT_EQ(shipPotShotSide(ship, 5000), HullSide::top);
    ship->ShieldTop->charge = ship->ShieldBottom->charge = 0;
    EXPECT_EQ(shipPotShotSide(ship, 5000), HullSide::starboard);
    ship->ShieldStarboard->efficiency = 0.5;
    EXPECT_EQ(shipPotShotSide(ship, 5000), HullSide::port);
}

}  // namespace
