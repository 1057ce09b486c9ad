#include "math/interpolate.h"

#include "math/diagnostics.h"

#include <array>
#include <cmath>

double InterpolateClamped(double x0, double y0, double x1, double y1, double x) {
    if (x0 > x1) return InterpolateClamped(x1, y1, x0, y0, x);
    if (x <= x0) return y0;
    if (x >= x1) return y1;
    return y0 + (x - x0) * (y1 - y0) / (x1 - x0);
}

double InverseInterpolateClamped(double x, double a, double b) {
    if (a == b) return x <= b ? 1 : 0;
    return std::clamp((x - a) / (b - a), 0.0, 1.0);
}

int IndexOfSmallest(double a, double b, double c) { return a <= b && a <= c ? 0 : b <= c ? 1 : 2; }
int IndexOfSmallestBelow(double a, double b, double c, double limit) {
    return std::min({a, b, c}) <= limit ? IndexOfSmallest(a, b, c) : 3;
}
int argMax3AtLeast(double limit, double a, double b, double c) {
    return IndexOfSmallestBelow(-a, -b, -c, -limit);
}

std::optional<double> interpolate(double x0, double y0, double slope0, double x1, double y1,
                                  double slope1, double x) {
    if (x0 >= x1) {
        mathDiagnostic("Error : invalid x-values for function interpolate!\n");
        return {};
    }
    const double length = x1 - x0, u = x - x1, w = x - x0;
    return (u * u * (y0 + (slope0 + 2 * y0 / length) * w) +
            w * w * (y1 + (slope1 - 2 * y1 / length) * u)) /
           (length * length);
}

std::vector<double> spline(std::span<const double> x, std::span<const double> y, double firstSlope,
                           double lastSlope) {
    const size_t count = x.size();
    std::vector<double> curvature(count);
    if (count < 2) return curvature;
    const auto width = [&](size_t i) { return x[i + 1] - x[i]; };
    const auto chord = [&](size_t i) { return (y[i + 1] - y[i]) / width(i); };

    // Elimination leaves curvature[i] = factor[i] * curvature[i + 1] + rest[i].
    std::vector<double> factor(count), rest(count);
    if (firstSlope < never) {
        factor[0] = -0.5;
        rest[0] = 3 / width(0) * (chord(0) - firstSlope);
    }
    for (size_t i = 1; i + 1 < count; ++i) {
        const double diagonal = 2 * (width(i - 1) + width(i)) + width(i - 1) * factor[i - 1];
        factor[i] = -width(i) / diagonal;
        rest[i] = (6 * (chord(i) - chord(i - 1)) - width(i - 1) * rest[i - 1]) / diagonal;
    }
    if (const size_t i = count - 2; lastSlope < never)
        curvature.back() = (6 / width(i) * (lastSlope - chord(i)) - rest[i]) / (2 + factor[i]);
    for (size_t i = count - 1; i-- > 0;) curvature[i] = factor[i] * curvature[i + 1] + rest[i];
    return curvature;
}

std::optional<double> splint(std::span<const double> xs, std::span<const double> ys,
                             std::span<const double> secondDerivatives, double x) {
    if (xs.size() < 2) return {};
    const size_t high = size_t(std::upper_bound(xs.begin() + 1, xs.end() - 1, x) - xs.begin());
    const size_t low = high - 1;
    const double width = xs[high] - xs[low];
    if (width == 0) {
        mathDiagnostic("Error - 0-length subinterval in function splint!\n");
        return {};
    }
    const auto share = [&](size_t end, double weight) {
        return weight *
               (ys[end] + (weight * weight - 1) * secondDerivatives[end] * width * width / 6);
    };
    return share(low, (xs[high] - x) / width) + share(high, (x - xs[low]) / width);
}

std::optional<Estimate> polint_for_romberg(std::span<const double> xs, std::span<const double> ys,
                                           double x) {
    // Entry i of order k: the polynomial through the points i to i + k.
    std::array<double, 8> tableau{};
    const size_t count = xs.size();
    if (count == 0) return {};
    if (count > tableau.size()) {
        mathDiagnostic("n too large for polint_for_romberg!\n");
        return {};
    }
    std::ranges::copy(ys.first(count), tableau.begin());

    // The estimate begins at the nearest point and takes in neighbours toward the table's middle.
    const auto distance = [x](double at) { return std::abs(x - at); };
    size_t first = size_t(std::ranges::min_element(xs, {}, distance) - xs.begin());
    Estimate estimate{ys[first], 0};
    for (size_t order = 1; order < count; ++order) {
        for (size_t i = 0; i + order < count; ++i) {
            const double span = xs[i + order] - xs[i];
            if (span == 0) {
                mathDiagnostic("Error in routine POLINT\n");
                return {};
            }
            tableau[i] += (tableau[i + 1] - tableau[i]) * (x - xs[i]) / span;
        }
        if (2 * first >= count - order) --first;
        estimate = {tableau[first], tableau[first] - estimate.value};
    }
    return estimate;
}
