#include "game/ai/curve/pathsegment.h"

#include "math/rotation.h"

#include <numbers>

std::optional<PathPoint> RPathSegment::Evaluate(double s) const {
    return s >= 0 && s <= length ? at(s) : std::nullopt;
}

RLinePathSegment::RLinePathSegment(const DVector& from, const DVector& to)
    : RLinePathSegment(from, vec3Normalized(to - from), vec3dLength(to - from)) {}

RLinePathSegment::RLinePathSegment(const DVector& from, const DVector& direction, double distance)
    : direction_(direction) {
    start = from;
    length = distance;
}

std::optional<PathPoint> RLinePathSegment::at(double s) const {
    return PathPoint{start + direction_ * s, direction_};
}

RCirclePathSegment::RCirclePathSegment(const DVector& from, double distance, const DVector& centre,
                                       const DVector& axis, double radius)
    : centre_(centre), axis_(axis), radial_(vec3Normalized(from - centre)), radius_(radius) {
    start = from;
    length = distance;
}

RCirclePathSegment::RCirclePathSegment(const DVector& from, const DVector& to,
                                       const DVector& centre, const DVector& axis)
    : RCirclePathSegment(from, 0, centre, axis, vec3dLength(from - centre)) {
    const DVector end = vec3Normalized(to - centre);
    const double angle = SafeAcos(vec3Dot(radial_, end));
    const bool shortWay = vec3Dot(axis, vec3Cross(radial_, end)) > 0;
    length = (shortWay ? angle : 2 * std::numbers::pi - angle) * radius_;
}

std::optional<PathPoint> RCirclePathSegment::at(double s) const {
    const DVector radial = vec3dRotateAboutAxis(radial_, axis_, angleAt(s));
    return PathPoint{centre_ + radial * radius_, vec3Cross(axis_, radial)};
}

RCurvePathSegment::RCurvePathSegment(RFlyCurve* curve, RCurvePoint* segment, double t,
                                     double distance)
    : curve_(curve), segment_(segment), t_(t) {
    if (!curve->isBuilt()) curve->Build();
    start = segment->Position(t);
    length = distance;
}

std::optional<PathPoint> RCurvePathSegment::at(double s) const {
    if (!curve_) return {};
    const CurvePlace place = curve_->Advance(segment_, t_, s);
    return PathPoint{place.position, place.segment->Tangent(place.t)};
}
