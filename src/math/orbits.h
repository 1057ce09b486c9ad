// Where a body is on its orbit, and the nearest points of the rings and cylinders around it.
#pragma once

#include "math/dvector.h"

#include <optional>

// The angle is measured at the focus from `major`, a unit vector toward the far end of the orbit;
// the hint gives the orbit's plane. The semi-axes may come in either order. Without a period or
// a minor axis the body stands at its start angle.
DVector EllipticalOrbitPosition(const DVector& focus, const DVector& major, const DVector& hint,
                                double semiAxis1, double semiAxis2, double startAngle,
                                double period, double time);
Vector BodyOrbitPosition(const Vector& focus, double majorAngle, double minorAngle,
                         double semiAxis1, double semiAxis2, double startAngle, double period,
                         double time);

// The frame of a body that turns about the axis, which is the frame's column 1. All zero without
// a period.
DMatrix CircularOrbitPosition(const DVector& axis, double period, double time);
DMatrix InclinedCircularOrbitPosition(double inclination, double period, double time);

// An angle between two states, each of a time, an angle and a rate.
struct InterpolatedAngle {
    double angle = 0;
    bool fitsRates = false;  // else it is linear
};
InterpolatedAngle InterpolateAngleWithRates(double t0, double x0, double w0, double t1, double x1,
                                            double w1, double t);
// Nothing unless time runs forward and both rates go the way of the angle.
std::optional<InterpolatedAngle> InterpolateAngleWithRatesGuarded(double t0, double x0, double w0,
                                                                  double t1, double x1, double w1,
                                                                  double t);

// Points of the surface, also from inside.
DVector NearestPointOnRing(const DVector& p, const DVector& centre, const DVector& axis,
                           double inner, double outer, double width);
Vector NearestPointOnRingFloat(const Vector& p, const Vector& centre, const Vector& axis,
                               float inner, float outer, float width);
DVector NearestPointOnCylinder(const DVector& p, const DVector& centre, const DVector& axis,
                               double radius, double height);
// The same for a ring that has grown by the margin on all sides, which may close its hole.
DVector PlanetApproachPoint(const DVector& p, const DVector& centre, const DVector& axis,
                            double inner, double outer, double thickness, double margin);
