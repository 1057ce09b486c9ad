// Clamps, choices among three numbers, and interpolation.
#pragma once

#include <algorithm>
#include <optional>
#include <span>
#include <vector>

constexpr double never = 1e30;  // a time or distance that is not reached

// Linear between the two points, which may come in either order; level beyond them.
double InterpolateClamped(double x0, double y0, double x1, double y1, double x);
double InverseInterpolateClamped(double x, double a, double b);  // 0 at a, 1 at b

// The bounds may come in either order.
constexpr double BoxedValue(double x, double bound1, double bound2) {
    return std::clamp(x, std::min(bound1, bound2), std::max(bound1, bound2));
}
constexpr double median3(double a, double b, double c) { return BoxedValue(a, b, c); }
constexpr double max3(double a, double b, double c) { return std::max({a, b, c}); }

// Of equal numbers the first wins. 3: none of them meets the limit.
int IndexOfSmallest(double a, double b, double c);
int IndexOfSmallestBelow(double a, double b, double c, double limit);
inline int argMax3(double a, double b, double c) { return IndexOfSmallest(-a, -b, -c); }
int argMax3AtLeast(double limit, double a, double b, double c);

// The cubic with these values and slopes; nothing unless x0 < x1.
std::optional<double> interpolate(double x0, double y0, double slope0, double x1, double y1,
                                  double slope1, double x);

// The second derivatives of the cubic spline through the points. An end whose slope is 1e30 or
// more is left free.
std::vector<double> spline(std::span<const double> x, std::span<const double> y, double firstSlope,
                           double lastSlope);
// The spline's value; nothing in an interval of no length.
std::optional<double> splint(std::span<const double> xs, std::span<const double> ys,
                             std::span<const double> secondDerivatives, double x);

// The polynomial through up to 8 points at x; nothing for more, or for two of the same abscissa.
struct Estimate {
    double value = 0, error = 0;
};
std::optional<Estimate> polint_for_romberg(std::span<const double> xs, std::span<const double> ys,
                                           double x);
