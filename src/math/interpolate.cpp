#include "math/interpolate.h"

#include "base/notyet.h"

double InterpolateClamped(double, double, double, double, double) {
    NOT_YET();
    return {};
}

double InverseInterpolateClamped(double, double, double) {
    NOT_YET();
    return {};
}

int IndexOfSmallest(double, double, double) {
    NOT_YET();
    return {};
}

int IndexOfSmallestBelow(double, double, double, double) {
    NOT_YET();
    return {};
}

int argMax3AtLeast(double, double, double, double) {
    NOT_YET();
    return {};
}

std::optional<double> interpolate(double, double, double, double, double, double, double) {
    NOT_YET();
    return {};
}

std::vector<double> spline(std::span<const double>, std::span<const double>, double, double) {
    NOT_YET();
    return {};
}

std::optional<double> splint(std::span<const double>, std::span<const double>,
                             std::span<const double>, double) {
    NOT_YET();
    return {};
}

std::optional<Estimate> polint_for_romberg(std::span<const double>, std::span<const double>,
                                           double) {
    NOT_YET();
    return {};
}
