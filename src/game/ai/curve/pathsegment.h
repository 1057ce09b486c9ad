// Pieces of a flight path that are sampled by the distance from their start: a line, an arc, or a
// stretch of a fly curve. No ship flies along one at present.
#pragma once

#include "game/ai/curve/flycurve.h"

struct PathPoint {
    DVector position, direction;
};

class RPathSegment {
public:
    virtual ~RPathSegment() = default;
    std::optional<PathPoint> Evaluate(double s) const;  // nothing before the start or past the end

    double length = 0;
    DVector start;

private:
    virtual std::optional<PathPoint> at(double s) const = 0;
};

class RLinePathSegment final : public RPathSegment {
public:
    RLinePathSegment(const DVector& from, const DVector& to);
    RLinePathSegment(const DVector& from, const DVector& direction, double distance);

private:
    std::optional<PathPoint> at(double s) const override;

    DVector direction_;
};

// It turns about the unit axis by the right hand.
class RCirclePathSegment final : public RPathSegment {
public:
    RCirclePathSegment(const DVector& from, const DVector& to, const DVector& centre,
                       const DVector& axis);
    RCirclePathSegment(const DVector& from, double distance, const DVector& centre,
                       const DVector& axis, double radius);

private:
    std::optional<PathPoint> at(double s) const override;
    double angleAt(double s) const { return radius_ > 0 ? s / radius_ : 0; }

    DVector centre_, axis_, radial_;
    double radius_;
};

// Its direction is the curve's derivative, of any length. It has no points once the curve is gone.
class RCurvePathSegment final : public RPathSegment {
public:
    RCurvePathSegment(RFlyCurve* curve, RCurvePoint* segment, double t, double distance);

private:
    std::optional<PathPoint> at(double s) const override;

    Ref<RFlyCurve> curve_;
    RCurvePoint* segment_;
    double t_;
};
