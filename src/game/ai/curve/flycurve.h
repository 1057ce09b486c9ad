// Fly curves: named, smooth paths through control points (Kochanek-Bartels splines).
//
// Each point begins a cubic segment with its own parameter t from 0 to 1. The last point of an open
// curve carries a straight ray. Add the points, then Build. No ship flies along one at present.
#pragma once

#include "base/ref.h"
#include "math/geometry.h"
#include "math/roots.h"

#include <array>
#include <deque>
#include <optional>
#include <string>
#include <string_view>

struct CurveSample {
    DVector position, derivative;
};

// As a function, its Value is the speed at t, and its AltValue the length up to t less
// targetLength.
class RCurvePoint final : public R1ArgFunction, public Referable {
public:
    struct Marks {  // for whoever makes the curve
        double first = 0, second = 0;
        int kind = 0;
    };
    struct Closest {
        DVector point;
        double t = 0, distance = 0;
    };

    RCurvePoint(const DVector& position, const Marks& given) : marks(given), point_(position) {}

    double Value(double t) override;
    double AltValue(double t) override;
    double Derivative(double t) override;

    const DVector& GetPoint() const { return point_; }
    DVector Position(double t) const;  // stands still before 0, and goes on straight after 1
    DVector Tangent(double t) const;   // the position's derivative
    CurveSample PositionAndDerivative(double t) const;
    CurveSample PositionAndDerivativeExtended(double t) const;  // as Position does
    double GetDist(double t);                                   // the length up to t; 0 outside

    double DistanceSquaredAt(const DVector& point, double t) const;
    std::array<double, 7> DistanceSquaredPolynomial(const DVector& point) const;
    Closest ClosestPoint(const DVector& point) const;

    Marks marks;
    std::array<DVector, 4> coefficients{};  // the constant one first
    int index = -1;
    double length = -1, targetLength = 0;

private:
    DVector point_;
};

struct CurvePlace {
    RCurvePoint* segment = nullptr;  // null on a curve without points
    double t = 0;
    DVector position;
};

class RFlyCurve : public Referable {
public:
    explicit RFlyCurve(std::string_view name);
    RFlyCurve(const RFlyCurve&) = delete;
    ~RFlyCurve();

    RCurvePoint* AddPoint(const DVector& position, double first = 0, double second = 0,
                          int kind = 0);
    void Build();
    void ComputeCoefficients();
    int NumberPoints();

    const std::string& name() const { return name_; }
    int count() const { return int(points_.size()); }
    bool isBuilt() const { return built_; }
    RCurvePoint* firstPoint() { return points_.empty() ? nullptr : &points_.front(); }
    RCurvePoint* NextPoint(const RCurvePoint* point);  // null after the last of an open curve
    // Around the ends also of an open curve; null when there is only one point.
    RCurvePoint* NextPointWrapped(const RCurvePoint* point);
    RCurvePoint* PreviousPointWrapped(const RCurvePoint* point);

    // The whole part of s counts segments. These three build the curve when it isn't.
    CurvePlace Locate(double s);
    DVector PositionAt(double s);
    CurvePlace Advance(RCurvePoint* segment, double t, double distance);

    struct Closest {
        CurvePlace place;
        double distance = 0;
    };
    Closest ClosestPoint(const DVector& point);  // builds it too

    // Turning circles that join the segment, or its straight continuation, after t0.
    struct CircleThroughPoint {
        double t = 0;
        DVector centre;
    };
    static std::optional<CircleThroughPoint> FindSphereTangentToCurveAndThroughPoint(
        const RCurvePoint* segment, double t0, const DVector& through, double radius);
    // The ray starts on the curve at t0.
    struct CircleOnRay {
        double t = 0;
        DVector onRay, centre;
    };
    static std::optional<CircleOnRay> FindSphereTangentToRayAndCurve(const RCurvePoint* segment,
                                                                     double t0,
                                                                     const DVector& direction,
                                                                     double radius);

    bool closed = false;
    double tension = 0, continuity = 0, bias = 0;

private:
    RCurvePoint* neighbour(const RCurvePoint* point, int step, bool wrap);
    DVector tangentAt(const RCurvePoint* point, double sense);

    std::string name_;
    std::deque<RCurvePoint> points_;  // they don't move
    bool built_ = false;
};

RFlyCurve* FindFlyCurve(std::string_view name);  // the newest of that name, or null
