#include "game/ai/process/camera.h"
#include "game/ai/process/dodge.h"
#include "game/ai/process/flyby.h"
#include "game/ai/process/flyto.h"
#include "game/ai/process/formation.h"
#include "game/ai/process/hide.h"
#include "game/ai/process/inplace.h"
#include "game/ai/process/orbit.h"
#include "game/ai/process/stop.h"
#include "game/ship/lifecycle.h"
#include "math/rotation.h"
#include "tests/game/ai/process/airfield.h"

#include <algorithm>
#include <numbers>
#include <random>

namespace {

using std::numbers::pi;

struct Wires {
    ShipCell other, planet;
    NumberCell a, b;
    VectorCell way;
    VectorCell point{DVector()}, heading{DVector()}, up{DVector()};
    NumberCell result{0.0};
};

std::vector<ProcessPtr> allManoeuvres(const Wires& w) {
    ProcessPtr all[] = {
        RFlyToPoint(w.way, w.way, w.point, w.heading),
        RGoTo(w.way, w.point, w.heading),
        RCruise(w.point, w.heading),
        RFlyInDirection(w.way, w.a, w.point, w.heading),
        FlyToShipThenSucceedProcess(w.other, w.a, w.point, w.heading),
        RFlyToPointBehind(w.other, w.a, w.b, w.point, w.heading),
        RFlyToPointBehindThenSucceed(w.other, w.a, w.b, w.point, w.heading),
        RFlyToPointBehindX(w.other, w.a, w.b, w.point, w.heading),
        RFleeShip(w.other, w.a, w.point, w.heading),
        RTurnToShip(w.other, w.point, w.heading),
        RFlyToOrbit(w.other, w.a, w.b, w.way, w.point, w.heading, w.up),
        RBuzzAroundShip(w.other, w.a, w.point, w.heading),
        RBuzzAroundPoint(w.way, w.a, w.point, w.heading),
        LoiterAroundCurrentLocation(w.a, w.point, w.heading),
        RPrepareFlybyApproachC(w.other, w.way, w.point, w.heading, w.result),
        RPrepareFlybyApproach(w.other, w.way, {}, w.point, w.heading),
        RFlyByRelativePosition(w.other, w.way, w.a, w.b, w.point, w.heading),
        RSlowToStop(w.a, w.point, w.heading),
        SafeSlowToStopProcess(w.point, w.up, w.heading),
        RStopX(w.point, w.heading),
        RFollowPattern(w.other, w.way, w.point, w.heading),
        FollowAsWingman(w.point, w.heading, {}),
        RCameraFollow(w.other, w.a, w.b, w.point, w.heading),
        RCameraFollow2(w.other, w.a, w.b, w.a, w.point, w.heading),
        RCameraFlyBy(w.other, w.way, w.way, w.point, w.heading),
        RCameraPan(w.way, w.way, w.way, w.a, w.point, w.heading),
        RHideFromShipBehindPlanet(w.other, w.planet, w.point, w.heading),
        RSpinAt(w.other, w.a),
        SpinInPlace(w.a),
        RTractorFight1(w.other, w.point, w.up, w.heading),
    };
    return {std::move_iterator(std::begin(all)), std::move_iterator(std::end(all))};
}

class Solvers : public Airfield {
protected:
    double between(double a, double b) { return a + (b - a) * (double(dice()) / 0x1p32); }
    bool oneIn(unsigned n) { return dice() % n == 0; }
    DVector anyWithin(double size) {
        return {between(-size, size), between(-size, size), between(-size, size)};
    }
    DVector anyAt(double distance) { return vec3Normalized(anyWithin(1)) * distance; }
    DMatrix anyAttitude() { return mat3dFromRotationVector(anyAt(between(0, pi))); }

    // Often on an axis or zero, so that things coincide and line up.
    DVector awkward(double size) {
        if (oneIn(4)) return {};
        return oneIn(3) ? DVector(0, 0, std::round(between(-2, 2)) * size) : anyWithin(size);
    }

    void scatter(Ship* ship) {
        shipPlaceWithOrientation(ship, awkward(5000), oneIn(2) ? DMatrix() : anyAttitude());
        ship->object->localVelocity = vec3dToFloats(awkward(500));
        for (DVector& place : ship->positionHistory) place = shipPosition(ship) + awkward(10);
        ship->lastFrameMs = oneIn(3) ? 0 : 17;
        ship->radius = oneIn(8) ? 0 : 100;
        ship->MaxAngularVelocity = ship->MaxAngularAcceleration =
            oneIn(6) ? Vector() : Vector{0.5, 0.5, 0.5};
        ship->MaxAcceleration.z = oneIn(6) ? 0 : 200;
    }

    // Sets the ship onto each point that the solver wishes for, until it is done.
    void follow(Ship* ship, const std::function<Course(const Pilot&)>& solve,
                const std::function<bool()>& done) {
        constexpr double frame = 0.25;
        for (int frames = 0; frames < 1500; ++frames) {
            const Course course = solve(Pilot(ship, frame));
            ASSERT_LE(distanceTo(ship, course.point), topSpeed * frame * 1.0001) << frames;
            ASSERT_NEAR(vec3dLength(course.heading), 1, 1e-5);
            DMatrix attitude = shipOrientation(ship);
            mat3dTurnAxis2Toward(attitude, course.heading);
            mat3dOrthonormalize(attitude);
            shipPlaceWithOrientation(ship, course.point, attitude);
            if (done()) return;
        }
        const DVector end = shipPosition(ship);
        FAIL() << "it is stuck at " << end.x << " " << end.y << " " << end.z;
    }

    // From near and far, and from the z axis, on which the other ship and its goal lie.
    void fromEverywhere(Ship* ship, double size, const std::function<void()>& trial) {
        for (int round = 0; round < 24 && !HasFailure(); ++round) {
            SCOPED_TRACE(round);
            const double distance = size * (round % 2 ? between(0.1, 1) : between(1, 4));
            const DVector onAxis(0, 0, round < 2 ? distance : -distance);
            shipPlaceWithOrientation(ship, round < 4 ? onAxis : anyAt(distance), anyAttitude());
            trial();
        }
    }

    std::mt19937 dice{7};
};

bool isFinite(const DVector& v) { return std::isfinite(v.x + v.y + v.z); }

TEST_F(Solvers, NoStateGivesANumberThatIsNotFinite) {
    Ship *ship = launch(), *other = launch(), *planet = addPlanet({}, 2000);
    Ship *const gone = launch(), *const hulk = addShip("Without a drive");
    const ShipCell goneCell(gone);
    shipDelete(gone);
    for (int round = 0; round < 250; ++round) {
        Ship* const own = oneIn(8) ? hulk : ship;
        for (Ship* each : {own, other, planet}) scatter(each);
        const auto number = [&] { return NumberCell(oneIn(4) ? 0 : between(0, 5000)); };
        const Wires wires{oneIn(8) ? goneCell : ShipCell(other),
                          oneIn(8) ? goneCell : ShipCell(planet), number(), number(),
                          VectorCell(awkward(5000))};
        for (const ProcessPtr& process : allManoeuvres(wires)) {
            for (int frame = 0; frame < 4; ++frame) step(own, *process);
            ASSERT_TRUE(isFinite(wires.point.get()) && isFinite(wires.heading.get()) &&
                        isFinite(wires.up.get()) && std::isfinite(wires.result.get()) &&
                        isFinite(DVector(own->angularVelocity)))
                << process->name() << " in round " << round;
        }
        ASSERT_TRUE(isFinite(shipPassingPoint(own, other))) << round;
        if (const auto dodge = shipPointAlongDirection(own, other, shipVectorTo(own, other))) {
            ASSERT_TRUE(isFinite(dodge->point)) << round;
            ASSERT_NEAR(vec3dLength(dodge->heading), 1, 1e-5) << round;
        }
    }
}

TEST_F(Solvers, StraightWaysEndAtTheirGoals) {
    Ship* ship = launch();
    const Sighting resting{{}, {}, {}, 100}, moving{{}, {0, 0, 300}, {}, 100};
    fromEverywhere(ship, 5000, [&] {
        const DVector goal = anyWithin(3000), arrival = anyAt(1);
        follow(
            ship, [&](const Pilot& pilot) { return flyToPointSolution(pilot, goal, arrival); },
            [&] {
                return distanceTo(ship, goal) == 0 && vec3Dot(shipAxisZ(ship), arrival) > 0.999;
            });
        follow(
            ship,
            [&](const Pilot& pilot) {
                return shipBehindPointSolution(pilot, moving, topSpeed, 0, 4000).course;
            },
            [&] {
                return distanceTo(ship, {0, 0, -4000}) <= 400;
            });
        follow(
            ship, [&](const Pilot& pilot) { return fleeSolution(pilot, resting, 8000); },
            [&] { return distanceTo(ship, {}) >= 8200; });
    });
}

TEST_F(Solvers, TheFarWayLeadsAroundAPlanet) {
    Ship *ship = launch(), *planet = addPlanet({0, 0, 20000}, 8000);
    const DVector goal(0, 0, 60000);
    follow(
        ship, [&](const Pilot& pilot) { return *FlyToPointSolver(pilot, goal, 10000, topSpeed); },
        [&] {
            EXPECT_GT(shipGapDistance(ship, planet), 500);
            return distanceTo(ship, goal) <= 10000;
        });
}

TEST_F(Solvers, AnOrbitIsJoinedFromBothSidesAndKeptAtItsSpeed) {
    Ship* ship = launch();
    fromEverywhere(ship, 3000, [&] {
        const DVector axis = vec3dAnyPerpendicular(vec3Normalized(shipPosition(ship)));
        DVector last;
        int framesOnIt = 0;
        const auto solve = [&](const Pilot& pilot) {
            last = pilot.position;
            return shipOrbitSolution(pilot, topSpeed, {{}, 3000, 400, vec3Cross(axis, last)});
        };
        follow(ship, solve, [&] {
            framesOnIt = std::abs(distanceTo(ship, {}) - 3000) < 1e-3 ? framesOnIt + 1 : 0;
            return framesOnIt == 20;
        });
        EXPECT_NEAR(distanceTo(ship, last), 400 * 0.25, 0.1);
        EXPECT_GT(vec3Dot(vec3Normalized(vec3Cross(last, shipPosition(ship))), axis), 0.9999);
    });
}

TEST_F(Solvers, AWingmanAndTheCameraGoAroundTheirShip) {
    Ship* ship = launch();
    fromEverywhere(ship, 2000, [&] {
        const DVector start = shipPosition(ship), offset(0, 0, -2000);
        const double nearest = std::min(vec3dLength(start), 2000.0) - 1e-3;
        const auto keepsAway = [&] { EXPECT_GE(distanceTo(ship, {}), nearest); };
        follow(
            ship, [&](const Pilot& pilot) { return formationSolution(pilot, {}, offset); },
            [&] {
                keepsAway();
                return distanceTo(ship, offset) < 1e-6 && shipAxisZ(ship).z > 0.9999;
            });

        shipStorePosition(ship, start);
        const double angle = oneIn(3) ? 0 : pi / 4;
        follow(
            ship, [&](const Pilot& pilot) { return cameraFollowSolution(pilot, {}, 2000, angle); },
            [&] {
                EXPECT_LT(angleBetween(shipAxisZ(ship), -shipPosition(ship)), 1e-4);
                EXPECT_GE(distanceTo(ship, {}), nearest * std::cos(angle));
                return std::abs(distanceTo(ship, {}) - 2000) < 1e-3 &&
                       std::abs(angleBetween(shipPosition(ship), offset) - angle) < 1e-6;
            });
    });
}

TEST_F(Solvers, AFlybyLinesUpWithItsAxisAndReachesItsPassPoint) {
    Ship* ship = launch();
    fromEverywhere(ship, 5000, [&] {
        const DVector start = shipPosition(ship);
        FlybyApproach approach{{}, 1e30};
        const auto lineUp = [&](const Pilot& pilot) {
            const double before = approach.remaining;
            approach = flybyApproachSolution(pilot, {}, {0, 0, 2});
            EXPECT_LT(approach.remaining, before);
            return approach.course;
        };
        follow(ship, lineUp, [&] { return approach.linedUp; });
        EXPECT_LT(angleBetween(shipPosition(ship), {0, 0, 1}), 1e-6);
        EXPECT_LT(shipAxisZ(ship).z, -0.9999);

        shipStorePosition(ship, start);
        const Sighting target{{}, {}, anyAttitude()};
        FlybyPass pass;
        const auto flyBy = [&](const Pilot& pilot) {
            return (pass = shipFlybySolution(pilot, target, {{1, 0, 0}, 3000, 400})).course;
        };
        follow(ship, flyBy, [&] { return !pass.approaching; });
        EXPECT_LT(distanceTo(ship, target.orientation.column(0) * 3000), 250);
    });
}

TEST_F(Solvers, AHiderKeepsClearOfEnemyAndPlanet) {
    Ship* ship = launch();
    const Sighting enemy{};
    const DVector planet(0, 0, 14000), hidingPoint(0, 0, 14000 + 2 * 3100);
    fromEverywhere(ship, 4700, [&] {
        const double nearEnemy = distanceTo(ship, {}) < 4700 ? 0 : 4699;
        const double nearPlanet = std::min(distanceTo(ship, planet), 6200.0) - 1;
        follow(
            ship, [&](const Pilot& pilot) { return hideSolution(pilot, enemy, planet, 3000); },
            [&] {
                EXPECT_GE(distanceTo(ship, {}), nearEnemy);
                EXPECT_GE(distanceTo(ship, planet), nearPlanet);
                return HasFailure() || distanceTo(ship, hidingPoint) < 1e-3;
            });
    });
    // The same from near the planet, and from its lee.
    const Sighting afar{{0, 0, -50000}, {}, {}};
    fromEverywhere(ship, 6200, [&] {
        follow(
            ship, [&](const Pilot& pilot) { return hideSolution(pilot, afar, {}, 3000); },
            [&] {
                return distanceTo(ship, {0, 0, 6200}) < 1e-3;
            });
    });
}

}  // namespace
