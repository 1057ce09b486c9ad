#include "math/orbits.h"

#include "base/notyet.h"

DVector EllipticalOrbitPosition(const DVector&, const DVector&, const DVector&, double, double,
                                double, double, double) {
    NOT_YET();
    return {};
}

Vector BodyOrbitPosition(const Vector&, double, double, double, double, double, double, double) {
    NOT_YET();
    return {};
}

DMatrix CircularOrbitPosition(const DVector&, double, double) {
    NOT_YET();
    return {};
}

DMatrix InclinedCircularOrbitPosition(double, double, double) {
    NOT_YET();
    return {};
}

InterpolatedAngle InterpolateAngleWithRates(double, double, double, double, double, double,
                                            double) {
    NOT_YET();
    return {};
}

std::optional<InterpolatedAngle> InterpolateAngleWithRatesGuarded(double, double, double, double,
                                                                  double, double, double) {
    NOT_YET();
    return {};
}

DVector NearestPointOnRing(const DVector&, const DVector&, const DVector&, double, double, double) {
    NOT_YET();
    return {};
}

Vector NearestPointOnRingFloat(const Vector&, const Vector&, const Vector&, float, float, float) {
    NOT_YET();
    return {};
}

DVector NearestPointOnCylinder(const DVector&, const DVector&, const DVector&, double, double) {
    NOT_YET();
    return {};
}

DVector PlanetApproachPoint(const DVector&, const DVector&, const DVector&, double, double, double,
                            double) {
    NOT_YET();
    return {};
}
