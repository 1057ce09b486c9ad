#include "math/vector.h"

#include "math/fastmath.h"
#include "tests/support/near.h"

#include <gtest/gtest.h>
#include <numbers>
#include <utility>

namespace {

constexpr float quarter = float(std::numbers::pi / 2);

void expectNear(const Matrix& a, const Matrix& b, float tolerance = 1e-5f) {
    for (int i = 0; i < 3; ++i) expectNear(a.row(i), b.row(i), tolerance);
}

Matrix turned(float ax, float ay, float az) {
    Matrix x, y, z;
    matrixRotationX(x, ax);
    matrixRotationY(y, ay);
    matrixRotationZ(z, az);
    matrixMultiply(x, y, x);
    matrixMultiply(x, z, x);
    return x;
}

}  // namespace

TEST(Vector, RotationsFollowTheRightHandAndVectorRotateTurnsBack) {
    const struct {
        void (*matrix)(Matrix&, float);
        void (*vector)(Vector&, float);
        Vector axis, from, to;
    } cases[] = {
        {matrixRotationX, vectorRotateX, {1, 0, 0}, {0, 1, 0}, {0, 0, 1}},
        {matrixRotationY, vectorRotateY, {0, 1, 0}, {0, 0, 1}, {1, 0, 0}},
        {matrixRotationZ, vectorRotateZ, {0, 0, 1}, {1, 0, 0}, {0, 1, 0}},
    };
    for (const auto& c : cases) {
        Matrix m, aboutAxis;
        c.matrix(m, quarter);
        matrixFromAxisAngle(aboutAxis, c.axis, quarter);
        EXPECT_EQ(m, aboutAxis);
        Vector v;
        expectNear(matrixTransformVector(c.from, m, v), c.to);
        v = c.from;
        c.vector(v, quarter);
        expectNear(v, -c.to);
        v = c.from;
        vectorRotateAxis(v, c.axis, quarter);
        expectNear(v, c.to);
    }
}

TEST(Vector, ProductsPutTheSecondMatrixOnTheLeftAndMayOverwriteTheirInputs) {
    const Matrix a = turned(0.3f, 0, 0), b = turned(0, 0.7f, 0.2f);
    const Vector v{1, 2, 3};
    Matrix product;
    matrixMultiply(a, b, product);
    expectNear(product * v, b * (a * v));

    Matrix overwritten = a;
    matrixMultiplyInPlace(overwritten, b, overwritten);
    EXPECT_EQ(overwritten, product);
    overwritten = b;
    matrixMultiplyInPlace(a, overwritten, overwritten);
    EXPECT_EQ(overwritten, product);

    Matrix transposed;
    matrixTranspose(b, transposed);
    matrixMultiply(a, transposed, product);
    matrixMultiplyTransposed(a, b, overwritten);
    EXPECT_EQ(overwritten, product);
    Vector back;
    matrixTransposeTransformVector(b * v, b, back);
    expectNear(back, v);
}

TEST(Vector, CrossProductAndLengths) {
    Vector a{1, 0, 0};
    EXPECT_EQ(vectorCross(a, {0, 1, 0}, a), (Vector{0, 0, 1}));
    Vector v{3, 4, 0};
    EXPECT_EQ(vectorDistance(v, v), 0);
    EXPECT_EQ(vectorNormalize(v), 5);
    expectNear(v, {0.6f, 0.8f, 0});
    Vector zero;
    EXPECT_EQ(vectorNormalize(zero), 0);
    EXPECT_EQ(zero, Vector());
    Vector tiny{1e-30f, 0, 0};
    EXPECT_EQ(vectorNormalize(tiny), 1e-30f);
    EXPECT_EQ(tiny, (Vector{1, 0, 0}));
}

TEST(Vector, PointMatrixTurnsAnAxisTowardTheTarget) {
    const Matrix m = turned(0.4f, -0.9f, 2);
    const Vector position{10, -5, 3}, target{-20, 30, 70};
    for (const auto& [rotAxis, pointAxis] : {std::pair{0, 2}, {1, 2}, {2, 1}}) {
        Matrix out = m;
        pointMatrix(out, position, target, rotAxis, pointAxis, out);
        // What is left between the axis and the target lies along the axis of rotation.
        Vector local;
        matrixTransposeTransformVector(target - position, out, local);
        EXPECT_NEAR(local[3 - rotAxis - pointAxis], 0, 1e-4) << rotAxis << pointAxis;
        EXPECT_GT(local[pointAxis], 0);
        expectNear(out.column(rotAxis), m.column(rotAxis));
        EXPECT_NE(matrixAxisAngleTo(m, position, target, rotAxis, pointAxis), 0);
    }

    const Matrix before = turned(1, 1, 1);
    Matrix out = before;
    pointMatrix(m, position, target, 1, 1, out);
    EXPECT_EQ(out, before);
    EXPECT_EQ(matrixAxisAngleTo(m, position, target, 1, 1), 0);
    pointMatrix({}, {}, {5, 0, 0}, 0, 2, out);  // the target lies along the axis of rotation
    EXPECT_EQ(out, Matrix());
}

TEST(Vector, SolvesForTwoDirections) {
    const struct {
        Vector a, b;
    } cases[] = {
        {{1, 0, 0}, {0, 1, 0}},
        {{1, 0, 0}, {1, 1, 0}},  // seen along x they are parallel
        {{1, 2, 3}, {-2, 5, 1}},
    };
    for (const auto& [a, b] : cases) {
        double s = 0, t = 0;
        matrixSolve2x2(a * 3 + b * -2, a, b, &s, &t);
        EXPECT_NEAR(s, 3, 1e-5);
        EXPECT_NEAR(t, -2, 1e-5);
    }
    double s = 7;
    matrixSolve2x2({1, 1, 1}, {1, 0, 0}, {0, 1, 0}, &s, nullptr);
    EXPECT_EQ(s, 7);
}

TEST(FastMath, AnglesOfAnySize) {
    for (int angle = -fastTurn; angle <= 2 * fastTurn; angle += 997) {
        const double exact = angle * 2 * std::numbers::pi / fastTurn;
        EXPECT_NEAR(fastCos(angle), std::cos(exact), 1e-4);
        EXPECT_NEAR(fastSin(angle), std::sin(exact), 1e-4);
    }
    EXPECT_EQ(fastCos(0), 1);
    EXPECT_EQ(fastCos(-0x10000), fastCos(0x30000));
    EXPECT_NEAR(fastAcos(0.5f), fastTurn / 6, 40);
    EXPECT_NEAR(fastAcosQuarter(0.5f), fastTurn / 6 + fastTurn / 4, 40);
    EXPECT_EQ(fastAtan2(1, 0), fastTurn / 4);
}

TEST(FastMath, NumbersWithinTheirPrecision) {
    for (float x : {1e-20f, 0.01f, 2.0f, 4.0f, 1e10f})
        EXPECT_NEAR(fastSqrt(x) / std::sqrt(x), 1, 2e-4) << x;
    EXPECT_EQ(fastSqrt(0), 0);
    EXPECT_EQ(fastFloatToInt(2.5), 2);
    EXPECT_EQ(fastFloatToInt(3.5), 4);
    EXPECT_EQ(fastFloatToInt(-7.2), -7);
    EXPECT_DOUBLE_EQ(mathRepeatProbability(0.5, 2), 0.75);

    const Vector axis = vectorNormalized({1, 2, -1});
    Matrix fast, exact;
    matrixFromFastAxisAngle(fast, fastTurn / 6, axis);
    matrixFromAxisAngle(exact, axis, float(std::numbers::pi / 3));
    expectNear(fast, exact, 1e-4f);
    Vector across;
    vectorAnyPerpendicular({3, -20, 7}, across);
    EXPECT_NEAR(vectorDot(across, {3, -20, 7}), 0, 1e-5);
    EXPECT_NEAR(vectorLength(across), 1, 1e-6);

    Matrix x, y, out;
    matrixRotationX(x, quarter / 2);
    matrixRotationY(y, quarter);
    matrixFromFastAngles(exact, fastTurn / 8, fastTurn / 4, out);
    matrixMultiply(exact, y, y);
    matrixMultiply(y, x, x);
    expectNear(out, x, 1e-4f);
}
