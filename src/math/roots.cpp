#include "math/roots.h"

#include "math/diagnostics.h"
#include "math/rotation.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {

constexpr int mostIterations = 100;
constexpr int mostHalvings = 40;
constexpr double noStep = HUGE_VAL;  // too long ever to be taken

struct Sample {
    double x = 0, value = 0, slope = 0;
};

// The step from `best` to where the secant, or the inverse parabola through three different
// points, meets 0. None when it would leave the bracket or doesn't converge faster than halving.
std::optional<double> interpolatedStep(const Sample& previous, const Sample& best,
                                       const Sample& opposite, double tolerance, double olderStep) {
    const double half = (opposite.x - best.x) / 2, s = best.value / previous.value;
    double numerator = 2 * half * s, denominator = 1 - s;
    if (previous.x != opposite.x) {
        const double q = previous.value / opposite.value, r = best.value / opposite.value;
        numerator = s * (2 * half * q * (q - r) - (best.x - previous.x) * (r - 1));
        denominator = (q - 1) * (r - 1) * (s - 1);
    }
    if (numerator > 0) denominator = -denominator;
    numerator = std::abs(numerator);
    const double room = 3 * half * denominator - std::abs(tolerance * denominator);
    if (2 * numerator < std::min(room, std::abs(olderStep * denominator)))
        return numerator / denominator;
    return {};
}

// An interval around a minimum, with the three lowest samples so far.
struct MinimumSearch {
    double low = 0, high = 0, relativeTolerance = 0;
    Sample best, second, third;
    double step = 0, olderStep = 0;

    MinimumSearch(double end1, double end2, double tolerance, const Sample& first)
        : low(std::min(end1, end2)),
          high(std::max(end1, end2)),
          relativeTolerance(tolerance),
          best(first),
          second(first),
          third(first) {}

    double middle() const { return (low + high) / 2; }
    double tolerance() const { return relativeTolerance * std::abs(best.x) + 1e-10; }
    bool converged() const {
        return std::abs(best.x - middle()) <= 2 * tolerance() - (high - low) / 2;
    }
    bool holds(double offset) const { return best.x + offset > low && best.x + offset < high; }
    Minimum result() const { return {best.x, best.value}; }

    // Takes the proposed step when it is short enough to converge, else the share of a side.
    double nextPoint(double proposed, bool upperSide, double share) {
        const double least = tolerance();
        if (std::abs(olderStep) > least && std::abs(proposed) < std::abs(olderStep) / 2) {
            olderStep = step;
            const double x = best.x + proposed;
            const bool atAnEnd = x - low < 2 * least || high - x < 2 * least;
            step = atAnEnd ? std::copysign(least, middle() - best.x) : proposed;
        } else {
            olderStep = (upperSide ? high : low) - best.x;
            step = share * olderStep;
        }
        return best.x + (std::abs(step) >= least ? step : std::copysign(least, step));
    }

    void add(const Sample& sample) {
        if (sample.value <= best.value) {
            (sample.x >= best.x ? low : high) = best.x;
            third = second;
            second = best;
            best = sample;
            return;
        }
        (sample.x < best.x ? low : high) = sample.x;
        if (sample.value <= second.value || second.x == best.x) {
            third = second;
            second = sample;
        } else if (sample.value <= third.value || third.x == best.x || third.x == second.x) {
            third = sample;
        }
    }
};

double stepToVertex(const MinimumSearch& search) {
    const double toSecond = search.best.x - search.second.x,
                 toThird = search.best.x - search.third.x;
    const double r = toSecond * (search.best.value - search.third.value);
    const double q = toThird * (search.best.value - search.second.value);
    const double step = (toSecond * r - toThird * q) / (2 * (q - r));  // not finite: no parabola
    return search.holds(step) ? step : noStep;
}

// The shorter of the two secant steps on the slope that go downhill and stay in the interval.
double stepToLevel(const MinimumSearch& search) {
    const Sample& best = search.best;
    double shortest = noStep;
    for (const Sample& other : {search.second, search.third}) {
        if (other.slope == best.slope) continue;
        const double step = (other.x - best.x) * best.slope / (best.slope - other.slope);
        if (!search.holds(step) || best.slope * step > 0) continue;
        if (std::abs(step) <= std::abs(shortest)) shortest = step;
    }
    return shortest;
}

Minimum minimiseWithSlope(const std::function<ValueAndSlope(double)>& function, double ax,
                          double bx, double cx, double tolerance, const char* caller) {
    const auto sample = [&](double x) {
        const ValueAndSlope at = function(x);
        return Sample{x, at.value, at.slope};
    };
    MinimumSearch search(ax, cx, tolerance, sample(bx));
    for (int i = 0; i < mostIterations; ++i) {
        if (search.converged()) return search.result();
        const Sample next =
            sample(search.nextPoint(stepToLevel(search), search.best.slope < 0, 0.5));
        const bool leastStep = std::abs(search.step) < search.tolerance();
        if (leastStep && next.value > search.best.value) return search.result();
        search.add(next);
    }
    mathDiagnostic("Too many iterations in subroutine %s\n", caller);
    return search.result();
}

}  // namespace

double zbrent(R1ArgFunction& function, double x1, double x2, double tolerance, bool alternate) {
    const auto sample = [&](double x) {
        return Sample{x, alternate ? function.AltValue(x) : function.Value(x)};
    };
    Sample previous = sample(x1), best = sample(x2), opposite = best;
    if (previous.value * best.value > 0) {
        mathDiagnostic("Root must be bracketed in zbrent!\n");
        return 0;
    }
    double step = 0, olderStep = 0;
    for (int i = 0; i < mostIterations; ++i) {
        if (best.value * opposite.value > 0) {
            opposite = previous;
            olderStep = step = best.x - previous.x;
        }
        if (std::abs(opposite.value) < std::abs(best.value)) {
            previous = best;
            std::swap(best, opposite);
        }
        const double least = 6e-12 * std::abs(best.x) + tolerance / 2;
        const double half = (opposite.x - best.x) / 2;
        if (std::abs(half) <= least || best.value == 0) return best.x;

        std::optional<double> proposed;
        if (std::abs(olderStep) >= least && std::abs(previous.value) > std::abs(best.value))
            proposed = interpolatedStep(previous, best, opposite, least, olderStep);
        olderStep = proposed ? step : half;
        step = proposed.value_or(half);
        previous = best;
        best = sample(best.x + (std::abs(step) > least ? step : std::copysign(least, half)));
    }
    mathDiagnostic("Error - maximum number of iterations exceeded in zbrent.\n");
    return 0;
}

double zbisection(R1ArgFunction& function, double x1, double x2, double accuracy) {
    const double first = function.Value(x1);
    if (!(first * function.Value(x2) < 0)) {
        mathDiagnostic("Error - root must be bracketed for bisection in zbisection!\n");
        return 0;
    }
    double below = first < 0 ? x1 : x2, width = first < 0 ? x2 - x1 : x1 - x2;
    for (int i = 0; i < mostHalvings; ++i) {
        width /= 2;
        const double value = function.Value(below + width);
        if (value <= 0) below += width;
        if (std::abs(width) < accuracy || value == 0) return below;
    }
    mathDiagnostic("Error - too many bisections in zbisection!\n");
    return below;
}

std::optional<double> FindRootViaNewtonRaphson(const std::function<ValueAndSlope(double)>& function,
                                               double y, double x1, double x2, double accuracy) {
    const double first = function(x1).value - y, second = function(x2).value - y;
    if ((first < 0 && second < 0) || (first > 0 && second > 0)) {
        mathDiagnostic("WARNING: Function values don't bracket 0 in FindRootViaNewtonRaphson!\n");
        return {};
    }
    double below = first <= second ? x1 : x2, above = first <= second ? x2 : x1;
    double x = (x1 + x2) / 2, step = std::abs(x2 - x1), olderStep = step;
    ValueAndSlope at = function(x);
    for (int i = 0; i < mostHalvings; ++i) {
        const double error = at.value - y;
        const bool leaves =
            ((x - above) * at.slope - error) * ((x - below) * at.slope - error) >= 0;
        const bool bisect = leaves || std::abs(2 * error) > std::abs(olderStep * at.slope);
        olderStep = step;
        step = bisect ? (above - below) / 2 : -error / at.slope;
        const double from = bisect ? below : x;
        x = from + step;
        if (x == from || std::abs(step) < accuracy) break;
        at = function(x);
        (at.value > y ? above : below) = x;
    }
    return x;
}

Minimum BRENT(R1ArgFunction& function, double ax, double bx, double cx, double tolerance) {
    constexpr double goldenSection = 0.381966;
    MinimumSearch search(ax, cx, tolerance, {bx, function.Value(bx)});
    for (int i = 0; i < mostIterations; ++i) {
        if (search.converged()) return search.result();
        const double x =
            search.nextPoint(stepToVertex(search), search.best.x < search.middle(), goldenSection);
        search.add({x, function.Value(x)});
    }
    mathDiagnostic("Too many iterations in subroutine BRENT\n");
    return search.result();
}

Minimum DBRENT(const std::function<double(double)>& f, const std::function<double(double)>& df,
               double ax, double bx, double cx, double tolerance) {
    return minimiseWithSlope(
        [&](double x) {
            return ValueAndSlope{f(x), df(x)};
        },
        ax, bx, cx, tolerance, __func__);
}

Minimum MinOfPoly(std::span<const double> coefficients, double ax, double bx, double cx,
                  double tolerance) {
    return minimiseWithSlope([&](double x) { return PolyEvalWithDerivative(coefficients, x); }, ax,
                             bx, cx, tolerance, __func__);
}

ValueAndSlope PolyEvalWithDerivative(std::span<const double> coefficients, double x) {
    ValueAndSlope at;
    for (size_t i = coefficients.size(); i-- > 0;)
        at = {at.value * x + coefficients[i], at.slope * x + at.value};
    return at;
}

double PolyDivideLinear(std::span<const double> coefficients, double x0,
                        std::span<double> quotient) {
    double remainder = 0;
    for (size_t i = coefficients.size(); i-- > 0;) {
        const double next = remainder * x0 + coefficients[i];
        quotient[i] = remainder;
        remainder = next;
    }
    return remainder;
}

std::optional<std::array<double, 2>> SolveQuadratic(double a, double b, double c) {
    const double discriminant = b * b - 4 * a * c;
    if (discriminant < 0 || a == 0) return {};
    const double middle = -b / (2 * a), half = std::sqrt(discriminant) / (2 * a);
    return std::array{middle - half, middle + half};
}

CubicRoots SolveCubic(std::span<const double, 4> coefficients) {
    if (coefficients[3] == 0) return {};
    const double a = coefficients[2] / coefficients[3], b = coefficients[1] / coefficients[3];
    const double c = coefficients[0] / coefficients[3];
    const double q = (a * a - 3 * b) / 9, r = (2 * a * a * a - 9 * a * b + 27 * c) / 54;
    const double excess = r * r - q * q * q;
    if (excess > 0) {
        const double root = std::cbrt(std::abs(r) + std::sqrt(excess)), sum = root + q / root;
        return {1, {(r >= 0 ? -sum : sum) - a / 3}};
    }
    CubicRoots roots{3, {-a / 3, -a / 3, -a / 3}};
    if (q * q * q <= 0) return roots;
    const double angle = SafeAcos(r / (q * std::sqrt(q)));
    for (size_t i = 0; i < 3; ++i)
        roots.x[i] -= 2 * std::sqrt(q) * std::cos((angle + 2 * std::numbers::pi * double(i)) / 3);
    return roots;
}
