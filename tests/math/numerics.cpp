#include "math/integrate.h"
#include "math/interpolate.h"
#include "math/roots.h"

#include <cmath>
#include <gtest/gtest.h>
#include <numbers>

namespace {

using std::numbers::pi;

struct Counted final : R1ArgFunction {
    explicit Counted(std::function<double(double)> given) : f(std::move(given)) {}
    double Value(double x) override { return ++calls, f(x); }
    double Derivative(double) override { return 0; }
    std::function<double(double)> f;
    int calls = 0;
};

TEST(Roots, AreFoundWhenBracketed) {
    Counted f([](double x) { return std::cos(x) - x; });
    const double root = 0.7390851332151607;
    EXPECT_NEAR(zbrent(f, 0, 2, 1e-12), root, 1e-11);
    EXPECT_LT(f.calls, 12) << "no faster than halving";
    EXPECT_NEAR(zbisection(f, 2, 0, 1e-9), root, 1e-8);
    EXPECT_EQ(zbrent(f, 1, 2, 1e-12), 0);
    EXPECT_EQ(zbisection(f, 1, 2, 1e-9), 0);
    EXPECT_EQ(zbrent(f, 1, 2, 1e-12, true), 2);

    const auto cube = [](double x) { return ValueAndSlope{x * x * x, 3 * x * x}; };
    EXPECT_NEAR(*FindRootViaNewtonRaphson(cube, 8, 5, -5, 1e-12), 2, 1e-10);
    EXPECT_FALSE(FindRootViaNewtonRaphson(cube, 8, 3, 5, 1e-12));
}

TEST(Roots, OfPolynomials) {
    const CubicRoots three = SolveCubic(std::array{-6.0, 11.0, -6.0, 1.0});
    ASSERT_EQ(three.count, 3);
    for (size_t i = 0; i < 3; ++i) EXPECT_NEAR(three.x[i], (std::array{1, 3, 2}[i]), 1e-12);
    EXPECT_NEAR(SolveCubic(std::array{-10.0, 1.0, 0.0, 1.0}).x[0], 2, 1e-12);
    EXPECT_EQ(SolveCubic(std::array{-1.0, 3.0, -3.0, 1.0}).x, (std::array{1.0, 1.0, 1.0}));
    EXPECT_EQ(SolveCubic(std::array{1.0, 1.0, 1.0, 0.0}).count, -1);
    EXPECT_EQ(SolveQuadratic(1, -3, 2), (std::array{1.0, 2.0}));
    EXPECT_FALSE(SolveQuadratic(1, 0, 2));
}

TEST(Minima, AreFoundWithAndWithoutTheSlope) {
    Counted f([](double x) { return std::cos(x); });
    EXPECT_NEAR(BRENT(f, 5, 2.5, 1, 1e-8).x, pi, 1e-6);
    EXPECT_LT(f.calls, 20) << "no faster than the golden section";
    EXPECT_NEAR(DBRENT(
                    f.f, [](double x) { return -std::sin(x); }, 1, 2.5, 5, 1e-8)
                    .x,
                pi, 1e-6);
    const Minimum least = MinOfPoly(std::array{0.0, -3.0, 0.0, 1.0}, 0, 0.7, 3, 1e-9);
    EXPECT_NEAR(least.x, 1, 1e-7);
    EXPECT_NEAR(least.value, -2, 1e-12);
}

TEST(Interpolation, ClampsInEitherOrder) {
    EXPECT_EQ(InterpolateClamped(10, 1, 0, 0, 5), 0.5);
    EXPECT_EQ(InterpolateClamped(10, 1, 0, 0, 20), 1);
    EXPECT_EQ(InterpolateClamped(2, 7, 2, 9, 2), 7);
    EXPECT_EQ(InverseInterpolateClamped(2, 10, 0), 0.8);
    EXPECT_EQ(InverseInterpolateClamped(3, 3, 3), 1);
    EXPECT_EQ(argMax3AtLeast(1, 1, 2, 2), 1);
    EXPECT_EQ(argMax3AtLeast(3, 1, 2, 2), 3);
}

TEST(Interpolation, ReproducesACubic) {
    const std::array xs{-1.0, 0.5, 1.0, 3.0}, ys{-1.0, 0.125, 1.0, 27.0};
    const std::vector<double> curvature = spline(xs, ys, 3, 27);
    for (const double x : {-0.5, 0.6, 2.0, 3.0}) {
        EXPECT_NEAR(*splint(xs, ys, curvature, x), x * x * x, 1e-12);
        EXPECT_NEAR(polint_for_romberg(xs, ys, x)->value, x * x * x, 1e-12);
        EXPECT_NEAR(*interpolate(-1, -1, 3, 3, 27, 27, x), x * x * x, 1e-12);
    }
    EXPECT_EQ(spline(xs, ys, never, never).back(), 0);
    EXPECT_FALSE(polint_for_romberg(std::array{1.0, 1.0}, ys, 0));
}

TEST(Integrals, AgreeWithClosedForms) {
    Counted sine([](double x) { return std::sin(x); });
    EXPECT_NEAR(Romberg(sine, 0, pi), 2, 1e-6);
    EXPECT_LE(sine.calls, 33);
    EXPECT_NEAR(GaussLegendre10(sine, 0, pi), 2, 1e-7);
}

TEST(Integrals, EllipticOnesAgreeWithQuadrature) {
    for (const double kc : {0.2, 0.7, 1.0, 3.0}) {
        const auto integral = [&](double p, double upTo) {
            Counted f([&](double angle) {
                const double s = std::pow(std::sin(angle), 2), c = 1 - s;
                return (2 * c + 0.5 * s) / ((c + p * s) * std::sqrt(c + kc * kc * s));
            });
            return Romberg(f, 0, upTo);
        };
        for (const double x : {-0.3, 1.0, 20.0})
            EXPECT_NEAR(EllipticIntegralE2(x, kc, 2, 0.5), integral(1, std::atan(x)), 1e-4) << kc;
        EXPECT_NEAR(EllipticIntegralComplete(kc, 0.6, 2, 0.5), integral(0.6, pi / 2), 1e-4) << kc;
        // With b = a p the pole cancels.
        EXPECT_NEAR(EllipticIntegralComplete(kc, -2, 1, -2), EllipticIntegralComplete(kc, 1, 1, 1),
                    1e-8);
    }
}

}  // namespace
