#include "math/vector.h"

#include "base/log.h"

#include <cstdio>

void vectorZero(Vector& v) { v = {}; }
void vectorSet(Vector& v, float x, float y, float z) { v = {x, y, z}; }
Vector& vectorAdd(const Vector& a, const Vector& b, Vector& out) { return out = a + b; }
void vectorAddTo(Vector& a, const Vector& b) { a += b; }
void vectorSubtractFrom(Vector& a, const Vector& b) { a -= b; }
void vectorNegate(Vector& v) { v = -v; }
void vectorScale(const Vector& v, Vector& out, float s) { out = v * s; }

Vector& vectorMidpoint(const Vector& a, const Vector& b, Vector& out) {
    return out = {float((double(a.x) + b.x) * 0.5), float((double(a.y) + b.y) * 0.5),
                  float((double(a.z) + b.z) * 0.5)};
}

float vectorNormalize(Vector& v) {
    const double length = std::sqrt(vectorLengthSquared(v));
    if (length == 0) return 0;
    const double s = 1 / length;
    v = {float(v.x * s), float(v.y * s), float(v.z * s)};
    return float(length);
}

Vector vectorNormalized(Vector v) {
    vectorNormalize(v);
    return v;
}

void matrixIdentity(Matrix& m) { m = {}; }

namespace {

template <class Operation>
Matrix eachEntry(Operation operation) {
    Matrix out;
    for (int i = 0; i < 3; ++i)
        for (int j = 0; j < 3; ++j) out[i][j] = float(operation(i, j));
    return out;
}

}  // namespace

void matrixAdd(const Matrix& a, const Matrix& b, Matrix& out) {
    out = eachEntry([&](int i, int j) { return a[i][j] + b[i][j]; });
}
void matrixSubtract(const Matrix& a, const Matrix& b, Matrix& out) {
    out = eachEntry([&](int i, int j) { return a[i][j] - b[i][j]; });
}
void matrixNegate(Matrix& m) {
    m = eachEntry([&](int i, int j) { return -m[i][j]; });
}
void matrixScale(const Matrix& m, Matrix& out, float s) {
    out = eachEntry([&](int i, int j) { return s * m[i][j]; });
}
void matrixTranspose(const Matrix& m, Matrix& out) {
    out = eachEntry([&](int i, int j) { return m[j][i]; });
}

Matrix& matrixMultiply(const Matrix& a, const Matrix& b, Matrix& out) {
    return out = eachEntry([&](int i, int j) { return vectorDot(b.row(i), a.column(j)); });
}
void matrixMultiplyInPlace(const Matrix& a, const Matrix& b, Matrix& out) {
    matrixMultiply(a, b, out);
}
void matrixMultiplyTransposed(const Matrix& a, const Matrix& b, Matrix& out) {
    out = eachEntry([&](int i, int j) { return vectorDot(b.column(i), a.column(j)); });
}

void matrixRotationX(Matrix& m, float angle) {
    const float co = float(std::cos(double(angle))), si = float(std::sin(double(angle)));
    m = {{{1, 0, 0}, {0, co, -si}, {0, si, co}}};
}
void matrixRotationY(Matrix& m, float angle) {
    const float co = float(std::cos(double(angle))), si = float(std::sin(double(angle)));
    m = {{{co, 0, si}, {0, 1, 0}, {-si, 0, co}}};
}
void matrixRotationZ(Matrix& m, float angle) {
    const float co = float(std::cos(double(angle))), si = float(std::sin(double(angle)));
    m = {{{co, -si, 0}, {si, co, 0}, {0, 0, 1}}};
}

namespace {

using RotationOfAxis = void (*)(Matrix&, float);
constexpr RotationOfAxis rotationOfAxis[] = {matrixRotationX, matrixRotationY, matrixRotationZ};

void rotateBack(Vector& v, int axis, float angle) {
    Matrix rotation;
    rotationOfAxis[axis](rotation, angle);
    matrixTransposeTransformVector(v, rotation, v);
}

}  // namespace

void vectorRotateX(Vector& v, float angle) { rotateBack(v, 0, angle); }
void vectorRotateY(Vector& v, float angle) { rotateBack(v, 1, angle); }
void vectorRotateZ(Vector& v, float angle) { rotateBack(v, 2, angle); }

void matrixFromAxisAngle(Matrix& m, const Vector& unitAxis, float angle) {
    const double x = unitAxis.x, y = unitAxis.y, z = unitAxis.z;
    const double co = std::cos(double(angle)), si = std::sin(double(angle)), t = 1 - co;
    m = {{{float(co + x * x * t), float(x * y * t - z * si), float(x * z * t + y * si)},
          {float(x * y * t + z * si), float(co + y * y * t), float(y * z * t - x * si)},
          {float(x * z * t - y * si), float(y * z * t + x * si), float(co + z * z * t)}}};
}

void vectorRotateAxis(Vector& v, const Vector& unitAxis, float angle) {
    Matrix rotation;
    matrixFromAxisAngle(rotation, unitAxis, angle);
    v = rotation * v;
}

namespace {

bool isAxis(int axis) { return axis >= 0 && axis <= 2; }

struct LocalAngle {
    float angle = 0;
    bool alongAxis = false;  // the target lies straight along the axis of rotation
};

LocalAngle localAngle(const Matrix& m, const Vector& position, const Vector& target, int rotAxis,
                      int pointAxis) {
    Vector local;
    matrixTransposeTransformVector(target - position, m, local);
    const float across = local[3 - rotAxis - pointAxis], along = local[pointAxis];
    const float angle = std::atan2(across, along);
    return {rotAxis == 1 ? angle : -angle, across == 0 && along == 0};
}

}  // namespace

float matrixAxisAngleTo(const Matrix& m, const Vector& position, const Vector& target, int rotAxis,
                        int pointAxis) {
    if (rotAxis == pointAxis || !isAxis(rotAxis) || !isAxis(pointAxis)) return 0;
    return localAngle(m, position, target, rotAxis, pointAxis).angle;
}

void pointMatrix(const Matrix& m, const Vector& position, const Vector& target, int rotAxis,
                 int pointAxis, Matrix& out) {
    if (rotAxis == pointAxis) return;
    if (!isAxis(rotAxis) || !isAxis(pointAxis)) {
        std::fputs("Wrong axis given to pointMatrix\n", stdout);
        return;
    }
    const LocalAngle turn = localAngle(m, position, target, rotAxis, pointAxis);
    if (turn.alongAxis) {
        out = m;
        return;
    }
    Matrix rotation;
    rotationOfAxis[rotAxis](rotation, turn.angle);
    matrixMultiplyInPlace(rotation, m, out);
}

void matrixSolve2x2(const Vector& v, const Vector& a, const Vector& b, double* s, double* t) {
    if (!s || !t) return;
    const auto determinant = [&](int dropped) {
        const int j = (dropped + 2) % 3, k = (dropped + 1) % 3;
        return float(double(a[j]) * b[k] - double(a[k]) * b[j]);
    };
    const auto difference = [&](int i) {
        const double d = double(a[i]) - b[i];
        return d * d;
    };
    int i = 0;
    for (int axis = 1; axis < 3; ++axis)
        if (difference(axis) < difference(i)) i = axis;
    if (determinant(i) == 0) {
        // Seen along this axis a and b lie on one line, though they may not in space.
        for (int axis = 0; axis < 3; ++axis)
            if (std::abs(determinant(axis)) > std::abs(determinant(i))) i = axis;
    }
    const int j = (i + 2) % 3, k = (i + 1) % 3;
    const float r = 1.0f / determinant(i);
    *s = (double(v[j]) * b[k] - double(v[k]) * b[j]) * r;
    *t = (double(v[k]) * a[j] - double(v[j]) * a[k]) * r;
}

void vectorPrint(const Vector& v) { logLine("< %g %g %g >", v.x, v.y, v.z); }

void matrixPrint(const Matrix& m) {
    for (int i = 0; i < 3; ++i) {
        vectorPrint(m.row(i));
        std::fputs("\n", stdout);
    }
}
