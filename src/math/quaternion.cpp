#include "math/quaternion.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double halfPi = 1.5707963705062866;  // in single precision, as the peers have it
constexpr double smallestTurn = 0.000001;      // squared length of a vector part that counts

DVector vectorPart(const Quaternion& q) { return {q.x, q.y, q.z}; }
Quaternion fromParts(double w, const DVector& v) { return {w, v.x, v.y, v.z}; }
double normSquared(const Quaternion& q) { return q.Dot(q); }
Quaternion scaled(const Quaternion& q, double s) { return {q.w * s, q.x * s, q.y * s, q.z * s}; }
Quaternion conjugate(const Quaternion& q) { return {q.w, -q.x, -q.y, -q.z}; }

Quaternion sum(const Quaternion& a, const Quaternion& b) {
    return {a.w + b.w, a.x + b.x, a.y + b.y, a.z + b.z};
}

Quaternion product(const Quaternion& a, const Quaternion& b) {
    return {a.w * b.w - a.x * b.x - a.y * b.y - a.z * b.z,
            a.w * b.x + a.x * b.w + a.y * b.z - a.z * b.y,
            a.w * b.y - a.x * b.z + a.y * b.w + a.z * b.x,
            a.w * b.z + a.x * b.y - a.y * b.x + a.z * b.w};
}

Quaternion normalised(Quaternion q) {
    q.Normalize();
    return q;
}

// The angle whose tangent is h / c, a quarter turn when c is 0.
double angleOf(double h, double c) { return c == 0 ? halfPi : std::atan(h / c); }

}  // namespace

void Quaternion::SetIdentity() { *this = {}; }
void Quaternion::Assign(const Quaternion& a) { *this = a; }
double Quaternion::Dot(const Quaternion& a) const { return w * a.w + x * a.x + y * a.y + z * a.z; }
double Quaternion::Length() const { return std::sqrt(normSquared(*this)); }

void Quaternion::Normalize() {
    const double norm = normSquared(*this);
    if (norm <= 0) return;
    const double length = std::sqrt(norm);
    *this = {w / length, x / length, y / length, z / length};
}

void Quaternion::Invert() {
    const double norm = normSquared(*this);
    if (norm == 0) return;
    *this = {w / norm, -x / norm, -y / norm, -z / norm};
}

void Quaternion::SetUnitInverse(const Quaternion& a) { *this = conjugate(normalised(a)); }

void Quaternion::Multiply(const Quaternion& a, const Quaternion& b) {
    *this = normalised(product(a, b));
}

void Quaternion::Square(const Quaternion& a) {
    *this = {a.w * a.w - a.x * a.x - a.y * a.y - a.z * a.z, 2 * a.w * a.x, 2 * a.w * a.y,
             2 * a.w * a.z};
}

void Quaternion::AddNormalized(const Quaternion& a, const Quaternion& b) {
    *this = normalised(sum(a, b));
}

void Quaternion::SubtractNormalized(const Quaternion& a, const Quaternion& b) {
    *this = normalised(sum(a, scaled(b, -1)));
}

void Quaternion::ConjugateQuotient(const Quaternion& a, const Quaternion& b) {
    const Quaternion k = conjugate(b);
    const Quaternion p = normalised(product(a, k)), r = normalised(product(k, k));
    *this = {p.w / r.w, p.x / r.w, p.y / r.w, p.z / r.w};
}

void Quaternion::FromAxisAngle(const DVector& axis, double angle) {
    *this = fromParts(std::cos(angle / 2), vec3Normalized(axis) * std::sin(angle / 2));
}

double Quaternion::ToAxisAngle(DVector& axis) const {
    const double squared = x * x + y * y + z * z;
    if (!(squared > smallestTurn)) {
        axis = {0, 0, 1};
        return 0;
    }
    axis = vectorPart(*this) * (1 / std::sqrt(squared));
    return 2 * std::acos(std::clamp(w, -1.0, 1.0));
}

double Quaternion::ScaleAngle(double factor) {
    DVector axis;
    const double angle = ToAxisAngle(axis) * factor;
    FromAxisAngle(axis, angle);
    return angle;
}

DVector& Quaternion::RotateVector(DVector& out, const DVector& v) const {
    Quaternion inverse = *this;
    inverse.Invert();
    return out = vectorPart(product(product(*this, fromParts(0, v)), inverse));
}

DMatrix& Quaternion::ToMatrix(DMatrix& out) const {
    return out = {{{1 - 2 * y * y - 2 * z * z, 2 * x * y - 2 * w * z, 2 * x * z + 2 * w * y},
                   {2 * x * y + 2 * w * z, 1 - 2 * x * x - 2 * z * z, 2 * y * z - 2 * w * x},
                   {2 * x * z - 2 * w * y, 2 * y * z + 2 * w * x, 1 - 2 * x * x - 2 * y * y}}};
}

double* Quaternion::ToMatrix4(double out[16]) const {
    DMatrix m;
    ToMatrix(m);
    for (int i = 0; i < 4; ++i)
        for (int j = 0; j < 4; ++j) out[4 * i + j] = i < 3 && j < 3 ? m[i][j] : i == j;
    return out;
}

void Quaternion::FromMatrix(const DMatrix& m) {
    const double trace = m[0][0] + m[1][1] + m[2][2];
    if (trace > 0) {
        double s = std::sqrt(trace + 1);
        w = s / 2;
        s = 0.5 / s;
        x = (m[2][1] - m[1][2]) * s;
        y = (m[0][2] - m[2][0]) * s;
        z = (m[1][0] - m[0][1]) * s;
        return;
    }
    int i = m[1][1] > m[0][0] ? 1 : 0;
    if (m[2][2] > m[i][i]) i = 2;
    const int j = (i + 1) % 3, k = (i + 2) % 3;
    double s = std::sqrt(m[i][i] - (m[j][j] + m[k][k]) + 1);
    DVector v;
    v[i] = s / 2;
    s = s != 0 ? 0.5 / s : 0;
    v[j] = (m[i][j] + m[j][i]) * s;
    v[k] = (m[i][k] + m[k][i]) * s;
    *this = fromParts((m[k][j] - m[j][k]) * s, v);
}

void Quaternion::FromMatrix4(const double m[16]) {
    DMatrix transposed;
    for (int i = 0; i < 3; ++i)
        for (int j = 0; j < 3; ++j) transposed[i][j] = m[4 * j + i];
    FromMatrix(transposed);
}

void Quaternion::FromEuler(double ax, double ay, double az) {
    const double cx = std::cos(ax / 2), sx = std::sin(ax / 2);
    const double cy = std::cos(ay / 2), sy = std::sin(ay / 2);
    const double cz = std::cos(az / 2), sz = std::sin(az / 2);
    *this = {cx * cy * cz + sx * sy * sz, sx * cy * cz - cx * sy * sz, cx * sy * cz + sx * cy * sz,
             cx * cy * sz - sx * sy * cz};
}

void Quaternion::FromVectors(const DVector& a, const DVector& b) {
    const double d = vec3Dot(a, b);
    if (d > 0.99999) {
        SetIdentity();
    } else if (d < -0.99999) {  // a half turn, about any axis across a
        const bool alongZ = std::sqrt(a.x * a.x + a.y * a.y) < 0.000001;
        *this =
            fromParts(0, vec3Normalized(alongZ ? DVector(-a.z, 0, a.x) : DVector(-a.y, a.x, 0)));
    } else {
        const float cosine = float(std::sqrt((1 + d) * 0.5)),
                    sine = float(std::sqrt((1 - d) * 0.5));
        *this = fromParts(cosine, vec3Normalized(vec3Cross(a, b)) * sine);
    }
}

void Quaternion::Lerp(const Quaternion& a, const Quaternion& b, double t) {
    *this = sum(scaled(a, 1 - t), scaled(b, a.Dot(b) < 0 ? -t : t));
}

void Quaternion::Slerp(const Quaternion& a, const Quaternion& b, double t) {
    const double dot = a.Dot(b), d = std::abs(dot);
    double k0 = 1 - t, k1 = t;
    if (1 - d > 0.000001) {
        const double omega = std::acos(d);
        k0 = std::sin((1 - t) * omega) / std::sin(omega);
        k1 = std::sin(t * omega) / std::sin(omega);
    }
    *this = sum(scaled(a, k0), scaled(b, dot < 0 ? -k1 : k1));
}

void Quaternion::Exp(const Quaternion& a) {
    const double t = vec3dLength(vectorPart(a));
    *this = t == 0 ? fromParts(1, vectorPart(a))
                   : fromParts(std::cos(t), vectorPart(a) * (std::sin(t) / t));
}

void Quaternion::Log(const Quaternion& a) {
    DVector u = vectorPart(a);
    const double length = dvectorNormalize(u);
    *this = fromParts(0, u * angleOf(length, a.w));
}

void Quaternion::LogRelative(const Quaternion& a, const Quaternion& b) {
    Quaternion inverse = a;
    inverse.Invert();
    DVector u = vectorPart(normalised(product(inverse, b)));
    const double h = dvectorNormalize(u);
    *this = fromParts(0, u * angleOf(h, a.Dot(b)));
}

void motionSampleAssign(MotionSample& out, const MotionSample& sample) { out = sample; }
