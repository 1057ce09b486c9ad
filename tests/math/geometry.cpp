#include "math/geometry.h"

#include "math/interpolate.h"
#include "math/orbits.h"
#include "math/rotation.h"
#include "math/turns.h"

#include <gtest/gtest.h>
#include <numbers>
#include <random>
#include <tuple>

namespace {

using std::numbers::pi;

#define EXPECT_AT(actual, ...) EXPECT_LT(vec3dLength((actual)-DVector(__VA_ARGS__)), 1e-6)

struct Dice {
    std::mt19937 engine{7};
    double number() { return std::uniform_real_distribution(-10.0, 10.0)(engine); }
    DVector point() { return {number(), number(), number()}; }
};

TEST(Geometry, NoPairOfPointsIsCloserThanTheOneFound) {
    Dice dice;
    for (int round = 0; round < 300; ++round) {
        const DVector a = dice.point(), b = dice.point(), c = dice.point(), d = dice.point();
        const DVector ray = vec3Normalized(b), axis = vec3Normalized(d);
        double segments = never, ring = never;
        for (int i = 0; i <= 2000; ++i) {
            segments =
                std::min(segments, DistanceFromPointToSegment(c, d, a + (b - a) * (i / 2e3)));
            const DVector on =
                vec3dRotateAboutAxis(vec3dAnyPerpendicular(axis), axis, i * pi / 1e3);
            ring = std::min(ring, DistanceFromPointToSegment(a, a + ray * 1e3, c + on * 6));
        }
        EXPECT_NEAR(DistanceBetweenSegments(a, b, c, d).distance, segments, 0.02);
        const ClosestPoints found = FindSphereTangentToRay(a, ray, c, axis, 6);
        EXPECT_NEAR(found.distance, ring, 0.02);
        EXPECT_NEAR(RingDistance(found.onSecond, c, axis, 6), 0, 1e-6);
    }
}

TEST(Geometry, RingsSeenEdgeOnAndFaceOnGivePointsOfTheRing) {
    for (const DVector& axis : {DVector(0, 1, 0), DVector(0, 0, 1)})
        for (const DVector& from : {DVector(0, 0, -9), DVector(1, 2, -9), DVector(7, 0, -9)}) {
            const DVector point = FindSphereTangentToRay(from, {0, 0, 1}, {}, axis, 3).onSecond;
            EXPECT_NEAR(RingDistance(point, {}, axis, 3), 0, 1e-4);
        }
}

TEST(Geometry, SpheresMeetOrMiss) {
    const auto contact = [](const DVector& motion) {
        const SphereContact found = RaySphereContact({}, motion, 1, {0, 0, 10}, {}, 1);
        return std::tuple(found.touches, float(found.miss), float(found.time));
    };
    EXPECT_EQ(contact({0, 0, 4}), std::tuple(true, 0.f, 2.f));
    EXPECT_EQ(contact({3, 0, 4}), std::tuple(false, 4.f, 1.6f));
    EXPECT_EQ(contact({}), std::tuple(false, 8.f, 0.f));
    EXPECT_NEAR(MovingSphereContact({}, {0, 0, 2}, 2, 1, {0, 0, 10}, {}, 1, 0.05, 9, 9).time, 2,
                0.1);
    EXPECT_AT(SphereTangentPoint({}, vec3Normalized({0.1, 0, 1}), {0, 0, 5}, 3), 0.6, 0, 0.8);
    EXPECT_AT(SphereTangentFromPoint({0, 0, 5}, {1, 0, 0}, {}, 3), 2.4, 0, 1.8);
}

TEST(Geometry, SolvesAndClips) {
    const DMatrix m{{{2, 1, 0}, {0, 3, 1}, {5, 0, 4}}};
    EXPECT_AT(*mat3dSolve(m, m * DVector(1, 2, 3)), 1, 2, 3);
    EXPECT_FALSE(mat3dSolve({{{1, 2, 3}, {2, 4, 6}, {0, 0, 1}}}, {}));
    EXPECT_AT(ClipSegmentToSlab({}, {4, -8, 0}, -2, 2), 1, -2, 0);
}

TEST(Orbits, PassTheEndsOfTheirAxesOnTime) {
    const auto at = [](double a, double b, double start, double period, double time) {
        return EllipticalOrbitPosition({}, {1, 0, 0}, {0, 1, 0}, a, b, start, period, time);
    };
    EXPECT_AT(at(5, 4, 0, 100, 0), 8, 0, 0);
    EXPECT_AT(at(4, 5, 0, 100, 150), -2, 0, 0);
    EXPECT_AT(at(5, 4, 0, 100, 25 + 30 / pi), 3, 4, 0);
    EXPECT_AT(at(5, 4, 0, 100, -25 - 30 / pi), 3, -4, 0);
    EXPECT_AT(at(5, 4, -std::atan2(4, 3), 100, 0), 3, -4, 0);
    EXPECT_AT(at(5, 5, 0, 100, 25), 0, 5, 0);
    EXPECT_AT(at(5, 4, pi, 0, 33), -2, 0, 0);
    EXPECT_AT(at(5, 0, 0, 100, 33), 5, 0, 0);
    EXPECT_AT(at(0, 0, 0, 100, 33), 0, 0, 0);
    EXPECT_AT(InclinedCircularOrbitPosition(0.3, 8, 3).column(1), 0, std::cos(0.3), std::sin(0.3));
}

TEST(Orbits, ApproachPointsLieOnTheNearestSide) {
    const auto approach = [](const DVector& p, double margin) {
        return PlanetApproachPoint(p, {}, {0, 1, 0}, 10, 20, 10, margin);
    };
    EXPECT_AT(approach({15, 0, 0}, 0), 10, 0, 0);
    EXPECT_AT(approach({15, -1, 0}, 0), 15, -5, 0);
    EXPECT_AT(approach({0, 9, 50}, 1), 0, 6, 21);
    EXPECT_AT(approach({1, 2, 0}, 10), 1, 15, 0);
}

TEST(Turns, AClothoidEndsWhereFlyingItDoes) {
    for (const double maxRate : {0.3, 5.0}) {
        double time = 0, angle = 0, forward = 0, sideways = 0;
        for (const double dt = 1e-4; angle < 1.2; time += dt) {
            angle += std::min(0.5 * time, maxRate) * dt;
            forward += 100 * std::cos(angle) * dt;
            sideways += 100 * std::sin(angle) * dt;
        }
        const TurnOffset offset = ClothoidTurnOffset(100, maxRate, 0.5, 1.2);
        EXPECT_NEAR(offset.forward, forward, 0.05);
        EXPECT_NEAR(offset.sideways, sideways, 0.05);
        EXPECT_NEAR(offset.time, time, 0.001);
    }
    EXPECT_EQ(ClothoidTurnOffset(100, 0, 0.5, 1.2).sideways, never);
    EXPECT_NEAR(SubmunitionTrajectory(500, 2000, 1, 1000).range, 4000, 100);
    EXPECT_AT(TurnCircleThroughPoint({}, {2, 0, 0}, {0, 0, 1})->centre, 1, 0, 0);
    EXPECT_FALSE(TurnCircleThroughPoint({}, {0, 0, -2}, {0, 0, 1}));
}

TEST(Turns, OrbitAttackPathsMeetTheirConditions) {
    Dice dice;
    int solved = 0;
    for (int round = 0; round < 500; ++round) {
        const DVector axis = vec3Normalized(dice.point()), target = dice.point();
        auto found = OrbitAttackPathSolver({}, axis, 4, target);
        if (!found) continue;
        ++solved;
        EXPECT_EQ(ArcSolutionCheck({}, axis, 4, target, *found), 0);
        found->paths[1].centre.x += 0.1;
        EXPECT_GT(ArcSolutionCheck({}, axis, 4, target, *found), 7);
    }
    EXPECT_GT(solved, 20);
    EXPECT_FALSE(OrbitAttackPathSolver({}, {0, 0, 1}, 4, {0, 0, 9}));
    const auto far = OrbitAttackPathSolver2({}, {0, 0, 1}, 3, {5, 0, 30});
    EXPECT_NEAR(vec3dLength((*far)[0].pointA - DVector(5, 0, 0)), 1, 1e-9);
    const auto near = OrbitAttackPathSolver3({}, {0, 0, 1}, 4, {2, 0, 9}, {0, 1, 0});
    for (const DVector& centre : near->centres)
        EXPECT_NEAR(vec3dLength(centre - DVector(2, 0, 9)), 2, 1e-9);
}

}  // namespace
