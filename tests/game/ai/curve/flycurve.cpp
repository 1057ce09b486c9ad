#include "game/ai/curve/pathsegment.h"

#include <gtest/gtest.h>
#include <numbers>

namespace {

#define EXPECT_AT(actual, ...) EXPECT_LT(vec3dLength((actual)-DVector(__VA_ARGS__)), 1e-4)

void addSquare(RFlyCurve& curve) {
    for (const DVector& corner : {DVector(0, 0, 0), {10, 0, 0}, {10, 10, 0}, {0, 10, 0}})
        curve.AddPoint(corner);
}

TEST(FlyCurve, PassesItsPointsAndGoesOnStraightOrAround) {
    RFlyCurve curve("Square");
    addSquare(curve);
    EXPECT_EQ(FindFlyCurve("SQUARE"), &curve);
    EXPECT_AT(curve.PositionAt(2), 10, 10, 0);
    EXPECT_AT(curve.PositionAt(1.5), 11.25, 5, 0);
    EXPECT_AT(curve.PositionAt(7.5), -45, 10, 0);
    EXPECT_NEAR(curve.ClosestPoint({20, 5, 0}).distance, 8.75, 1e-6);
    curve.closed = true;
    curve.Build();
    EXPECT_AT(curve.PositionAt(7.5), -1.25, 5, 0);
    const double side = curve.firstPoint()->length;
    EXPECT_AT(curve.Advance(curve.firstPoint(), 0.5, 5 * side).position, 11.25, 5, 0);
}

TEST(FlyCurve, AClosedOneOfNoLengthStays) {
    RFlyCurve curve("Dot");
    curve.closed = true;
    curve.AddPoint({1, 2, 3});
    EXPECT_AT(curve.Advance(curve.AddPoint({1, 2, 3}), 0, 5).position, 1, 2, 3);
}

TEST(FlyCurve, TurningCirclesJoinALine) {
    RFlyCurve curve("Line");
    RCurvePoint* line = curve.AddPoint({});
    curve.AddPoint({0, 0, 10});
    curve.Build();
    EXPECT_NEAR(line->ClosestPoint({1, 0, 0.1}).t, 0.01, 1e-6);
    EXPECT_AT(RFlyCurve::FindSphereTangentToCurveAndThroughPoint(line, 0, {2, 0, 0}, 5)->centre, 5,
              0, 4);
    EXPECT_FALSE(RFlyCurve::FindSphereTangentToCurveAndThroughPoint(line, 0, {20, 0, 0}, 5));
    EXPECT_AT(RFlyCurve::FindSphereTangentToRayAndCurve(line, 0, {3, 0, 0}, 4.5)->onRay, 4.5, 0, 0);
    EXPECT_AT(RCurvePathSegment(&curve, line, 0.5, 20).Evaluate(12)->position, 0, 0, 17);
}

TEST(PathSegment, IsSampledWithinItsLength) {
    const RLinePathSegment line({}, {3, 4, 0});
    EXPECT_AT(line.Evaluate(5)->position, 3, 4, 0);
    EXPECT_FALSE(line.Evaluate(5.0001) || line.Evaluate(-0.1));
    const RCirclePathSegment arc({2, 0, 0}, {0, -2, 0}, {}, {0, 0, 1});
    EXPECT_NEAR(arc.length, 3 * std::numbers::pi, 1e-9);
    EXPECT_AT(arc.Evaluate(std::numbers::pi)->position, 0, 2, 0);
    EXPECT_AT(arc.Evaluate(std::numbers::pi)->direction, -1, 0, 0);
}

}  // namespace
