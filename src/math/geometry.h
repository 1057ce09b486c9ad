// Distances and contacts of points, segments, spheres, rings and ellipses, and ways around them.
//
// Directions and axes are unit vectors.
#pragma once

#include "math/dvector.h"

#include <array>
#include <optional>

// --- Distances

struct PointAtDistance {
    DVector point;
    double distance = 0;
};
struct DirectionAndDistance {
    DVector direction;
    double distance = 0;
};
struct ClosestPoints {
    DVector onFirst, onSecond;
    double distance = 0;
};

// The segment runs from a to b.
double DistanceFromPointToSegment(const DVector& a, const DVector& b, const DVector& p);
double DistanceFromPointToSegmentDir(const DVector& a, const DVector& b, const DVector& direction,
                                     double length, const DVector& p);
PointAtDistance DistanceFromPointToSegmentClosest(const DVector& a, const DVector& b,
                                                  const DVector& direction, double length,
                                                  const DVector& p);
// The direction is that from the segment to p.
DirectionAndDistance DistanceFromPointToSegmentWithDirection(const DVector& a, const DVector& b,
                                                             const DVector& p);
struct LineOffset {
    double along = 0, across = 0;
};
LineOffset DistanceFromPointToLine(const DVector& p, const DVector& onLine,
                                   const DVector& direction);
ClosestPoints DistanceBetweenSegments(const DVector& p0, const DVector& p1, const DVector& q0,
                                      const DVector& q1);
double RingDistance(const DVector& p, const DVector& centre, const DVector& axis, double radius);
double TorusDistance(const DVector& p, const DVector& centre, const DVector& axis, double radius,
                     double tubeRadius);  // negative inside

// --- Contacts of spheres

struct SphereContact {
    bool touches = false;
    double miss = 0;  // the gap where they are closest
    double time = 0;  // of the contact, else of the closest approach
};
// The first sphere moves by end - start, relative to the second, in the time 1, and on beyond that.
SphereContact RaySphereContact(const DVector& position, const DVector& end, double radius,
                               const DVector& otherCentre, const DVector& start,
                               double otherRadius);
// The first sphere speeds up for accelerationTime. At most 100 steps are simulated.
SphereContact MovingSphereContact(const DVector& position, const DVector& velocity,
                                  double acceleration, double radius, const DVector& otherCentre,
                                  const DVector& otherVelocity, double otherRadius, double dt,
                                  double accelerationTime, double timeLimit);

// --- Ways around obstacles

// A direction: the wanted one when it clears the sphere, else the tangent on its side.
DVector SphereTangentPoint(const DVector& p, const DVector& wanted, const DVector& centre,
                           double radius);
// Where a line from p touches the sphere, on the side of `toward`.
DVector SphereTangentFromPoint(const DVector& p, const DVector& toward, const DVector& centre,
                               double radius);

// Of two cones of directions with the half-angles alpha and beta. When their rims cross: the two
// headings from a, across it, toward the crossings. Else two directions on the rims.
struct ConePassage {
    bool crossing = false;
    DVector first, second;
};
ConePassage PathAroundSphere(const DVector& a, double alpha, const DVector& b, double beta);
// At theta from the orientation's axis 2 toward its axis 0, then turned by phi about axis 2.
DVector ConeDirection(const DMatrix& orientation, double theta, double phi);

// The points of a circle that are nearest to a line, each with its distance from that line.
struct CirclePoints {
    int count = 0;  // 0: all are equally near, and the first is one of them
    std::array<PointAtDistance, 2> points;
};
CirclePoints NearestCirclePointsToRay(const DVector& p, const DVector& direction,
                                      const DVector& centre, const DVector& axis, double radius);
// Where a ray (first) and a ring (second) come closest.
ClosestPoints FindSphereTangentToRay(const DVector& p, const DVector& direction,
                                     const DVector& centre, const DVector& axis, double radius);

// The nearest point of the ellipse with the semi-axes a >= b, and a second local minimum.
struct EllipsePoints {
    int count = 1;
    double x1 = 0, y1 = 0, x2 = 0, y2 = 0;
};
EllipsePoints FindPointsOnEllipseMinDistanceFromPoint(double a, double b, double x, double y);

// --- Other constructions

// The end, moved back until all its coordinates lie between lo and hi.
DVector ClipSegmentToSlab(const DVector& start, DVector end, double lo, double hi);
DVector PlaneNormalThroughPoints(const DVector& a, const DVector& b, const DVector& c);
DVector PerpendicularAcross(const DVector& a, const DVector& direction, const DVector& b);

double mat3dDeterminant(const DMatrix& m);
// The x of m x = b; none when m is singular.
std::optional<DVector> mat3dSolve(const DMatrix& m, const DVector& b);
std::optional<DVector> mat3dSolveWithInverseDet(const DMatrix& m, const DVector& b,
                                                double inverseDeterminant);
