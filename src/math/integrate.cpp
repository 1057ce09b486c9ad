#include "math/integrate.h"

#include "base/notyet.h"

double TrapezoidStage(R1ArgFunction&, double, double, int, double) {
    NOT_YET();
    return {};
}

double Romberg(R1ArgFunction&, double, double) {
    NOT_YET();
    return {};
}

double GaussLegendre10(R1ArgFunction&, double, double) {
    NOT_YET();
    return {};
}

double EllipticIntegralE2(double, double, double, double) {
    NOT_YET();
    return {};
}

double EllipticIntegralComplete(double, double, double, double) {
    NOT_YET();
    return {};
}
