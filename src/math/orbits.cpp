#include "math/orbits.h"

#include "math/interpolate.h"
#include "math/rotation.h"

#include <algorithm>
#include <array>
#include <numbers>

namespace {

using std::numbers::pi;

// Angles are measured at the focus, from the far end. Times are fractions of the period.
struct Ellipse {
    double major = 0, minor = 0;
    double eccentricity = std::sqrt(major * major - minor * minor);  // from the centre to the focus

    double radiusAt(double angle) const {
        return minor * minor / (major - eccentricity * std::cos(angle));
    }

    // By the area that is swept on the way there.
    double timeAt(double angle) const {
        const double radius = radiusAt(angle);
        const double eccentric = std::atan2(radius * std::sin(angle) / minor,
                                            (radius * std::cos(angle) - eccentricity) / major);
        return (eccentric + eccentricity / major * std::sin(eccentric)) / (2 * pi);
    }

    // Exact at the ends of both axes, and interpolated between them.
    std::optional<InterpolatedAngle> angleInFirstHalf(double time) const {
        const auto rateAt = [&](double radius) {
            return 2 * pi * major * minor / (radius * radius);
        };
        const double sideTime = eccentricity / (2 * pi * major) + 0.25;
        const double sideAngle = std::atan2(minor, eccentricity);
        if (time <= sideTime)
            return InterpolateAngleWithRatesGuarded(0, 0, rateAt(major + eccentricity), sideTime,
                                                    sideAngle, rateAt(major), time);
        return InterpolateAngleWithRatesGuarded(sideTime, sideAngle, rateAt(major), 0.5, pi,
                                                rateAt(major - eccentricity), time);
    }

    double angleAfter(double startAngle, double time) const {
        time += timeAt(startAngle);
        time -= std::floor(time);
        if (eccentricity == 0) return 2 * pi * time;
        const auto angle = angleInFirstHalf(std::min(time, 1 - time));
        if (!angle) return startAngle;
        return time <= 0.5 ? angle->angle : -angle->angle;
    }
};

// An inner radius of minus `never` is no wall.
DVector nearestOnShell(const DVector& p, const DVector& centre, const DVector& axis, double inner,
                       double outer, double width) {
    const DVector outward = vec3dPerpendicularToward(axis, p - centre);
    const double half = width / 2;
    double radial = vec3Dot(p - centre, outward), axial = vec3Dot(p - centre, axis);
    if (radial > inner && radial < outer && std::abs(axial) < half) {
        const int side =
            IndexOfSmallestBelow(radial - inner, outer - radial, half - axial, axial + half);
        (side < 2 ? radial : axial) = std::array{inner, outer, half, -half}[size_t(side)];
    }
    return centre + outward * BoxedValue(radial, inner, outer) +
           axis * BoxedValue(axial, -half, half);
}

}  // namespace

DVector EllipticalOrbitPosition(const DVector& focus, const DVector& major, const DVector& hint,
                                double semiAxis1, double semiAxis2, double startAngle,
                                double period, double time) {
    const Ellipse orbit{std::max(semiAxis1, semiAxis2), std::min(semiAxis1, semiAxis2)};
    const bool flat = !(orbit.minor > 0 && orbit.eccentricity < orbit.major);
    const double angle =
        flat || period == 0 ? startAngle : orbit.angleAfter(startAngle, time / period);
    const DVector across = vec3dPerpendicularToward(major, hint);
    const double radius = flat ? orbit.major : orbit.radiusAt(angle);
    return focus + (major * std::cos(angle) + across * std::sin(angle)) * radius;
}

Vector BodyOrbitPosition(const Vector& focus, double majorAngle, double minorAngle,
                         double semiAxis1, double semiAxis2, double startAngle, double period,
                         double time) {
    return vec3dToFloats(EllipticalOrbitPosition(DVector(focus),
                                                 {-std::sin(majorAngle), 0, std::cos(majorAngle)},
                                                 {std::cos(minorAngle), -std::sin(minorAngle), 0},
                                                 semiAxis1, semiAxis2, startAngle, period, time));
}

DMatrix CircularOrbitPosition(const DVector& axis, double period, double time) {
    if (period <= 0) return {{{}, {}, {}}};
    DMatrix frame = mat3dFromAxisAngle({0, 1, 0}, std::fmod(time, period) * 2 * pi / period);
    mat3dTurnAxis1Toward(frame, axis);
    return frame;
}

DMatrix InclinedCircularOrbitPosition(double inclination, double period, double time) {
    return CircularOrbitPosition(vec3dUnitInYZPlane(inclination), period, time);
}

InterpolatedAngle InterpolateAngleWithRates(double t0, double x0, double w0, double t1, double x1,
                                            double w1, double t) {
    if (t0 == t1) return {x0, x0 == x1};
    const double fraction = (t - t0) / (t1 - t0);
    const double steady = (t1 - t0) * w0, gain = (t1 - t0) * (w1 - w0), rest = x1 - x0 - steady;
    if (x0 + steady + gain / 2 == x1) return {x0 + fraction * (steady + gain * fraction / 2), true};
    if (gain == 0 || rest == 0) return {x0 + fraction * (x1 - x0), false};
    if (fraction <= 0) return {x0 + steady * fraction, true};
    return {x0 + steady * fraction + rest * std::pow(fraction, gain / rest), true};
}

std::optional<InterpolatedAngle> InterpolateAngleWithRatesGuarded(double t0, double x0, double w0,
                                                                  double t1, double x1, double w1,
                                                                  double t) {
    const bool rises = x1 > x0 && w0 > 0 && w1 > 0, falls = x1 < x0 && w0 < 0 && w1 < 0;
    if (t0 >= t1 || !(rises || falls)) return {};
    return InterpolateAngleWithRates(t0, x0, w0, t1, x1, w1, t);
}

DVector NearestPointOnRing(const DVector& p, const DVector& centre, const DVector& axis,
                           double inner, double outer, double width) {
    return nearestOnShell(p, centre, axis, inner, outer, width);
}

Vector NearestPointOnRingFloat(const Vector& p, const Vector& centre, const Vector& axis,
                               float inner, float outer, float width) {
    return vec3dToFloats(
        NearestPointOnRing(DVector(p), DVector(centre), DVector(axis), inner, outer, width));
}

DVector NearestPointOnCylinder(const DVector& p, const DVector& centre, const DVector& axis,
                               double radius, double height) {
    return nearestOnShell(p, centre, axis, -never, radius, height);
}

DVector PlanetApproachPoint(const DVector& p, const DVector& centre, const DVector& axis,
                            double inner, double outer, double thickness, double margin) {
    return nearestOnShell(p, centre, axis, margin >= inner ? -never : inner - margin,
                          outer + margin, thickness + 2 * margin);
}
