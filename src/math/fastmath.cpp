#include "math/fastmath.h"

#include "math/rotation.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <numbers>

namespace {

constexpr int cosineSteps = 512;
constexpr int quarterTurn = fastTurn / 4;
constexpr int rootSteps = 16384;  // by exponent and the top six bits of the mantissa

struct Tables {
    std::array<float, cosineSteps> cosine{};
    std::array<float, rootSteps> reciprocalRoot{};  // [0]: the root of what is smaller is 0

    Tables() {
        for (int k = 0; k < cosineSteps; ++k)
            cosine[size_t(k)] = float(std::cos(2 * std::numbers::pi * k / cosineSteps));
        for (uint32_t i = 1; i < rootSteps; ++i)
            reciprocalRoot[i] = 1 / std::sqrt(std::bit_cast<float>(i << 17));
    }
};
const Tables tables;

}  // namespace

void lightInitTables() {}

float fastCos(int angle) {
    const auto step = size_t(angle >> 9) % cosineSteps;
    const float between = float(angle & 511) / 512;
    return tables.cosine[(step + 1) % cosineSteps] * between + tables.cosine[step] * (1 - between);
}

float fastSin(int angle) { return fastCos(int(uint32_t(angle) - uint32_t(quarterTurn))); }

int fastAcos(float cosine) {
    int low = 0, high = fastTurn / 2;  // the cosine falls from one to the other
    while (high - low > 1) {
        const int middle = (low + high) / 2;
        (fastCos(middle) > cosine ? low : high) = middle;
    }
    return std::abs(fastCos(low) - cosine) <= std::abs(fastCos(high) - cosine) ? low : high;
}

int fastAcosQuarter(float cosine) { return fastAcos(cosine) + quarterTurn; }

int fastAtan2(float y, float x) {
    return int(std::lround(std::atan2(double(y), double(x)) * fastTurn / (2 * std::numbers::pi)));
}

float fastSqrt(float x) {
    if (!(x > 0)) return 0;
    const float r = tables.reciprocalRoot[std::bit_cast<uint32_t>(x) >> 17];
    return x * r * (3 - x * r * r) * 0.5f;
}

int32_t fastFloatToInt(double x) {
    // Adding this number leaves the integer in the low bits of the sum.
    return int32_t(uint32_t(std::bit_cast<uint64_t>(x + 1.5 * 4503599627370496.0)));
}

double mathRepeatProbability(double p, double n) { return 1 - std::pow(1 - p, n); }

void matrixFromFastAngles(const Matrix& m, int angleX, int angleY, Matrix& out) {
    const float cx = fastCos(angleX), sx = fastSin(angleX);
    const float cy = fastCos(angleY), sy = fastSin(angleY);
    const Matrix rotationX = {{{1, 0, 0}, {0, cx, -sx}, {0, sx, cx}}};
    const Matrix rotationY = {{{cy, 0, sy}, {0, 1, 0}, {-sy, 0, cy}}};
    matrixMultiply(m, rotationY, out);
    matrixMultiplyInPlace(out, rotationX, out);
}

void matrixFromFastAxisAngle(Matrix& out, int angle, const Vector& unitAxis) {
    const auto [x, y, z] = unitAxis;
    const float co = fastCos(angle), si = fastSin(angle), t = 1 - co;
    out = {{{co + x * x * t, x * y * t - z * si, x * z * t + y * si},
            {x * y * t + z * si, co + y * y * t, y * z * t - x * si},
            {x * z * t - y * si, y * z * t + x * si, co + z * z * t}}};
}

void vectorRotateAxisFast(Vector& v, const Vector& unitAxis, int angle) {
    Matrix rotation;
    matrixFromFastAxisAngle(rotation, angle, unitAxis);
    v = rotation * v;
}

void vectorAnyPerpendicular(const Vector& v, Vector& out) {
    out = vec3dToFloats(vec3dAnyPerpendicular(vec3Normalized(DVector(v))));
}
