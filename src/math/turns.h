// The geometry of turns: how far they carry, the circles they follow, and ways around a target.
#pragma once

#include "math/dvector.h"

#include <array>
#include <optional>

// A turn whose rate builds up at turnAcceleration to maxRate. All 1e30 when it can't be made.
struct TurnOffset {
    double forward = 0, sideways = 0, time = 0;
};
TurnOffset ClothoidTurnOffset(double speed, double maxRate, double turnAcceleration, double angle);

// The flight of a submunition that starts straight up and turns over until it is level with its
// start again. 1e30: it never gets there.
struct SubmunitionFlight {
    double range = 0, time = 0;
};
SubmunitionFlight SubmunitionTrajectory(double vMax, double accel, double wMax, double alpha);

// From the point across the direction, on the target's side.
DVector OffsetTowardPerpendicular(const DVector& point, const DVector& direction, double distance,
                                  const DVector& target);

// The circle of the diameter `radius` through the point and the centre.
struct HalfAngleTurn {
    DVector direction, point;
    double angle = 0;
};
HalfAngleTurn TurnCircleGeometry(const DVector& point, const DVector& centre, const DVector& axis,
                                 double radius);

// The circle through a that has the heading at b; none when b lies straight ahead of a.
struct TurnCircle {
    DVector centre, axis;
    double radius = 0;
};
std::optional<TurnCircle> TurnCircleThroughPoint(const DVector& a, const DVector& b,
                                                 const DVector& heading);

// From either centre to where the common tangent touches; none when one circle holds the other.
std::optional<DVector> CommonTangentDirection(const DVector& centre1, const DVector& centre2,
                                              double radius1, double radius2, const DVector& axis);

double RateDecayRoot(double k1, double k0, double x);  // sqrt(k1 / e^x + k0)

// --- From a circle of the turn radius about `position`, whose axis is the unit vector `heading`,
// onto one that leads to a target. Each solver finds two ways, mirror images of each other, or
// none.

// The second circle touches the first and passes through the target.
struct OrbitAttackPaths {
    struct Path {
        DVector touchingPoint, centre, axis;
    };
    std::array<Path, 2> paths;
    double angle = 0;  // between the planes of the circles
};
std::optional<OrbitAttackPaths> OrbitAttackPathSolver(const DVector& position,
                                                      const DVector& heading, double radius,
                                                      const DVector& target);

struct OrbitAttackPath2 {
    DVector pointA, axis, pointB, heading;
};
std::optional<std::array<OrbitAttackPath2, 2>> OrbitAttackPathSolver2(const DVector& position,
                                                                      const DVector& heading,
                                                                      double radius,
                                                                      const DVector& target);

// For a target that is no farther from the axis than the radius.
struct OrbitAttackSpirals {
    std::array<DVector, 2> centres, directions;
    double arcAngle = 0, spiralAngle = 0;
};
std::optional<OrbitAttackSpirals> OrbitAttackPathSolver3(const DVector& position,
                                                         const DVector& heading, double radius,
                                                         const DVector& target,
                                                         const DVector& hint);

// 0 when the paths are what OrbitAttackPathSolver promises, else the number, 1 to 15, of the first
// condition that fails.
int ArcSolutionCheck(const DVector& position, const DVector& heading, double radius,
                     const DVector& target, const OrbitAttackPaths& solution);
