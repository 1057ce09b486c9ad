// Vectors and matrices in double precision: what the AI, the motion of ships, the weapons and the
// network compute with.
//
// They follow the rules of math/vector.h: vectors are columns on the right, the columns of an
// orientation are the body's axes, column 2 is where it faces. An output may be an input.
#pragma once

#include "math/vector.h"

#include <cmath>

struct DVector {
    double x = 0, y = 0, z = 0;

    constexpr DVector() = default;
    constexpr DVector(double x_, double y_, double z_) : x(x_), y(y_), z(z_) {}
    constexpr explicit DVector(const Vector& v) : x(v.x), y(v.y), z(v.z) {}

    constexpr double& operator[](int axis) { return axis == 0 ? x : axis == 1 ? y : z; }
    constexpr double operator[](int axis) const { return axis == 0 ? x : axis == 1 ? y : z; }
    constexpr DVector& operator+=(const DVector& b) { return *this = {x + b.x, y + b.y, z + b.z}; }
    constexpr DVector& operator-=(const DVector& b) { return *this = {x - b.x, y - b.y, z - b.z}; }
    constexpr DVector& operator*=(double s) { return *this = {x * s, y * s, z * s}; }
    friend constexpr DVector operator+(DVector a, const DVector& b) { return a += b; }
    friend constexpr DVector operator-(DVector a, const DVector& b) { return a -= b; }
    friend constexpr DVector operator-(const DVector& v) { return {-v.x, -v.y, -v.z}; }
    friend constexpr DVector operator*(DVector v, double s) { return v *= s; }
    friend constexpr DVector operator*(double s, DVector v) { return v *= s; }
    friend constexpr bool operator==(const DVector&, const DVector&) = default;
};

struct DMatrix {
    DVector rows[3] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};

    constexpr DVector& operator[](int row) { return rows[row]; }
    constexpr const DVector& operator[](int row) const { return rows[row]; }
    constexpr DVector column(int k) const { return {rows[0][k], rows[1][k], rows[2][k]}; }
    friend constexpr bool operator==(const DMatrix&, const DMatrix&) = default;
};

DVector& vec3dZero(DVector& v);
DVector& vec3dSet(DVector& v, double x, double y, double z);
DVector& vec3dSetAll(DVector& v, int n);
DVector& vec3dAssign(DVector& v, double x, double y, double z);
DVector& vec3dAdd(DVector& out, const DVector& a, const DVector& b);
DVector& vec3dSub(DVector& out, const DVector& a, const DVector& b);
DVector& vec3dScale(DVector& out, const DVector& v, double s);
DVector& vec3dDivScalar(DVector& out, const DVector& v, double s);
DVector& vec3dAddXYZ(DVector& v, double dx, double dy, double dz);
DVector& vec3dSubXYZ(DVector& v, double dx, double dy, double dz);

constexpr double vec3Dot(const DVector& a, const DVector& b) {
    return a.x * b.x + a.y * b.y + a.z * b.z;
}
constexpr DVector vec3Cross(const DVector& a, const DVector& b) {
    return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}
constexpr double vec3dLengthSquared(const DVector& v) { return vec3Dot(v, v); }
inline double vec3dLength(const DVector& v) { return std::sqrt(vec3Dot(v, v)); }

// Scales to length 1 and returns the length before. A zero vector is left alone and gives 0.
double dvectorNormalize(DVector& v);
DVector vec3Normalized(DVector v);

inline DVector vec3dNormalizedCopy(const DVector& v) { return vec3Normalized(v); }
constexpr DVector& vec3dScaleInPlace(DVector& v, double s) { return v *= s; }
constexpr DVector& vec3SetAll(DVector& v, double value) { return v = {value, value, value}; }
constexpr DVector vec3dTimesInt(const DVector& v, int n) { return v * n; }
constexpr bool vec3dDiffersFromScalar(const DVector& v, double s) { return v != DVector(s, s, s); }

constexpr Vector vec3dToFloats(const DVector& v) { return {float(v.x), float(v.y), float(v.z)}; }

DVector& mat3dMulVec(DVector& out, const DMatrix& m, const DVector& v);
DVector operator*(const DMatrix& m, const DVector& v);
DMatrix& mat3dFromFloat(DMatrix& out, const Matrix& m);
Matrix mat3dToFloat(const DMatrix& m);
void mat3dSet(DMatrix& m, double m00, double m01, double m02, double m10, double m11, double m12,
              double m20, double m21, double m22);
DMatrix& mat3dCopy(DMatrix& out, const DMatrix& m);
void mat3dSetColumn(DMatrix& m, int k, const DVector& v);
constexpr DVector mat3Column(const DMatrix& m, int k) { return m.column(k); }
inline Matrix mat3ToFloats(const DMatrix& m) { return mat3dToFloat(m); }
