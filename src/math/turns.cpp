#include "math/turns.h"

#include "math/diagnostics.h"
#include "math/interpolate.h"
#include "math/profiles.h"
#include "math/roots.h"
#include "math/rotation.h"

#include <numbers>

namespace {

using std::numbers::pi;

// The part of a turn in which the rate grows evenly, by the series of the Fresnel integrals.
TurnOffset spiralOffset(double speed, double time, double angle) {
    constexpr double cosineSeries[] = {1, -1 / 10.0, 1 / 216.0, -1 / 9360.0, 1 / 685440.0};
    constexpr double sineSeries[] = {1 / 3.0, -1 / 42.0, 1 / 1320.0, -1 / 75600.0, 1 / 6894720.0};
    return {speed * time * PolyEvalWithDerivative(cosineSeries, angle * angle).value,
            speed * time * angle * PolyEvalWithDerivative(sineSeries, angle * angle).value, time};
}

// A target as seen from the axis of the present circle.
struct Bearing {
    DVector side;
    double abeam = 0, ahead = 0, distanceSquared = 0;
};

Bearing bearingOf(const DVector& position, const DVector& heading, const DVector& target) {
    const DVector offset = target - position, side = vec3dPerpendicularToward(heading, offset);
    return {side, vec3Dot(side, offset), vec3Dot(heading, offset), vec3dLengthSquared(offset)};
}

bool circlesOverlap(const Bearing& at, double radius) {
    return 4 * radius * radius > at.ahead * at.ahead + (radius - at.abeam) * (radius - at.abeam);
}

double firstTurnAngle(const Bearing& at, double radius) {
    return 2 * std::atan2(2 * at.ahead * radius, at.distanceSquared - radius * radius);
}

}  // namespace

TurnOffset ClothoidTurnOffset(double speed, double maxRate, double turnAcceleration, double angle) {
    if (turnAcceleration <= 0 || maxRate <= 0) return {never, never, never};
    const double unlimited = std::sqrt(2 * std::max(angle, 0.0) / turnAcceleration);
    const double rampTime = maxRate / turnAcceleration;
    if (unlimited < rampTime) return spiralOffset(speed, unlimited, angle);

    const double rampAngle = maxRate * rampTime / 2, radius = speed / maxRate;
    const TurnOffset ramp = spiralOffset(speed, rampTime, rampAngle);
    return {ramp.forward + radius * (std::sin(angle) - std::sin(rampAngle)),
            ramp.sideways + radius * (std::cos(rampAngle) - std::cos(angle)),
            rampTime + (angle - rampAngle) / maxRate};
}

SubmunitionFlight SubmunitionTrajectory(double vMax, double accel, double wMax, double alpha) {
    constexpr double dt = 0.05;
    constexpr int mostSteps = 10000;
    if (vMax <= 0 || accel <= 0 || wMax <= 0 || alpha <= 0) {
        mathDiagnostic(
            "ERROR: Some non-positive value given to submunition: vmax %f accel %f "
            "wmax %f alpha %f\n",
            vMax, accel, wMax, alpha);
        return {never, never};
    }
    const double stride = std::min(dt * accel, vMax);
    double fromStraightDown = -pi, range = 0, height = 0;
    for (int step = 0; step < mostSteps; ++step) {
        fromStraightDown = PositionTimeDtFromNowForStepDown(fromStraightDown, dt, 0, wMax, alpha);
        range -= stride * std::sin(fromStraightDown);
        height -= stride * std::cos(fromStraightDown);
        if (height < 0) return {range, dt * step};
    }
    return {range, never};
}

DVector OffsetTowardPerpendicular(const DVector& point, const DVector& direction, double distance,
                                  const DVector& target) {
    return point + vec3dPerpendicularToward(direction, target - point) * distance;
}

HalfAngleTurn TurnCircleGeometry(const DVector& point, const DVector& centre, const DVector& axis,
                                 double radius) {
    DVector outward = point - centre;
    const double distance = dvectorNormalize(outward);
    const double half = distance < radius ? SafeAcos(distance / radius) : 0;
    const DVector direction = vec3dRotateAboutAxis(outward, axis, half);
    return {direction, centre + direction * (radius / 2), 2 * half};
}

std::optional<TurnCircle> TurnCircleThroughPoint(const DVector& a, const DVector& b,
                                                 const DVector& heading) {
    constexpr double straightAhead = 0.999;
    DVector chord = b - a;
    const double length = dvectorNormalize(chord);
    const DVector outward = vec3dPerpendicularToward(heading, chord);
    const double across = vec3Dot(outward, chord);
    if (vec3Dot(heading, chord) >= straightAhead || across < 1e-12) return {};
    const double radius = length / 2 / across;
    return TurnCircle{b - outward * radius, vec3Normalized(vec3Cross(chord, heading)), radius};
}

std::optional<DVector> CommonTangentDirection(const DVector& centre1, const DVector& centre2,
                                              double radius1, double radius2, const DVector& axis) {
    const double sense = radius1 > radius2 ? -1 : 1, excess = std::abs(radius1 - radius2);
    DVector toSmaller = (centre1 - centre2) * sense;
    const double distance = dvectorNormalize(toSmaller);
    if (excess > distance || distance == 0) return {};
    return vec3dRotateAboutAxis(toSmaller, axis, sense * SafeAcos(excess / distance));
}

double RateDecayRoot(double k1, double k0, double x) { return std::sqrt(std::exp(-x) * k1 + k0); }

std::optional<OrbitAttackPaths> OrbitAttackPathSolver(const DVector& position,
                                                      const DVector& heading, double radius,
                                                      const DVector& target) {
    const Bearing at = bearingOf(position, heading, target);
    if (at.abeam < radius || std::abs(at.ahead) > radius || !circlesOverlap(at, radius)) return {};
    const double angle = firstTurnAngle(at, radius);
    if (std::abs(radius * std::sin(angle)) < std::abs(at.ahead)) return {};
    const double reach = radius + std::sqrt((radius + at.ahead) * (radius - at.ahead));
    if (reach * reach + radius * radius < at.abeam * at.abeam) return {};
    if (at.abeam == radius && at.ahead == 0)
        return OrbitAttackPaths{{{{target, position, heading}, {target, position, -heading}}},
                                angle};

    const double lambda =
        (at.distanceSquared - radius * radius) / (2 * radius * (std::cos(angle) + 1));
    const double tilt = SafeAcos((lambda * std::cos(angle) + radius) / at.abeam);
    const auto path = [&](double sense) {
        const DVector outward = vec3dRotateAboutAxis(at.side, heading, sense * tilt);
        const DVector touching = position + outward * radius;
        return OrbitAttackPaths::Path{
            touching, touching + vec3dRotateToward(outward, heading, angle) * radius,
            vec3dRotateToward(heading, outward, -angle) * -sense};
    };
    return OrbitAttackPaths{{path(1), path(-1)}, angle};
}

std::optional<std::array<OrbitAttackPath2, 2>> OrbitAttackPathSolver2(const DVector& position,
                                                                      const DVector& heading,
                                                                      double radius,
                                                                      const DVector& target) {
    const Bearing at = bearingOf(position, heading, target);
    if (at.abeam <= radius) return {};
    if (circlesOverlap(at, radius) &&
        std::abs(radius * std::sin(firstTurnAngle(at, radius))) >= std::abs(at.ahead))
        return {};
    const double tilt = SafeAsin(radius / at.abeam);
    const double gap = std::sqrt(at.abeam * at.abeam - radius * radius) - radius;
    const double beta = std::atan2(at.ahead, gap);
    const auto path = [&](double sense) {
        const DVector axis = vec3dRotateAboutAxis(at.side, heading, sense * tilt);
        return OrbitAttackPath2{
            position + at.side * at.abeam - axis * gap, axis,
            position + (heading * std::sin(beta) + axis * (1 + std::cos(beta))) * radius,
            vec3dRotateToward(heading, axis, -beta) * -sense};
    };
    return std::array{path(1), path(-1)};
}

std::optional<OrbitAttackSpirals> OrbitAttackPathSolver3(const DVector& position,
                                                         const DVector& heading, double radius,
                                                         const DVector& target,
                                                         const DVector& hint) {
    const Bearing at = bearingOf(position, heading, target);
    if (at.abeam > radius) return {};
    const DVector side = at.abeam == 0 ? vec3dPerpendicularToward(heading, hint) : at.side;
    const DVector across = vec3Cross(heading, side), abeam = position + heading * at.ahead;
    const double half = at.abeam == radius ? 0 : SafeAcos(at.abeam / radius);
    const double cosine = std::cos(half), sine = std::sin(half);
    return OrbitAttackSpirals{{abeam + (side * cosine + across * sine) * (radius / 2),
                               abeam + (side * cosine - across * sine) * (radius / 2)},
                              {side * sine + across * cosine, side * sine - across * cosine},
                              2 * half,
                              std::atan2(at.ahead * std::exp(-half), radius)};
}

int ArcSolutionCheck(const DVector& position, const DVector& heading, double radius,
                     const DVector& target, const OrbitAttackPaths& solution) {
    const auto isRadius = [&](const DVector& v, double tolerance) {
        return std::abs(vec3dLength(v) - radius) <= tolerance * radius;
    };
    const auto areAt = [](const DVector& a, const DVector& b, double angle) {
        const double between = std::atan2(vec3dLength(vec3Cross(a, b)), vec3Dot(a, b));
        return std::abs(between - std::abs(angle)) <= 1e-4;
    };
    const auto agree = [](const DVector& a, const DVector& b) {
        return std::abs(vec3Dot(a, vec3Normalized(b))) >= 0.999999;
    };
    int number = 0;
    for (const auto& [touchingPoint, centre, axis] : solution.paths) {
        const DVector first = touchingPoint - position, second = centre - touchingPoint;
        const DVector tangent = vec3Cross(heading, first);
        for (const bool holds :
             {isRadius(first, 1e-7), areAt(first, heading, pi / 2), isRadius(second, 1e-6),
              areAt(first, second, solution.angle) || centre == position,
              isRadius(target - centre, 1e-6), areAt(axis, target - centre, pi / 2),
              agree(axis, vec3Cross(tangent, second))}) {
            ++number;
            if (!holds) return number;
        }
    }
    const DVector mirrored = solution.paths[0].centre - solution.paths[1].centre;
    const bool mirrors = vec3dLength(mirrored) == 0 || areAt(mirrored, target - position, pi / 2);
    return mirrors ? 0 : number + 1;
}
