// Roots and minima of functions of one variable.
//
// Nothing here throws. A search that fails says so on the debug print and gives a neutral result.
#pragma once

#include <array>
#include <functional>
#include <optional>
#include <span>

struct ValueAndSlope {
    double value = 0, slope = 0;
};

// A function f of one variable, and optionally a second one, g, of the same object.
class R1ArgFunction {
public:
    virtual ~R1ArgFunction() = default;
    virtual double Value(double x) = 0;
    virtual double AltValue(double) { return 0; }
    virtual double Derivative(double x) = 0;
    virtual double AltDerivative(double) { return 0; }
    virtual ValueAndSlope ValueAndDerivative(double x) { return {Value(x), Derivative(x)}; }
    virtual ValueAndSlope AltValueAndDerivative(double) { return {}; }
};

// t^4 + A t^3 + B t - 1. Its root in [0, 1] gives the point of an ellipse nearest to another.
class QuarticForEllipsePtProblem final : public R1ArgFunction {
public:
    QuarticForEllipsePtProblem(double linear, double cubic) : B(linear), A(cubic) {}
    double Value(double t) override { return t * (t * (t * (t + A)) + B) - 1; }
    double Derivative(double t) override { return t * (t * (3 * A + 4 * t)) + B; }

private:
    double B, A;
};

// Both give 0 when x1 and x2 don't bracket a root. With `alternate` the root is that of AltValue.
double zbrent(R1ArgFunction& function, double x1, double x2, double tolerance,
              bool alternate = false);
double zbisection(R1ArgFunction& function, double x1, double x2, double accuracy);
// Where the function has the value y; nothing when that isn't bracketed.
std::optional<double> FindRootViaNewtonRaphson(const std::function<ValueAndSlope(double)>& function,
                                               double y, double x1, double x2, double accuracy);

// bx lies between ax and cx, and the function is lower there than at both.
struct Minimum {
    double x = 0, value = 0;
};
Minimum BRENT(R1ArgFunction& function, double ax, double bx, double cx, double tolerance);
Minimum DBRENT(const std::function<double(double)>& f, const std::function<double(double)>& df,
               double ax, double bx, double cx, double tolerance);

// Coefficients begin with the constant one.
Minimum MinOfPoly(std::span<const double> coefficients, double ax, double bx, double cx,
                  double tolerance);
ValueAndSlope PolyEvalWithDerivative(std::span<const double> coefficients, double x);
// Divides by (x - x0) and returns the remainder. The quotient is as long as the coefficients.
double PolyDivideLinear(std::span<const double> coefficients, double x0,
                        std::span<double> quotient);

std::optional<std::array<double, 2>> SolveQuadratic(double a, double b, double c);

struct CubicRoots {
    int count = -1;  // 1 or 3; -1: the polynomial is no cubic
    std::array<double, 3> x{};
};
CubicRoots SolveCubic(std::span<const double, 4> coefficients);
