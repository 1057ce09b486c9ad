#include "math/geometry.h"

#include "math/diagnostics.h"
#include "math/interpolate.h"
#include "math/roots.h"
#include "math/rotation.h"

#include <algorithm>

namespace {

// Rounding may have taken a difference of squares below 0.
double safeRoot(double square) { return std::sqrt(std::max(square, 0.0)); }

DVector closestOnSegment(const DVector& a, const DVector& b, const DVector& p) {
    const DVector along = b - a;
    const double foot = vec3Dot(p - a, along);
    if (foot <= 0) return a;
    if (vec3Dot(p - b, along) >= 0) return b;
    return a + along * (foot / vec3dLengthSquared(along));
}

ClosestPoints pairOf(const DVector& first, const DVector& second) {
    return {first, second, vec3dLength(second - first)};
}

void findNearestOnEllipse(double a, double b, double x, double y, EllipsePoints& found) {
    if (x == 0) {
        found.y1 = y > 0 ? b : -b;
    } else if (y == 0 || b == 0) {
        found.x1 = b == 0 ? std::clamp(x, -a, a) : x > 0 ? a : -a;
    } else {
        const double k = a * a - b * b, along = a * std::abs(x), across = b * std::abs(y);
        QuarticForEllipsePtProblem quartic(2 * (along - k) / across, 2 * (along + k) / across);
        // At 1 it is 4 along / across, but next to the minor axis that is lost in rounding.
        const double t = quartic.Value(1) > 0 ? zbrent(quartic, 0, 1, 1e-15) : 1;
        found.x1 = std::copysign(a * (1 - t * t) / (1 + t * t), x);
        found.y1 = std::copysign(2 * b * t / (1 + t * t), y);
    }
}

// The cosines of all stationary points are the roots of a quartic, and one of them is known.
void findSecondOnEllipse(double a, double b, double x, double y, EllipsePoints& found) {
    const double k = a * a - b * b, ax = a * x, by = b * y;
    if (a == 0) return;
    const std::array<double, 5> quartic{-ax * ax, 2 * k * ax, ax * ax + by * by - k * k,
                                        -2 * k * ax, k * k};
    std::array<double, 5> rest;
    PolyDivideLinear(quartic, found.x1 / a, rest);
    const CubicRoots roots = SolveCubic(std::span(rest).first<4>());
    if (roots.count < 2) return;
    double cosine = median3(roots.x[0], roots.x[1], roots.x[2]);
    if (std::abs(cosine) > 1)
        mathDiagnostic("cqb too big (%f) in FindPointsOnEllipseMinDistanceFromPoint!\n", cosine);
    cosine = std::clamp(cosine, -1.0, 1.0);
    found.count = 2;
    found.x2 = a * cosine;
    found.y2 = (y > 0 ? -b : b) * safeRoot(1 - cosine * cosine);
}

}  // namespace

double DistanceFromPointToSegment(const DVector& a, const DVector& b, const DVector& p) {
    return vec3dLength(p - closestOnSegment(a, b, p));
}

PointAtDistance DistanceFromPointToSegmentClosest(const DVector& a, const DVector& b,
                                                  const DVector& direction, double length,
                                                  const DVector& p) {
    const double foot = vec3Dot(p - a, direction);
    const DVector closest = foot <= 0 ? a : foot >= length ? b : a + direction * foot;
    return {closest, vec3dLength(p - closest)};
}

double DistanceFromPointToSegmentDir(const DVector& a, const DVector& b, const DVector& direction,
                                     double length, const DVector& p) {
    return DistanceFromPointToSegmentClosest(a, b, direction, length, p).distance;
}

DirectionAndDistance DistanceFromPointToSegmentWithDirection(const DVector& a, const DVector& b,
                                                             const DVector& p) {
    DVector direction = p - closestOnSegment(a, b, p);
    const double distance = dvectorNormalize(direction);
    return {direction, distance};
}

LineOffset DistanceFromPointToLine(const DVector& p, const DVector& onLine,
                                   const DVector& direction) {
    const double along = vec3Dot(p - onLine, direction);
    return {along, safeRoot(vec3dLengthSquared(p - onLine) - along * along)};
}

ClosestPoints DistanceBetweenSegments(const DVector& p0, const DVector& p1, const DVector& q0,
                                      const DVector& q1) {
    constexpr double parallel = 0.999999;
    DVector u = p1 - p0, v = q1 - q0;
    const double lengthP = dvectorNormalize(u), lengthQ = dvectorNormalize(v);
    if (lengthP == 0) return pairOf(p0, closestOnSegment(q0, q1, p0));
    if (lengthQ == 0) return pairOf(closestOnSegment(p0, p1, q0), q0);

    if (const double cosine = vec3Dot(u, v); std::abs(cosine) < parallel) {
        const double alongP = vec3Dot(q0 - p0, u), alongQ = vec3Dot(q0 - p0, v);
        const double s = (alongP - cosine * alongQ) / (1 - cosine * cosine),
                     t = s * cosine - alongQ;
        if (s >= 0 && s <= lengthP && t >= 0 && t <= lengthQ) return pairOf(p0 + u * s, q0 + v * t);
    }
    return std::ranges::min(std::array{pairOf(p0, closestOnSegment(q0, q1, p0)),
                                       pairOf(p1, closestOnSegment(q0, q1, p1)),
                                       pairOf(closestOnSegment(p0, p1, q0), q0),
                                       pairOf(closestOnSegment(p0, p1, q1), q1)},
                            {}, &ClosestPoints::distance);
}

double RingDistance(const DVector& p, const DVector& centre, const DVector& axis, double radius) {
    const LineOffset offset = DistanceFromPointToLine(p, centre, axis);
    return std::hypot(offset.across - radius, offset.along);
}

double TorusDistance(const DVector& p, const DVector& centre, const DVector& axis, double radius,
                     double tubeRadius) {
    return RingDistance(p, centre, axis, radius) - tubeRadius;
}

SphereContact RaySphereContact(const DVector& position, const DVector& end, double radius,
                               const DVector& otherCentre, const DVector& start,
                               double otherRadius) {
    DVector motion = end - start;
    const double speed = dvectorNormalize(motion), radii = radius + otherRadius;
    const DVector offset = otherCentre - position;
    const double distance = vec3dLength(offset), along = vec3Dot(offset, motion);
    if (distance <= radii) return {true, 0, 0};
    if (along <= 0) return {false, distance - radii, 0};
    const double across = vec3dLength(vec3Cross(offset, motion));
    if (across > radii) return {false, across - radii, along / speed};
    return {true, 0, (along - safeRoot(radii * radii - across * across)) / speed};
}

SphereContact MovingSphereContact(const DVector& position, const DVector& velocity,
                                  double acceleration, double radius, const DVector& otherCentre,
                                  const DVector& otherVelocity, double otherRadius, double dt,
                                  double accelerationTime, double timeLimit) {
    constexpr int mostSteps = 100;
    if (acceleration == 0)
        return RaySphereContact(position, velocity, radius, otherCentre, otherVelocity,
                                otherRadius);
    const DVector gain = vec3Normalized(velocity) * (acceleration * dt);
    const double radii = radius + otherRadius;
    DVector offset = otherCentre - position, closing = velocity - otherVelocity;
    SphereContact nearest{false, vec3dLength(offset) - radii, 0};
    double time = dt;
    for (int step = 0; step < mostSteps && time <= timeLimit; ++step, time += dt) {
        offset -= closing * dt;
        const double gap = vec3dLength(offset) - radii;
        if (gap <= 0) return {true, gap, time};
        if (gap < nearest.miss) nearest = {false, gap, time};
        if (time <= accelerationTime) closing += gain;
    }
    return nearest;
}

DVector SphereTangentPoint(const DVector& p, const DVector& wanted, const DVector& centre,
                           double radius) {
    DVector inward = centre - p;
    const double distance = dvectorNormalize(inward);
    if (distance == 0) return wanted;
    if (distance < radius) return -inward;
    const double half = SafeAsin(radius / distance);
    return vec3Dot(inward, wanted) > std::cos(half) ? vec3dRotateToward(inward, wanted, half)
                                                    : wanted;
}

DVector SphereTangentFromPoint(const DVector& p, const DVector& toward, const DVector& centre,
                               double radius) {
    DVector outward = p == centre ? DVector(1, 0, 0) : p - centre;
    const double distance = dvectorNormalize(outward);
    if (distance > radius)
        outward = vec3dRotateToward(outward, toward, SafeAcos(radius / distance));
    return centre + outward * radius;
}

ConePassage PathAroundSphere(const DVector& a, double alpha, const DVector& b, double beta) {
    DVector chord = b - a;
    const double length = dvectorNormalize(chord), apart = SafeAcos(vec3Dot(a, b));
    const auto rims = [](const DVector& axis1, const DVector& axis2, const DVector& side,
                         double angle1, double angle2) {
        return ConePassage{false, vec3dRotateToward(axis1, side, angle1),
                           vec3dRotateToward(axis2, -side, angle2)};
    };
    if (alpha + beta <= apart) return rims(a, b, chord, alpha, beta);
    if (apart < 1e-10 || length == 0) {
        const double wider = std::max(alpha, beta);
        return rims(a, b, vec3dAnyPerpendicular(a), wider, wider);
    }
    if (alpha + apart <= beta) return rims(b, b, chord, beta, beta);
    if (beta + apart <= alpha) return rims(a, a, chord, alpha, alpha);

    const double sineA = std::sin(alpha), sineB = std::sin(beta);
    const double angle = SafeAcos((length * length + sineA * sineA - sineB * sineB) /
                                  (2 * sineA * length) / std::cos(apart / 2));
    const DVector side = vec3dPerpendicularToward(a, b - a);
    return {true, vec3dRotateAboutAxis(side, a, angle), vec3dRotateAboutAxis(side, a, -angle)};
}

DVector ConeDirection(const DMatrix& orientation, double theta, double phi) {
    const DVector axis = orientation.column(2);
    return vec3dRotateAboutAxis(axis * std::cos(theta) + orientation.column(0) * std::sin(theta),
                                axis, phi);
}

CirclePoints NearestCirclePointsToRay(const DVector& p, const DVector& direction,
                                      const DVector& centre, const DVector& axis, double radius) {
    // Seen along the line, the circle is an ellipse. Exactly edge-on it would have no depth.
    constexpr double leastCosine = 1e-6;
    const DVector minor = vec3dPerpendicularToward(direction, axis);
    const DVector major = vec3Cross(direction, minor);
    const double facing = vec3Dot(direction, axis);
    const double cosine = std::copysign(std::clamp(std::abs(facing), leastCosine, 1.0), facing);
    const double x = vec3Dot(p - centre, major), y = vec3Dot(p - centre, minor);
    if (std::abs(cosine) == 1 && x == 0 && y == 0)
        return {0, {{{centre + major * radius, radius}, {centre - major * radius, radius}}}};

    const double depth = -safeRoot(1 - cosine * cosine) / cosine;
    const auto onCircle = [&](double ex, double ey) {
        return PointAtDistance{centre + major * ex + (minor + direction * depth) * ey,
                               std::hypot(ex - x, ey - y)};
    };
    const EllipsePoints found =
        FindPointsOnEllipseMinDistanceFromPoint(radius, radius * std::abs(cosine), x, y);
    CirclePoints nearest{found.count, {onCircle(found.x1, found.y1)}};
    if (found.count > 1) nearest.points[1] = onCircle(found.x2, found.y2);
    return nearest;
}

ClosestPoints FindSphereTangentToRay(const DVector& p, const DVector& direction,
                                     const DVector& centre, const DVector& axis, double radius) {
    const CirclePoints nearest = NearestCirclePointsToRay(p, direction, centre, axis, radius);
    std::optional<ClosestPoints> best;
    bool allAhead = true;
    for (const auto& [point, distance] :
         std::span(nearest.points).first(nearest.count > 1 ? 2 : 1)) {
        const double ahead = vec3Dot(point - p, direction);
        if (ahead < 0) allAhead = false;
        if (ahead >= 0 && (!best || distance < best->distance))
            best = ClosestPoints{p + direction * ahead, point, distance};
    }
    const double fromOrigin = RingDistance(p, centre, axis, radius);
    if (best && (allAhead || best->distance <= fromOrigin)) return *best;
    return {p, centre + vec3dPerpendicularToward(axis, p - centre) * radius, fromOrigin};
}

EllipsePoints FindPointsOnEllipseMinDistanceFromPoint(double a, double b, double x, double y) {
    EllipsePoints found;
    findNearestOnEllipse(a, b, x, y, found);
    findSecondOnEllipse(a, b, x, y, found);
    return found;
}

DVector ClipSegmentToSlab(const DVector& start, DVector end, double lo, double hi) {
    for (int axis = 0; axis < 3; ++axis) {
        const auto cutAt = [&](double wall) {
            end = start + (end - start) * ((wall - start[axis]) / (end[axis] - start[axis]));
        };
        if (end[axis] > hi && start[axis] <= hi) cutAt(hi);
        if (end[axis] < lo && start[axis] >= lo) cutAt(lo);
    }
    return end;
}

DVector PlaneNormalThroughPoints(const DVector& a, const DVector& b, const DVector& c) {
    const DVector u = vec3Normalized(b - a), v = vec3Normalized(c - a);
    DVector normal = vec3Cross(u, v);
    if (dvectorNormalize(normal) > 0) return normal;
    if (b != a) return vec3dAnyPerpendicular(u);
    return c != a ? vec3dAnyPerpendicular(v) : DVector(0, 1, 0);
}

DVector PerpendicularAcross(const DVector& a, const DVector& direction, const DVector& b) {
    return vec3Cross(direction, vec3dPerpendicularToward(direction, b - a));
}

double mat3dDeterminant(const DMatrix& m) { return vec3Dot(m[0], vec3Cross(m[1], m[2])); }

std::optional<DVector> mat3dSolve(const DMatrix& m, const DVector& b) {
    const double determinant = mat3dDeterminant(m);
    if (determinant == 0) return {};
    return mat3dSolveWithInverseDet(m, b, 1 / determinant);
}

std::optional<DVector> mat3dSolveWithInverseDet(const DMatrix& m, const DVector& b,
                                                double inverseDeterminant) {
    if (std::abs(inverseDeterminant) > 1e40) return {};
    return (vec3Cross(m[1], m[2]) * b.x + vec3Cross(m[2], m[0]) * b.y +
            vec3Cross(m[0], m[1]) * b.z) *
           inverseDeterminant;
}
