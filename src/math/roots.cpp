#include "math/roots.h"

#include "base/notyet.h"

double zbrent(R1ArgFunction&, double, double, double, bool) {
    NOT_YET();
    return {};
}

double zbisection(R1ArgFunction&, double, double, double) {
    NOT_YET();
    return {};
}

std::optional<double> FindRootViaNewtonRaphson(const std::function<ValueAndSlope(double)>&, double,
                                               double, double, double) {
    NOT_YET();
    return {};
}

Minimum BRENT(R1ArgFunction&, double, double, double, double) {
    NOT_YET();
    return {};
}

Minimum DBRENT(const std::function<double(double)>&, const std::function<double(double)>&, double,
               double, double, double) {
    NOT_YET();
    return {};
}

Minimum MinOfPoly(std::span<const double>, double, double, double, double) {
    NOT_YET();
    return {};
}

ValueAndSlope PolyEvalWithDerivative(std::span<const double>, double) {
    NOT_YET();
    return {};
}

double PolyDivideLinear(std::span<const double>, double, std::span<double>) {
    NOT_YET();
    return {};
}

std::optional<std::array<double, 2>> SolveQuadratic(double, double, double) {
    NOT_YET();
    return {};
}

CubicRoots SolveCubic(std::span<const double, 4>) {
    NOT_YET();
    return {};
}
