#include "math/rotation.h"

#include "base/log.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {

constexpr double pi = std::numbers::pi;

DMatrix transposed(const DMatrix& m) { return {{m.column(0), m.column(1), m.column(2)}}; }

DMatrix toDouble(const Matrix& m) {
    DMatrix out;
    return mat3dFromFloat(out, m);
}

// The same turn with an angle between -pi and pi, for angles that are off by one turn at most.
double nearestAngle(double angle) {
    if (angle > pi) return angle - 2 * pi;
    if (angle < -pi) return angle + 2 * pi;
    return angle;
}

// For about half a turn, where the differences between entries vanish that tell the axis otherwise.
// Their sums tell it, but not which way round.
DVector axisOfHalfTurn(const DMatrix& m, double trace) {
    int nearest = 0;  // of the coordinate axes
    for (const int i : {1, 2})
        if (m[i][i] > m[nearest][nearest]) nearest = i;
    DVector axis = m.column(nearest) + m[nearest];
    axis[nearest] += 1 - trace;
    return vec3Normalized(axis);
}

}  // namespace

DMatrix mat3dMul(const DMatrix& a, const DMatrix& b) {
    const DMatrix columns = transposed(b);
    return {{columns * a[0], columns * a[1], columns * a[2]}};
}
DMatrix mat3dTransposeMul(const DMatrix& a, const DMatrix& b) { return mat3dMul(transposed(a), b); }
void mat3dMulInPlace(DMatrix& m, const DMatrix& n) { m = mat3dMul(m, n); }
DVector mat3dTransMulVec(const DMatrix& m, const DVector& v) { return transposed(m) * v; }

DMatrix mat3dFromAxisAngle(const DVector& n, double angle) {
    const double ca = std::cos(angle), sa = std::sin(angle), k = 1 - ca;
    return {{{n.x * n.x * k + ca, n.x * n.y * k - n.z * sa, n.x * n.z * k + n.y * sa},
             {n.x * n.y * k + n.z * sa, n.y * n.y * k + ca, n.y * n.z * k - n.x * sa},
             {n.x * n.z * k - n.y * sa, n.y * n.z * k + n.x * sa, n.z * n.z * k + ca}}};
}

DMatrix mat3dRotationZ(double angle) { return mat3dFromAxisAngle({0, 0, 1}, angle); }

DMatrix mat3dFromRotationVector(const DVector& r) {
    DVector axis = r;
    const double angle = dvectorNormalize(axis);
    return mat3dFromAxisAngle(axis, angle);
}
void mat3dInitFromRotationVector(DMatrix& m, const DVector& r) { m = mat3dFromRotationVector(r); }

DVector mat3dToRotationVector(const DMatrix& m) {
    constexpr double nearlyHalfATurn = 3.1;
    const double trace = m[0][0] + m[1][1] + m[2][2];
    const double angle = SafeAcos((trace - 1) / 2);
    const DVector differences(m[2][1] - m[1][2], m[0][2] - m[2][0], m[1][0] - m[0][1]);
    if (angle > nearlyHalfATurn) {
        const DVector axis = axisOfHalfTurn(m, trace);
        const double exact = std::atan2(vec3dLength(differences), trace - 1);
        return axis * (vec3Dot(axis, differences) < 0 ? -exact : exact);
    }
    const double k = 2 * std::sin(angle);
    return k == 0 ? DVector() : differences * (angle / k);
}

DVector mat3dRotationVectorBetween(const DMatrix& a, const DMatrix& b) {
    return mat3dToRotationVector(mat3dTransposeMul(a, b));
}

Vector matrixToRotationVector(const Matrix& m) {
    return vec3dToFloats(mat3dToRotationVector(toDouble(m)));
}
Matrix matrixFromRotationVector(const Vector& r) {
    return mat3dToFloat(mat3dFromRotationVector(DVector(r)));
}

void SplitRotationVector(const DVector& r, DVector& axis, double& angle) {
    axis = r;
    angle = dvectorNormalize(axis);
    if (angle > pi) angle -= 2 * pi;
}

void ScaleRotationVector(const DVector& r, DVector& out, double s) {
    out = r * s;
    const double angle = vec3dLength(out);
    if (angle > pi) out *= (angle - 2 * pi) / angle;
}

DVector BlendRotationVectors(const DVector& r1, const DVector& r2, double weightOfFirst) {
    const double f = weightOfFirst;
    DVector e1 = r1, e2 = r2;
    double angle1 = dvectorNormalize(e1), angle2 = dvectorNormalize(e2);
    if (vec3dLengthSquared(e1 - e2) > vec3dLengthSquared(e1 + e2)) {
        e2 = -e2;
        angle2 = -angle2;
    }
    if (angle1 - angle2 > pi) {
        angle1 -= 2 * pi;
    } else if (angle1 - angle2 < -pi) {
        angle1 += 2 * pi;
    }
    return vec3Normalized(e1 * f + e2 * (1 - f)) * nearestAngle((1 - f) * angle2 + f * angle1);
}

bool mat3dEqual(const DMatrix& a, const DMatrix& b) { return a == b; }
bool mat3dNotEqual(const DMatrix& a, const DMatrix& b) { return !(a == b); }

bool mat3dNearlyEqual(const DMatrix& a, const DMatrix& b, double tolerance) {
    for (int i = 0; i < 3; ++i)
        for (int j = 0; j < 3; ++j) {
            const double difference = a[i][j] == 0 ? b[i][j] : (a[i][j] - b[i][j]) / a[i][j];
            if (!(std::abs(difference) < tolerance)) return false;
        }
    return true;
}

bool mat3dIsOrthonormal(const DMatrix& m) {
    const DMatrix p = mat3dTransposeMul(m, m);
    for (int i = 0; i < 3; ++i)
        for (int j = 0; j < 3; ++j)
            if (!(std::abs(p[i][j] - (i == j)) <= 0.1)) return false;
    return true;
}

DVector vec3dAnyPerpendicular(const DVector& d) {
    int smallest = 0;
    for (int i = 1; i < 3; ++i)
        if (std::abs(d[i]) < std::abs(d[smallest])) smallest = i;
    DVector axis;
    axis[smallest] = 1;
    return vec3Normalized(axis - d * d[smallest]);
}
void vec3dAnyPerpendicularInto(const DVector& d, DVector& out) { out = vec3dAnyPerpendicular(d); }

DVector vec3dPerpendicularToward(const DVector& d, const DVector& t) {
    DVector r = t - d * vec3Dot(d, t);
    return dvectorNormalize(r) < 1e-12 ? vec3dAnyPerpendicular(d) : r;
}
void vec3dPerpendicularTowardInto(const DVector& d, const DVector& t, DVector& out) {
    out = vec3dPerpendicularToward(d, t);
}

DVector vec3dRotateToward(const DVector& d, const DVector& t, double angle) {
    return vec3Normalized(d * std::cos(angle) + vec3dPerpendicularToward(d, t) * std::sin(angle));
}

DVector vec3dTurnTowardLimited(const DVector& d, const DVector& t, double fraction) {
    const double cosine = vec3Dot(d, t);
    if (cosine >= 1 || fraction <= 0) return d;
    if (fraction >= 1) return t;
    const double angle = SafeAcos(cosine) * fraction;
    return d * std::cos(angle) + vec3dPerpendicularToward(d, t) * std::sin(angle);
}

DVector vec3dRotateAboutAxis(const DVector& v, const DVector& axis, double angle) {
    return vec3Normalized(mat3dFromAxisAngle(vec3Normalized(axis), angle) * v);
}

double vec3dAngleAround(const DVector& a, const DVector& b, const DVector& axis) {
    const double angle = std::atan2(vec3Dot(a, vec3Normalized(vec3Cross(b, axis))), vec3Dot(a, b));
    if (angle >= 0) return angle;
    // Just below 0, adding a turn rounds to a whole turn, which is no angle of this range.
    return angle + 2 * pi < 2 * pi ? angle + 2 * pi : 0;
}

DVector vec3dUnitInYZPlane(double angle) { return {0, std::cos(angle), std::sin(angle)}; }

double SafeAcos(double x) { return std::acos(std::clamp(x, -1.0, 1.0)); }
double SafeAsin(double x) { return std::asin(std::clamp(x, -1.0, 1.0)); }

void mat3dTurnAxisRotation(const DMatrix& m, DVector d, DMatrix& rotation, int axis) {
    if (axis < 0 || axis > 2) return;
    rotation = {};
    if (dvectorNormalize(d) == 0) return;
    const DVector column = m.column(axis);
    DVector across = vec3Cross(column, d);
    const double s = dvectorNormalize(across), co = vec3Dot(d, column);
    if (s != 0) {
        rotation =
            mat3dFromAxisAngle(vec3Normalized(mat3dTransMulVec(m, across)), std::atan2(s, co));
    } else if (co <= 0) {
        const double x = axis == 1 ? 1 : -1;
        rotation = {{{x, 0, 0}, {0, -x, 0}, {0, 0, -1}}};
    }
}

namespace {

void turnAxisToward(DMatrix& m, const DVector& d, int axis) {
    DMatrix rotation;
    mat3dTurnAxisRotation(m, d, rotation, axis);
    mat3dMulInPlace(m, rotation);
}

}  // namespace

void mat3dTurnAxis0Toward(DMatrix& m, const DVector& d) { turnAxisToward(m, d, 0); }
void mat3dTurnAxis1Toward(DMatrix& m, const DVector& d) { turnAxisToward(m, d, 1); }
void mat3dTurnAxis2Toward(DMatrix& m, const DVector& d) { turnAxisToward(m, d, 2); }

void matrixTurnAxis2Toward(const Matrix& m, const Vector& d, Matrix& out) {
    DMatrix turned = toDouble(m);
    mat3dTurnAxis2Toward(turned, DVector(d));
    out = mat3dToFloat(turned);
}

void mat3dOrthonormalize(DMatrix& m) {
    const DVector c0 = vec3Normalized(m.column(0));
    const DVector c1 = vec3Normalized(m.column(1) - c0 * vec3Dot(c0, m.column(1)));
    const DVector c2 =
        vec3Normalized(m.column(2) - c0 * vec3Dot(m.column(2), c0) - c1 * vec3Dot(m.column(2), c1));
    m = transposed({{c0, c1, c2}});
}

void matrixOrthonormalize(Matrix& m) {
    DMatrix exact = toDouble(m);
    mat3dOrthonormalize(exact);
    m = mat3dToFloat(exact);
}

namespace {

DMatrix aboutX(double angle) { return mat3dFromAxisAngle({1, 0, 0}, angle); }
DMatrix aboutY(double angle) { return mat3dFromAxisAngle({0, 1, 0}, angle); }
DMatrix aboutZ(double angle) { return mat3dFromAxisAngle({0, 0, 1}, angle); }

}  // namespace

DMatrix mat3dFromEulerAngles(double alpha, double beta, double gamma) {
    return mat3dMul(mat3dMul(aboutY(alpha), aboutX(beta)), aboutZ(gamma));
}
DMatrix mat3dFromRollPitchYaw(double roll, double pitch, double yaw) {
    return mat3dMul(mat3dMul(aboutZ(yaw), aboutY(pitch)), aboutX(roll));
}

void mat3dToEulerAngles(const DMatrix& m, double& roll, double& pitch, double& yaw) {
    if (m[2][2] == 0 && m[2][1] == 0) {  // straight up or down: roll and yaw are one turn
        const double turn = std::atan2(m[0][1], m[1][1]);
        roll = m[2][0] < 0 ? turn : -turn;
        pitch = m[2][0] < 0 ? pi / 2 : -pi / 2;
        yaw = 0;
        return;
    }
    pitch = std::atan2(-m[2][0], std::hypot(m[0][0], m[1][0]));
    const double k = 1 / std::cos(pitch);
    roll = std::atan2(k * m[2][1], k * m[2][2]);
    yaw = std::atan2(k * m[1][0], k * m[0][0]);
}

void mat3dLookAt(const DMatrix& m, const DMatrix& reference, const DVector& d, double n,
                 DMatrix& out) {
    DMatrix toward, towardReference;
    mat3dTurnAxisRotation(m, d, toward, 2);
    mat3dTurnAxisRotation(m, reference.column(2), towardReference, 2);
    const DMatrix a = mat3dMul(m, towardReference);
    const double roll = std::atan2(vec3Dot(a.column(1), reference.column(0)),
                                   vec3Dot(a.column(0), reference.column(0)));
    out = mat3dMul(mat3dMul(m, toward), mat3dFromRotationVector({0, 0, roll / n}));
}

void matrixLookAt(const Matrix& m, const Vector& from, const Vector& to, const Matrix& reference,
                  double n, Matrix& out) {
    DMatrix turned;
    mat3dLookAt(toDouble(m), toDouble(reference), DVector(to) - DVector(from), n, turned);
    out = mat3dToFloat(turned);
}

double vecNormalize(std::span<double> values) {
    double squares = 0;
    for (double value : values) squares += value * value;
    const double norm = std::sqrt(squares);
    if (norm == 0) return 0;
    for (double& value : values) value /= norm;
    return norm;
}

void vec3dPrint(const char* title, const DVector& v) {
    logLine("%s (%f, %f, %f)", title, v.x, v.y, v.z);
}

void mat3dPrint(const char* title, const DMatrix& m) {
    logLine("%s", title);
    for (const DVector& row : m.rows) logLine("  (%f, %f, %f)", row.x, row.y, row.z);
}
