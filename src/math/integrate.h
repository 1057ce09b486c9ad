// Definite integrals: of any function's Value, and the elliptic ones. Only fly curves need them,
// which no ship flies at present.
#pragma once

class R1ArgFunction;

// The trapezoidal rule with 2^(stage - 1) intervals, refined from the result of the stage before.
// Stage 1 doesn't read that.
double TrapezoidStage(R1ArgFunction& function, double a, double b, int stage, double previous);
double Romberg(R1ArgFunction& function, double a, double b);  // to a relative 1e-6
double GaussLegendre10(R1ArgFunction& function, double a, double b);

// The integral from 0 to x of (a + b t^2) / ((1 + t^2) sqrt((1 + t^2) (1 + kc^2 t^2))).
double EllipticIntegralE2(double x, double kc, double a, double b);
// The integral from 0 to infinity of (a + b t^2) / ((1 + p t^2) sqrt((1 + t^2) (1 + kc^2 t^2))).
double EllipticIntegralComplete(double kc, double p, double a, double b);
