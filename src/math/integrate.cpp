#include "math/integrate.h"

#include "math/diagnostics.h"
#include "math/interpolate.h"
#include "math/roots.h"

#include <array>
#include <cmath>
#include <numbers>

namespace {

// Both elliptic integrals go on until the arithmetic and the geometric mean agree so well. The
// limit on rounds only ends those with arguments that are not finite.
constexpr double meansAgree = 1e-5;
constexpr int mostRounds = 64;

}  // namespace

double TrapezoidStage(R1ArgFunction& function, double a, double b, int stage, double previous) {
    if (stage <= 1) return (b - a) * (function.Value(a) + function.Value(b)) / 2;
    const double points = std::ldexp(1.0, stage - 2), spacing = (b - a) / points;
    double sum = 0;
    for (double i = 0.5; i < points; ++i) sum += function.Value(a + i * spacing);
    return (previous + sum * spacing) / 2;
}

double Romberg(R1ArgFunction& function, double a, double b) {
    constexpr size_t mostStages = 20, window = 5;
    constexpr std::array<double, window> squaredSteps{256, 64, 16, 4, 1};
    std::array<double, mostStages + 1> sums{};
    Estimate estimate;
    for (size_t stage = 1; stage <= mostStages; ++stage) {
        sums[stage] = TrapezoidStage(function, a, b, int(stage), sums[stage - 1]);
        if (stage < window) continue;
        estimate =
            *polint_for_romberg(squaredSteps, std::span(sums).subspan(stage + 1 - window), 0);
        if (std::abs(estimate.value) * 1e-6 >= std::abs(estimate.error)) return estimate.value;
        mathDiagnostic("ss %f\n", estimate.value);
    }
    mathDiagnostic("Error: too many steps in routine Romberg!\n");
    return estimate.value;
}

double GaussLegendre10(R1ArgFunction& function, double a, double b) {
    struct Node {
        double offset, weight;
    };
    constexpr Node nodes[] = {{0.1488743389, 0.2955242247},
                              {0.4333953941, 0.2692667193},
                              {0.6794095682, 0.2190863625},
                              {0.8650633666, 0.1494513491},
                              {0.97390652, 0.06667134}};
    const double middle = (a + b) / 2, half = (b - a) / 2;
    double sum = 0;
    for (const auto [offset, weight] : nodes)
        sum += weight *
               (function.Value(middle - half * offset) + function.Value(middle + half * offset));
    return half * sum;
}

// With t = tan(phi) the integrand is (a cos^2 + b sin^2) / sqrt(m^2 cos^2 + n^2 sin^2), m = 1 and
// n = kc. Each Landen step replaces m and n by their means, about doubles the amplitude, and splits
// off a term in its sine; with m = n the rest is elementary.
double EllipticIntegralE2(double x, double kc, double a, double b) {
    if (x == 0 || kc == 0) return 0;
    double m = 1, n = std::abs(kc), amplitude = std::atan(x), scale = 1, sum = 0;
    for (int round = 0; round < mostRounds; ++round) {
        const bool last = std::abs(m - n) <= meansAgree * m;
        const double sine = std::sin(amplitude), cosine = std::cos(amplitude);
        amplitude = 2 * amplitude -
                    std::atan((m - n) * sine * cosine / (m * cosine * cosine + n * sine * sine));
        scale /= 2;
        sum += scale * (a - b) / (m + n) * std::sin(amplitude);
        const double mean = (m + n) / 2, nextA = (a + b) / 2;
        b = (a * n + b * m) / (m + n);
        a = nextA;
        n = std::sqrt(m * n);
        m = mean;
        if (last) break;
    }
    return sum + scale * ((a + b) * amplitude + (a - b) * std::sin(2 * amplitude) / 2) / (2 * m);
}

double EllipticIntegralComplete(double kc, double p, double a, double b) {
    if (kc == 0) return 0;
    if (p <= 0) {
        // The principal value, as an integral with a positive p.
        const double gap = 1 - p, pole = (1 - kc * kc) * (b - a * p) / (gap * gap);
        p = (kc * kc - p) / gap;
        a = (a - b) / gap;
        b = a * p - pole;
    }
    double root = std::sqrt(p), m = 1, n = std::abs(kc);
    b /= root;
    for (int round = 0; round < mostRounds; ++round) {
        const bool last = std::abs(m - n) <= meansAgree * m;
        const double product = m * n, nextA = a + b / root;
        b = 2 * (b + a * product / root);
        a = nextA;
        root += product / root;
        m += n;
        n = 2 * std::sqrt(product);
        if (last) break;
    }
    return std::numbers::pi / 2 * (b + a * m) / (m * (m + root));
}
