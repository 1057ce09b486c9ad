#include "game/ai/curve/followcurve.h"

#include "game/ai/agent/shipprocess.h"
#include "game/ai/curve/flycurve.h"
#include "game/ai/motion/limits.h"
#include "game/ai/motion/shipgeometry.h"

namespace {

// Where a turn at full speed takes the ship onto the segment.
double joiningParameter(const Ship* ship, const RCurvePoint* segment) {
    const DVector position = shipPosition(ship);
    const double radius = shipTimeToTurn(ship, aiShipMaxSpeed(ship));
    const RCurvePoint::Closest nearest = segment->ClosestPoint(position);
    if (nearest.t >= 1) return nearest.t;

    const auto afterStraight = RFlyCurve::FindSphereTangentToRayAndCurve(
        segment, nearest.t, position - nearest.point, radius);
    if (!afterStraight) return nearest.t;
    if (vec3dLength(afterStraight->onRay - nearest.point) <= nearest.distance)
        return afterStraight->t;
    const auto atOnce =
        RFlyCurve::FindSphereTangentToCurveAndThroughPoint(segment, nearest.t, position, radius);
    return atOnce ? atOnce->t : nearest.t;
}

}  // namespace

ProcessPtr RFollowCurve(PointerCell curve, VectorCell point, VectorCell heading) {
    const auto step = [=, segment = Ref<RCurvePoint>()](const ShipStep& now) mutable {
        if (auto* given = static_cast<const RFlyCurve*>(curve.get()); now.first && given)
            segment = const_cast<RFlyCurve*>(given)->Locate(0).segment;
        if (!segment) return holdCourse(now.ship, point, heading);
        const CurveSample there =
            segment->PositionAndDerivativeExtended(joiningParameter(now.ship, segment.get()));
        point.set(there.position);
        heading.set(vec3Normalized(there.derivative));
        return Status::running;
    };
    return shipProcess("RFollowCurve", {curve}, {point, heading}, step);
}
