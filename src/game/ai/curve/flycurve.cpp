#include "game/ai/curve/flycurve.h"

#include "base/state.h"
#include "base/text.h"
#include "game/core/debug.h"
#include "math/integrate.h"
#include "math/rotation.h"

#include <algorithm>
#include <limits>
#include <vector>

namespace {

struct Curves {
    std::vector<RFlyCurve*> all;  // oldest first
};
ProgramState<Curves> curves;

// By how much a circle that touches the segment at t misses something: negative when too near.
class CircleGap : public R1ArgFunction {
public:
    CircleGap(const RCurvePoint* segment, double radius) : segment_(segment), radius_(radius) {}

    double Value(double t) final {
        if (t < 0) {
            debugPrint("Negative curve parameter %f in the search for a turning circle\n", t);
            return 0;
        }
        const CurveSample sample = segment_->PositionAndDerivativeExtended(t);
        return distanceFromCentres(sample.position, vec3Normalized(sample.derivative)) - radius_;
    }
    double Derivative(double t) final {
        constexpr double step = 1e-6;
        return (Value(t + step) - Value(t)) / step;
    }

    // The first root after t0, which is also the last place that was evaluated.
    std::optional<double> findRoot(double t0) {
        constexpr double stride = 0.1, farthest = 1000, tolerance = 1e-6;
        double inside = t0, insideGap = Value(t0);
        if (insideGap == 0) return t0;
        for (double t = t0 + stride; t < farthest; t += stride) {
            const double gap = Value(t);
            if (gap == 0) return t;
            if (gap > 0) {
                const double root = zbrent(*this, inside, t, tolerance);
                Value(root);
                return root;
            }
            if (gap > insideGap) inside = t, insideGap = gap;
        }
        return {};
    }

protected:
    // The centres of all such circles form a ring around the tangent.
    virtual double distanceFromCentres(const DVector& point, const DVector& tangent) = 0;

    const RCurvePoint* segment_;
    double radius_;
};

class RSphereTangentToCurveAndThroughPoint final : public CircleGap {
public:
    RSphereTangentToCurveAndThroughPoint(const RCurvePoint* segment, double radius,
                                         const DVector& through)
        : CircleGap(segment, radius), through_(through) {}
    DVector Centre() const { return centre_; }

private:
    double distanceFromCentres(const DVector& point, const DVector& tangent) override {
        centre_ = point + vec3dPerpendicularToward(tangent, through_ - point) * radius_;
        return RingDistance(through_, point, tangent, radius_);
    }

    DVector through_, centre_;
};

class RSphereTangentToRayAndCurve final : public CircleGap {
public:
    RSphereTangentToRayAndCurve(const RCurvePoint* segment, double radius, double t0,
                                const DVector& direction)
        : CircleGap(segment, radius), origin_(segment->Position(t0)), direction_(direction) {}

    ClosestPoints closest;

private:
    double distanceFromCentres(const DVector& point, const DVector& tangent) override {
        closest = FindSphereTangentToRay(origin_, direction_, point, tangent, radius_);
        return closest.distance;
    }

    DVector origin_, direction_;
};

}  // namespace

// --- Segments

CurveSample RCurvePoint::PositionAndDerivative(double t) const {
    const auto& c = coefficients;
    return {((c[3] * t + c[2]) * t + c[1]) * t + c[0], (c[3] * (3 * t) + c[2] * 2) * t + c[1]};
}

CurveSample RCurvePoint::PositionAndDerivativeExtended(double t) const {
    CurveSample sample = PositionAndDerivative(std::clamp(t, 0.0, 1.0));
    if (t > 1) sample.position += sample.derivative * (t - 1);
    return sample;
}

DVector RCurvePoint::Position(double t) const { return PositionAndDerivativeExtended(t).position; }
DVector RCurvePoint::Tangent(double t) const { return PositionAndDerivative(t).derivative; }

double RCurvePoint::Value(double t) { return vec3dLength(Tangent(t)); }
double RCurvePoint::AltValue(double t) { return GetDist(t) - targetLength; }
double RCurvePoint::Derivative(double t) {
    return vec3Dot(vec3Normalized(Tangent(t)), coefficients[2] * 2 + coefficients[3] * (6 * t));
}

double RCurvePoint::GetDist(double t) {
    if (t >= 0 && t <= 1) return GaussLegendre10(*this, 0, t);
    debugPrint("Error: t passed to RCurvePoint::GetDist is out of range [0, 1]\n");
    return 0;
}

double RCurvePoint::DistanceSquaredAt(const DVector& point, double t) const {
    return vec3dLengthSquared(Position(t) - point);
}

std::array<double, 7> RCurvePoint::DistanceSquaredPolynomial(const DVector& point) const {
    std::array<DVector, 4> offset = coefficients;
    offset[0] -= point;
    std::array<double, 7> square{};
    for (size_t i = 0; i < offset.size(); ++i)
        for (size_t j = 0; j < offset.size(); ++j) square[i + j] += vec3Dot(offset[i], offset[j]);
    return square;
}

RCurvePoint::Closest RCurvePoint::ClosestPoint(const DVector& point) const {
    constexpr double samples = 32;
    const std::array<double, 7> polynomial = DistanceSquaredPolynomial(point);
    const auto sample = [&](double k) {
        return k < 0 || k > samples ? std::numeric_limits<double>::infinity()
                                    : DistanceSquaredAt(point, k / samples);
    };
    Minimum best{0, sample(0)};
    for (double k = 0; k <= samples; ++k) {
        if (sample(k) > sample(k - 1) || sample(k) >= sample(k + 1)) continue;
        const Minimum refined = MinOfPoly(polynomial, std::max(k - 1, 0.0) / samples, k / samples,
                                          std::min(k + 1, samples) / samples, 1e-9);
        const double t = std::clamp(refined.x, 0.0, 1.0), square = DistanceSquaredAt(point, t);
        if (square < best.value) best = {t, square};
    }
    if (sample(samples) < best.value) best = {1, sample(samples)};
    return {Position(best.x), best.x, std::sqrt(best.value)};
}

// --- Curves

RFlyCurve::RFlyCurve(std::string_view name) : name_(name) { curves->all.push_back(this); }
RFlyCurve::~RFlyCurve() { std::erase(curves->all, this); }

RFlyCurve* FindFlyCurve(std::string_view name) {
    const auto found =
        std::find_if(curves->all.rbegin(), curves->all.rend(),
                     [&](RFlyCurve* curve) { return textEqualNoCase(curve->name(), name); });
    return found == curves->all.rend() ? nullptr : *found;
}

RCurvePoint* RFlyCurve::AddPoint(const DVector& position, double first, double second, int kind) {
    built_ = false;
    return &points_.emplace_back(position, RCurvePoint::Marks{first, second, kind});
}

RCurvePoint* RFlyCurve::neighbour(const RCurvePoint* point, int step, bool wrap) {
    if (point->index < 0) NumberPoints();
    const int index = point->index + step;
    if (!wrap && (index < 0 || index >= count())) return nullptr;
    return &points_[size_t((index + count()) % count())];
}

RCurvePoint* RFlyCurve::NextPoint(const RCurvePoint* point) { return neighbour(point, 1, closed); }
RCurvePoint* RFlyCurve::NextPointWrapped(const RCurvePoint* point) {
    return count() < 2 ? nullptr : neighbour(point, 1, true);
}
RCurvePoint* RFlyCurve::PreviousPointWrapped(const RCurvePoint* point) {
    return count() < 2 ? nullptr : neighbour(point, -1, true);
}

// With which the curve leaves the point (sense 1) or arrives at it (-1).
DVector RFlyCurve::tangentAt(const RCurvePoint* point, double sense) {
    if (closed && count() == 2) return {};
    const RCurvePoint *before = neighbour(point, -1, closed), *after = NextPoint(point);
    const double corner = sense * continuity;
    DVector sum;
    if (before) sum += (point->GetPoint() - before->GetPoint()) * ((1 + bias) * (1 + corner));
    if (after) sum += (after->GetPoint() - point->GetPoint()) * ((1 - bias) * (1 - corner));
    return sum * ((1 - tension) / (before && after ? 2 : 1));
}

void RFlyCurve::ComputeCoefficients() {
    for (RCurvePoint& point : points_) {
        const DVector leaving = tangentAt(&point, 1);
        point.coefficients = {point.GetPoint(), leaving, {}, {}};
        const RCurvePoint* next = NextPoint(&point);
        if (!next) continue;
        const DVector chord = next->GetPoint() - point.GetPoint(), arriving = tangentAt(next, -1);
        point.coefficients[2] = chord * 3 - leaving * 2 - arriving;
        point.coefficients[3] = leaving + arriving - chord * 2;
    }
}

int RFlyCurve::NumberPoints() {
    int index = 0;
    for (RCurvePoint& point : points_) point.index = index++;
    return index;
}

void RFlyCurve::Build() {
    NumberPoints();
    ComputeCoefficients();
    for (RCurvePoint& point : points_) point.length = point.GetDist(1);
    built_ = true;
}

CurvePlace RFlyCurve::Locate(double s) {
    if (points_.empty() || !std::isfinite(s)) return {};
    if (!built_) Build();
    if (closed) s -= count() * std::floor(s / count());
    const double index = std::clamp(std::floor(s), 0.0, count() - 1.0);
    RCurvePoint& segment = points_[size_t(index)];
    return {&segment, s - index, segment.Position(s - index)};
}

DVector RFlyCurve::PositionAt(double s) { return Locate(s).position; }

RFlyCurve::Closest RFlyCurve::ClosestPoint(const DVector& point) {
    if (!built_) Build();
    Closest best;
    for (RCurvePoint& segment : points_) {
        if (best.place.segment && !NextPoint(&segment)) break;
        const RCurvePoint::Closest found = segment.ClosestPoint(point);
        if (!best.place.segment || found.distance < best.distance)
            best = {{&segment, found.t, found.point}, found.distance};
    }
    return best;
}

CurvePlace RFlyCurve::Advance(RCurvePoint* segment, double t, double distance) {
    if (!built_) Build();
    if (closed) {
        double lap = 0;
        for (const RCurvePoint& point : points_) lap += point.length;
        if (lap == 0 || !std::isfinite(distance)) return {segment, t, segment->Position(t)};
        distance = std::fmod(distance, lap);
    }
    for (double covered = segment->GetDist(t); RCurvePoint* next = NextPoint(segment);
         covered = 0) {
        const double room = segment->length - covered;
        if (distance <= room) {
            segment->targetLength = std::min(distance + covered, segment->length);
            if (distance > 0) t = zbrent(*segment, t, 1, 1e-7, true);
            return {segment, t, segment->Position(t)};
        }
        distance -= room;
        t = 0;
        segment = next;
    }
    const double speed = segment->Value(0), further = speed > 0 ? distance / speed : 0;
    return {segment, t + further, segment->Position(t) + segment->Tangent(0) * further};
}

std::optional<RFlyCurve::CircleThroughPoint> RFlyCurve::FindSphereTangentToCurveAndThroughPoint(
    const RCurvePoint* segment, double t0, const DVector& through, double radius) {
    RSphereTangentToCurveAndThroughPoint gap(segment, radius, through);
    if (gap.Value(t0) > 0) {
        debugPrint("Error - dleft > 0.0 in RFlyCurve::FindSphereTangentToCurveAndThroughPoint!\n");
        return {};
    }
    const std::optional<double> t = gap.findRoot(t0);
    if (!t) return {};
    return CircleThroughPoint{*t, gap.Centre()};
}

std::optional<RFlyCurve::CircleOnRay> RFlyCurve::FindSphereTangentToRayAndCurve(
    const RCurvePoint* segment, double t0, const DVector& direction, double radius) {
    RSphereTangentToRayAndCurve gap(segment, radius, t0, vec3Normalized(direction));
    const std::optional<double> t = gap.findRoot(t0);
    if (!t) return {};
    return CircleOnRay{*t, gap.closest.onFirst, gap.closest.onSecond};
}
