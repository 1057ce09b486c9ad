#include "game/ai/motion/sidestep.h"

#include "game/ai/motion/agentmotion.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/ai/motion/turning.h"
#include "math/interpolate.h"
#include "math/rotation.h"

namespace {

// The ship now, and the ray of its predicted path.
struct Approach {
    DVector position, predicted, forward;
};

// Of the sphere's outline as the ship sees it, the point that is nearest to the ray.
PointAtDistance grazingPoint(const Approach& approach, const DVector& centre, double radius) {
    DVector axis = approach.position - centre;
    const double cosine = radius / dvectorNormalize(axis);
    const ClosestPoints closest = FindSphereTangentToRay(approach.predicted, approach.forward,
                                                         centre + axis * (radius * cosine), axis,
                                                         radius * std::sin(SafeAcos(cosine)));
    return {closest.onSecond, closest.distance};
}

// For a ship outside the clearance.
DVector pointToSteerFor(const Approach& approach, const SweptSphere& obstacle) {
    constexpr double rayLength = 10000;
    const auto& [start, end, clearance] = obstacle;
    const DVector track = end - start, offset = approach.position - start;
    const DVector across = vec3dPerpendicularToward(vec3Normalized(track), offset);
    // A body at rest has no track to keep beside: that would be its very centre.
    if (track == DVector{} || vec3Dot(offset, across) <= clearance)
        return grazingPoint(approach, vec3Dot(track, offset) < 0 ? start : end, clearance).point;

    const ClosestPoints beside =
        DistanceBetweenSegments(start + across, end + across, approach.predicted,
                                approach.predicted + approach.forward * rayLength);
    PointAtDistance behind = grazingPoint(approach, start, clearance);
    PointAtDistance ahead = grazingPoint(approach, end, clearance);
    if (vec3Dot(behind.point - start, track) > 0) behind.distance = never;
    if (vec3Dot(ahead.point - end, track) < 0) ahead.distance = never;
    const int choice =
        argMax3AtLeast(beside.distance, beside.distance, behind.distance, ahead.distance);
    return choice == 0 ? beside.onFirst : choice == 1 ? behind.point : ahead.point;
}

}  // namespace

Course obstacleSidestepSolver(const Ship* ship, const SweptSphere& obstacle,
                              const DVector& predicted, const DVector& predictedForward,
                              double wishedMove, double leastMove) {
    const double dt = motionFrameTime();
    const Approach approach{shipPosition(ship), predicted, vec3Normalized(predictedForward)};
    auto [wished, distance] =
        DistanceFromPointToSegmentWithDirection(obstacle.start, obstacle.end, approach.position);
    if (distance > obstacle.clearance)
        wished = vec3Normalized(pointToSteerFor(approach, obstacle) - approach.position);
    // One that rests backs away from what comes at its nose.
    const DVector nose = vec3Normalized(shipAxisZ(ship));
    if (wishedMove < leastMove && vec3Dot(nose, wished) < -0.5)
        return {approach.position - nose * leastMove, nose};
    const DVector heading = shipReachableHeading(ship, wished, dt);
    // It brakes until its nose is on the way out, or it would fly on into the obstacle meanwhile.
    const double share = std::max(vec3Dot(heading, wished), 0.0);
    return {approach.position + heading * (std::max(wishedMove, leastMove) * share), heading};
}
