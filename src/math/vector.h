// Vectors and matrices in single precision: what places, turns and draws every 3D object.
//
// A vector is a column and stands on the right of a matrix: M v. The columns of an orientation are
// the object's own axes; column 2 is where it faces. Angles are radians. Sums are formed in double
// precision and rounded once.
//
// Mind two habits that callers rely on: vectorRotateX, Y and Z turn the other way than
// matrixRotationX, Y and Z, and matrixMultiply(A, B) gives B A. An output may be an input.
#pragma once

#include <cmath>

struct Vector {
    float x = 0, y = 0, z = 0;

    constexpr float& operator[](int axis) { return axis == 0 ? x : axis == 1 ? y : z; }
    constexpr float operator[](int axis) const { return axis == 0 ? x : axis == 1 ? y : z; }
    constexpr Vector& operator+=(const Vector& b) { return *this = {x + b.x, y + b.y, z + b.z}; }
    constexpr Vector& operator-=(const Vector& b) { return *this = {x - b.x, y - b.y, z - b.z}; }
    constexpr Vector& operator*=(float s) { return *this = {x * s, y * s, z * s}; }
    friend constexpr Vector operator+(Vector a, const Vector& b) { return a += b; }
    friend constexpr Vector operator-(Vector a, const Vector& b) { return a -= b; }
    friend constexpr Vector operator-(const Vector& v) { return {-v.x, -v.y, -v.z}; }
    friend constexpr Vector operator*(Vector v, float s) { return v *= s; }
    friend constexpr Vector operator*(float s, Vector v) { return v *= s; }
    friend constexpr bool operator==(const Vector&, const Vector&) = default;
};

struct Matrix {
    float m[3][3] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};

    constexpr float* operator[](int row) { return m[row]; }
    constexpr const float* operator[](int row) const { return m[row]; }
    constexpr Vector column(int k) const { return {m[0][k], m[1][k], m[2][k]}; }
    constexpr Vector row(int k) const { return {m[k][0], m[k][1], m[k][2]}; }
    friend constexpr bool operator==(const Matrix&, const Matrix&) = default;
};

void vectorZero(Vector& v);
void vectorSet(Vector& v, float x, float y, float z);
double vectorDot(const Vector& a, const Vector& b);
float vectorLength(const Vector& v);
double vectorLengthSquared(const Vector& v);
float vectorDistance(const Vector& a, const Vector& b);
Vector& vectorAdd(const Vector& a, const Vector& b, Vector& out);
void vectorAddTo(Vector& a, const Vector& b);
void vectorSubtractFrom(Vector& a, const Vector& b);
void vectorNegate(Vector& v);
void vectorScale(const Vector& v, Vector& out, float s);
Vector& vectorMidpoint(const Vector& a, const Vector& b, Vector& out);
Vector& vectorCross(const Vector& a, const Vector& b, Vector& out);
Vector vectorCross(const Vector& a, const Vector& b);

// Scales to length 1 and returns the length before. A zero vector is left alone and gives 0.
float vectorNormalize(Vector& v);
Vector vectorNormalized(Vector v);

void matrixIdentity(Matrix& m);
void matrixAdd(const Matrix& a, const Matrix& b, Matrix& out);
void matrixSubtract(const Matrix& a, const Matrix& b, Matrix& out);
void matrixNegate(Matrix& m);
void matrixScale(const Matrix& m, Matrix& out, float s);
void matrixTranspose(const Matrix& m, Matrix& out);
Vector& matrixTransformVector(const Vector& v, const Matrix& m, Vector& out);           // M v
Vector& matrixTransposeTransformVector(const Vector& v, const Matrix& m, Vector& out);  // Mt v
Vector operator*(const Matrix& m, const Vector& v);                                     // M v

Matrix& matrixMultiply(const Matrix& a, const Matrix& b, Matrix& out);         // B A
void matrixMultiplyInPlace(const Matrix& a, const Matrix& b, Matrix& out);     // B A
void matrixMultiplyTransposed(const Matrix& a, const Matrix& b, Matrix& out);  // Bt A

void matrixRotationX(Matrix& m, float angle);
void matrixRotationY(Matrix& m, float angle);
void matrixRotationZ(Matrix& m, float angle);
void vectorRotateX(Vector& v, float angle);
void vectorRotateY(Vector& v, float angle);
void vectorRotateZ(Vector& v, float angle);
void matrixFromAxisAngle(Matrix& m, const Vector& unitAxis, float angle);
void vectorRotateAxis(Vector& v, const Vector& unitAxis, float angle);

// The angle about M's own axis rotAxis by which pointAxis has to turn toward the target; 0 when
// the two axes are the same. Axes are 0 for x, 1 for y, 2 for z.
float matrixAxisAngleTo(const Matrix& m, const Vector& position, const Vector& target, int rotAxis,
                        int pointAxis);

// Turns M by that angle. Two equal axes leave out as it is, and so does an axis that is none.
void pointMatrix(const Matrix& m, const Vector& position, const Vector& target, int rotAxis,
                 int pointAxis, Matrix& out);

// Finds s and t with v = s a + t b. Parallel a and b have no such pair: the results are then not
// finite.
void matrixSolve2x2(const Vector& v, const Vector& a, const Vector& b, double* s, double* t);

// To the log; matrixPrint also ends each row with a line end on standard output.
void vectorPrint(const Vector& v);
void matrixPrint(const Matrix& m);

// The innermost operations of the renderer, short enough to be built into their callers.

inline double vectorDot(const Vector& a, const Vector& b) {
    return double(a.x) * b.x + double(a.y) * b.y + double(a.z) * b.z;
}
inline double vectorLengthSquared(const Vector& v) { return vectorDot(v, v); }
inline float vectorLength(const Vector& v) { return float(std::sqrt(vectorLengthSquared(v))); }
inline float vectorDistance(const Vector& a, const Vector& b) { return vectorLength(a - b); }
inline Vector vectorCross(const Vector& a, const Vector& b) {
    return {float(double(a.y) * b.z - double(a.z) * b.y),
            float(double(a.z) * b.x - double(a.x) * b.z),
            float(double(a.x) * b.y - double(a.y) * b.x)};
}
inline Vector& vectorCross(const Vector& a, const Vector& b, Vector& out) {
    return out = vectorCross(a, b);
}
inline Vector operator*(const Matrix& m, const Vector& v) {
    return {float(vectorDot(m.row(0), v)), float(vectorDot(m.row(1), v)),
            float(vectorDot(m.row(2), v))};
}
inline Vector& matrixTransformVector(const Vector& v, const Matrix& m, Vector& out) {
    return out = m * v;
}
inline Vector& matrixTransposeTransformVector(const Vector& v, const Matrix& m, Vector& out) {
    return out = {float(vectorDot(m.column(0), v)), float(vectorDot(m.column(1), v)),
                  float(vectorDot(m.column(2), v))};
}
