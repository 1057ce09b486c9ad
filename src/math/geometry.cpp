#include "math/geometry.h"

#include "base/notyet.h"

double DistanceFromPointToSegment(const DVector&, const DVector&, const DVector&) {
    NOT_YET();
    return {};
}

double DistanceFromPointToSegmentDir(const DVector&, const DVector&, const DVector&, double,
                                     const DVector&) {
    NOT_YET();
    return {};
}

PointAtDistance DistanceFromPointToSegmentClosest(const DVector&, const DVector&, const DVector&,
                                                  double, const DVector&) {
    NOT_YET();
    return {};
}

DirectionAndDistance DistanceFromPointToSegmentWithDirection(const DVector&, const DVector&,
                                                             const DVector&) {
    NOT_YET();
    return {};
}

LineOffset DistanceFromPointToLine(const DVector&, const DVector&, const DVector&) {
    NOT_YET();
    return {};
}

ClosestPoints DistanceBetweenSegments(const DVector&, const DVector&, const DVector&,
                                      const DVector&) {
    NOT_YET();
    return {};
}

double RingDistance(const DVector&, const DVector&, const DVector&, double) {
    NOT_YET();
    return {};
}

double TorusDistance(const DVector&, const DVector&, const DVector&, double, double) {
    NOT_YET();
    return {};
}

SphereContact RaySphereContact(const DVector&, const DVector&, double, const DVector&,
                               const DVector&, double) {
    NOT_YET();
    return {};
}

SphereContact MovingSphereContact(const DVector&, const DVector&, double, double, const DVector&,
                                  const DVector&, double, double, double, double) {
    NOT_YET();
    return {};
}

DVector SphereTangentPoint(const DVector&, const DVector&, const DVector&, double) {
    NOT_YET();
    return {};
}

DVector SphereTangentFromPoint(const DVector&, const DVector&, const DVector&, double) {
    NOT_YET();
    return {};
}

ConePassage PathAroundSphere(const DVector&, double, const DVector&, double) {
    NOT_YET();
    return {};
}

DVector ConeDirection(const DMatrix&, double, double) {
    NOT_YET();
    return {};
}

CirclePoints NearestCirclePointsToRay(const DVector&, const DVector&, const DVector&,
                                      const DVector&, double) {
    NOT_YET();
    return {};
}

ClosestPoints FindSphereTangentToRay(const DVector&, const DVector&, const DVector&, const DVector&,
                                     double) {
    NOT_YET();
    return {};
}

EllipsePoints FindPointsOnEllipseMinDistanceFromPoint(double, double, double, double) {
    NOT_YET();
    return {};
}

DVector ClipSegmentToSlab(const DVector&, DVector, double, double) {
    NOT_YET();
    return {};
}

DVector PlaneNormalThroughPoints(const DVector&, const DVector&, const DVector&) {
    NOT_YET();
    return {};
}

DVector PerpendicularAcross(const DVector&, const DVector&, const DVector&) {
    NOT_YET();
    return {};
}

double mat3dDeterminant(const DMatrix&) {
    NOT_YET();
    return {};
}

std::optional<DVector> mat3dSolve(const DMatrix&, const DVector&) {
    NOT_YET();
    return {};
}

std::optional<DVector> mat3dSolveWithInverseDet(const DMatrix&, const DVector&, double) {
    NOT_YET();
    return {};
}
