#include "math/rotation.h"

#include "math/quaternion.h"
#include "tests/support/near.h"

#include <gtest/gtest.h>
#include <numbers>

namespace {

using std::numbers::pi;

void expectNear(const DMatrix& a, const DMatrix& b, double tolerance = 1e-12) {
    for (int i = 0; i < 3; ++i) expectNear(a[i], b[i], tolerance);
}
void expectNear(const Quaternion& a, const Quaternion& b, double tolerance = 1e-12) {
    EXPECT_NEAR(a.w, b.w, tolerance);
    expectNear(DVector(a.x, a.y, a.z), DVector(b.x, b.y, b.z), tolerance);
}

Quaternion aboutAxis(const DVector& axis, double angle) {
    Quaternion q;
    q.FromAxisAngle(axis, angle);
    return q;
}

}  // namespace

TEST(Quaternion, AgreesWithItsMatrix) {
    const DVector v{1, -2, 3};
    for (double angle : {0.0, 0.4, 2.0, 3.1, -1.5}) {
        for (const DVector& axis : {DVector(1, 0, 0), DVector(0, 2, 0), DVector(1, -1, 3)}) {
            const Quaternion q = aboutAxis(axis, angle);
            DMatrix m;
            q.ToMatrix(m);
            expectNear(m, mat3dFromAxisAngle(vec3Normalized(axis), angle));
            DVector turned;
            expectNear(q.RotateVector(turned, v), m * v);

            Quaternion back;
            back.FromMatrix(m);
            if (back.Dot(q) < 0) back = {-back.w, -back.x, -back.y, -back.z};
            expectNear(back, q, 1e-7);

            double m4[16];
            q.ToMatrix4(m4);
            back.FromMatrix4(m4);  // reads it transposed
            if (back.Dot(q) < 0 && std::abs(q.w) > 0.01)
                back = {-back.w, -back.x, -back.y, -back.z};
            EXPECT_NEAR(std::abs(back.w), std::abs(q.w), 1e-7);
            DVector unturned;
            expectNear(back.RotateVector(unturned, m * v), v, 1e-6);
        }
    }
}

TEST(Quaternion, ThingsAtRestStayFinite) {
    expectNear(aboutAxis({}, 0.0), {1, 0, 0, 0});
    Quaternion zero{0, 0, 0, 0};
    zero.Normalize();
    zero.Invert();
    zero.Multiply(zero, {1, 0, 0, 0});
    EXPECT_EQ(zero, (Quaternion{0, 0, 0, 0}));
    DVector axis;
    EXPECT_EQ(Quaternion().ToAxisAngle(axis), 0);
    expectNear(axis, {0, 0, 1});
    Quaternion rounded{1.0000001, 0.002, 0, 0};  // a little longer than a unit
    EXPECT_EQ(rounded.ToAxisAngle(axis), 0);
    EXPECT_EQ(rounded.ScaleAngle(2), 0);
}

TEST(Quaternion, ScalesAndFindsTurns) {
    Quaternion q = aboutAxis({0, 0, 1}, pi / 2);
    EXPECT_NEAR(q.ScaleAngle(0.5), pi / 4, 1e-12);
    expectNear(q, aboutAxis({0, 0, 1}, pi / 4));

    const DVector a = vec3Normalized({1, 2, 3});
    for (const DVector& b : {a, -a, vec3Normalized({-3, 1, 0})}) {
        DVector turned;
        q.FromVectors(a, b);
        expectNear(q.RotateVector(turned, a), b, 1e-6);
    }
    q.FromVectors({0, 0, 1}, {0, 0, -1});
    EXPECT_EQ(q.w, 0);
    EXPECT_EQ(q.z, 0);

    DMatrix m;
    q.FromEuler(0.1, 0.2, 0.3);
    expectNear(q.ToMatrix(m), mat3dFromRollPitchYaw(0.1, 0.2, 0.3));
}

TEST(Quaternion, InterpolatesTheShortWay) {
    const DVector axis{0, 1, 0};
    Quaternion a = aboutAxis(axis, 0.2), b = aboutAxis(axis, 1.2), q;
    q.Slerp(a, b, 0.25);
    expectNear(q, aboutAxis(axis, 0.45));
    b = {-b.w, -b.x, -b.y, -b.z};
    q.Slerp(a, b, 0.25);
    expectNear(q, aboutAxis(axis, 0.45));
    q.Lerp(a, b, 1);
    expectNear(q, aboutAxis(axis, 1.2));
    q.Slerp(a, a, 0.5);
    expectNear(q, a);

    Quaternion log, exp;
    log.Log(a);
    EXPECT_NEAR(log.y, 0.1, 1e-12);
    exp.Exp(log);
    expectNear(exp, a);
    log.LogRelative(a, aboutAxis(axis, 1.2));
    EXPECT_NEAR(log.y, 0.5, 1e-12);
}

TEST(Rotation, VectorsStandForMatrices) {
    EXPECT_EQ(mat3dFromRotationVector({}), DMatrix());
    expectNear(mat3dFromRotationVector({0, 0, pi / 2}) * DVector(1, 0, 0), {0, 1, 0});
    EXPECT_EQ(mat3dToRotationVector({}), DVector());
    const DVector r{0.3, -1, 0.8};
    for (const DVector& turn :
         {r, vec3Normalized(r) * 3.13, DVector(0, pi, 0), vec3Normalized({1, 1, 0}) * pi})
        expectNear(mat3dToRotationVector(mat3dFromRotationVector(turn)), turn);
    const DMatrix a = mat3dFromRotationVector({1, 2, 0.5});
    const DMatrix b = mat3dMul(a, mat3dFromRotationVector(r));
    expectNear(mat3dRotationVectorBetween(a, b), r);

    DVector axis;
    double angle = 0;
    SplitRotationVector({0, 4, 0}, axis, angle);
    EXPECT_NEAR(angle, 4 - 2 * pi, 1e-12);
    DVector scaled;
    ScaleRotationVector({0, 2, 0}, scaled, 2);
    expectNear(scaled, {0, 4 - 2 * pi, 0});
    expectNear(BlendRotationVectors({0, 0, 1}, {0, 0, -0.5}, 0.25), {0, 0, -0.125});
    // Halfway between 3 and -3 lies the half turn, not rest.
    EXPECT_NEAR(vec3dLength(BlendRotationVectors({0, 0, 3}, {0, 0, -3}, 0.5)), pi, 1e-9);
}

TEST(Rotation, DirectionsTurnTowardOthers) {
    const DVector x{1, 0, 0}, y{0, 1, 0}, z{0, 0, 1};
    expectNear(vec3dPerpendicularToward(z, z), x);
    expectNear(vec3dRotateToward(x, vec3Normalized({1, 1, 0}), pi / 2), y);
    EXPECT_EQ(vec3dTurnTowardLimited(x, y, 1), y);
    EXPECT_EQ(vec3dTurnTowardLimited(x, y, -1), x);
    expectNear(vec3dTurnTowardLimited(x, y, 0.5), vec3Normalized({1, 1, 0}));
    expectNear(vec3dRotateAboutAxis(x * 7, z * 5, pi / 2), y);
    EXPECT_NEAR(vec3dAngleAround(x, y, z) + vec3dAngleAround(y, x, z), 2 * pi, 1e-12);
    EXPECT_LT(vec3dAngleAround(x, {1, 1e-17, 0}, z), 2 * pi);
    EXPECT_LT(vec3dAngleAround(x, {1, -1e-17, 0}, z), 2 * pi);
    EXPECT_EQ(SafeAcos(1.0000001), 0);
    EXPECT_EQ(SafeAsin(-2), -pi / 2);
}

TEST(Rotation, OrientationsTurnAnAxisByTheSmallestTurn) {
    const DMatrix m = mat3dFromRotationVector({0.5, 1, -2});
    void (*const toward[])(DMatrix&, const DVector&) = {mat3dTurnAxis0Toward, mat3dTurnAxis1Toward,
                                                        mat3dTurnAxis2Toward};
    for (int axis = 0; axis < 3; ++axis) {
        for (const DVector& d :
             {DVector(1, 2, 3), m.column(axis), -m.column(axis), m.column((axis + 1) % 3)}) {
            DMatrix turned = m;
            toward[axis](turned, d);
            expectNear(turned.column(axis), vec3Normalized(d), 1e-7);
            EXPECT_TRUE(mat3dIsOrthonormal(turned));
        }
        DMatrix kept = m;
        toward[axis](kept, {});
        expectNear(kept, m);
    }
    DMatrix flipped;
    mat3dTurnAxis2Toward(flipped, {0, 0, -1});
    EXPECT_EQ(flipped, (DMatrix{{{-1, 0, 0}, {0, 1, 0}, {0, 0, -1}}}));

    DMatrix skewed = m;
    skewed[0] += {0.05, 0, 0.02};
    mat3dOrthonormalize(skewed);
    expectNear(mat3dTransposeMul(skewed, skewed), {});
    expectNear(skewed.column(0), vec3Normalized(m.column(0) + DVector(0.05, 0, 0)));
}

TEST(Rotation, EulerAnglesComeBack) {
    for (double pitch : {0.0, 1.0, -1.5, pi / 2, -pi / 2}) {
        const DMatrix m = mat3dFromRollPitchYaw(0.3, pitch, -2);
        double roll = 0, pitchBack = 0, yaw = 0;
        mat3dToEulerAngles(m, roll, pitchBack, yaw);
        EXPECT_NEAR(pitchBack, pitch, 1e-7);
        expectNear(mat3dFromRollPitchYaw(roll, pitchBack, yaw), m, 1e-7);
    }
    // Straight up, with exact zeros.
    double roll = 0, pitch = 0, yaw = 0;
    const DMatrix up = {{{0, 0.6, 0.8}, {0, 0.8, -0.6}, {-1, 0, 0}}};
    mat3dToEulerAngles(up, roll, pitch, yaw);
    expectNear(mat3dFromRollPitchYaw(roll, pitch, yaw), up, 1e-12);
    expectNear(mat3dFromEulerAngles(0.4, 0.5, 0.6) * DVector(0, 0, 1),
               {std::sin(0.4) * std::cos(0.5), -std::sin(0.5), std::cos(0.4) * std::cos(0.5)});
}

TEST(Rotation, LookAtEndsOnTheRollOfTheReference) {
    const DMatrix reference = mat3dFromRotationVector({0.2, 0.9, 0.4});
    DMatrix view = mat3dFromRotationVector({1, -1, 2});
    for (int left = 5; left >= 1; --left)
        mat3dLookAt(view, reference, reference.column(2), left, view);
    expectNear(view, reference, 1e-9);
}
