#include "game/ai/process/formation.h"

#include "game/ship/ship.h"
#include "game/world/galaxy/wingmen.h"
#include "math/profiles.h"
#include "math/rotation.h"

#include <algorithm>

namespace {

Course wayToPlace(const Pilot& pilot, const DVector& leader, const DVector& place) {
    const DVector arm = place - leader, fromLeader = pilot.position - leader;
    const DVector fromPlace = pilot.position - place;
    // Beyond the place, or within the sphere that has the arm as its diameter.
    if (vec3Dot(fromPlace, arm) >= 0 || vec3Dot(fromPlace, fromLeader) <= 0)
        return pilot.straightTo(place, pilot.topSpeed);

    const DVector radial = vec3Normalized(fromLeader);
    const DVector axis = vec3Cross(radial, vec3dPerpendicularToward(radial, vec3Normalized(arm)));
    const Circle ring(leader, axis, vec3dLength(arm));
    const CircleEntry entry(ring, radial, vec3dLength(fromLeader));
    const double arc = ring.arcBetween(entry.joint, arm), arcSpeed = pilot.turnSpeed(ring.radius);
    if (!entry.fromInside) {
        const double s = PositionTimeDtFromNowForStepDown2x(
            -(entry.length + arc), pilot.dt, -arc, 0, arcSpeed, pilot.topSpeed, pilot.braking);
        return entry.at(arc + std::min(s, 0.0));
    }
    const double s = PositionTimeDtFromNowForStepUpThenDown(
        -entry.length, pilot.dt, arc, pilot.turnSpeed(ring.radius / 2), arcSpeed, 0, pilot.braking,
        pilot.thrust);
    const Course course = entry.at(std::min(s, arc));
    return {course.point + course.heading * std::max(s - arc, 0.0), course.heading};
}

}  // namespace

Course formationSolution(const Pilot& pilot, const Sighting& leader, const DVector& offset) {
    const DVector place = leader.position + leader.orientation * offset;
    Course course = pilot.reachable(wayToPlace(pilot, leader.position, place));

    // Near its place it lines up with the leader.
    const double left = vec3dLength(place - pilot.position);
    const double aligned = 0.05 * pilot.radius, free = 0.2 * pilot.radius;
    if (left < free)
        course.heading = pilot.reach(vec3dTurnTowardLimited(leader.forward(), course.heading,
                                                            (left - aligned) / (free - aligned)));
    return course;
}

ProcessPtr RFollowPattern(ShipCell leader, VectorCell offset, VectorCell point,
                          VectorCell heading) {
    return solverProcessBy("RFollowPattern", leader, {leader, offset}, {point, heading},
                           [=](const ShipStep&, const Pilot& pilot, const Sighting& seen) {
                               return formationSolution(pilot, seen, offset.get());
                           });
}

ProcessPtr FollowAsWingman(VectorCell point, VectorCell heading, ShipCell leader) {
    const auto fly = [=, out = CourseCells{point, heading}](const ShipStep& step) {
        Ship* const boss = shipGetLeader(step.ship);
        leader.set(boss);
        if (!boss) return out.hold(step.ship);
        return out.set(formationSolution(Pilot(step), perceive(step.agent, boss),
                                         DVector(step.ship->attachNode->offset)));
    };
    return shipProcess("FollowAsWingman", {}, {point, heading, leader}, fly);
}
