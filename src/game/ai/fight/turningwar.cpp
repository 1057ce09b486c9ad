#include "game/ai/fight/turningwar.h"

#include "game/ai/combat/cloaking.h"
#include "game/ai/fight/maneuver.h"
#include "game/ai/fight/orbitattack.h"
#include "game/ai/fight/reversals.h"
#include "game/ai/gunnery/standoff.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/ai/process/escape.h"
#include "game/ai/process/orbit.h"
#include "math/rotation.h"

namespace {

using Steer = std::function<Steering(const Encounter&)>;

// A slow ship turns inside a fast one.
Steering turnTightly(const Encounter& now, const DVector& direction) {
    constexpr double share = 0.3;
    Course course = now.flyOrDodge(direction);
    course.point = now.pilot.position + (course.point - now.pilot.position) * share;
    return {course, shipUpVectorForTurn(now.ship, direction)};
}

// About the target, in the ship's present plane, so much wider; a sense of -1 turns it round.
Steer circle(double widening, double sense) {
    return [=, radius = 0.0, axis = DVector(),
            side = HullSide::none](const Encounter& now) mutable {
        constexpr double turnedRound = 0.5;
        const DVector radial = -now.toTarget;
        if (now.first) {
            radius = now.distance + widening;
            axis = vec3Cross(radial, vec3dPerpendicularToward(radial, now.pilot.forward)) * sense;
            side = shipPreferredBroadside(now.ship) == Broadside::port ? HullSide::port
                                                                       : HullSide::starboard;
        }
        const DVector along = vec3Cross(axis, radial);
        // Inward: the turn outward at speed would take it out of the fight.
        if (sense < 0 && vec3Dot(now.pilot.forward, along) < turnedRound)
            return turnTightly(now, vec3Normalized(along + now.toTarget));
        const OrbitWish orbit{now.seen.position, radius, now.speed, along};
        const Course course =
            now.flyOrDodge(shipOrbitSolution(now.pilot, now.speed, orbit).heading);
        return Steering{course, sense < 0 ? upToPresent(side, course.heading, now.toTarget)
                                          : upForBroadside(now, course.heading)};
    };
}

Steering tighten(const Encounter& now) {
    constexpr double onTarget = 0.98;
    Steering steering = turnTightly(now, now.toTarget);
    now.considerEmergencyTurn();
    shipAIRequestUncloak(&now.agent);
    steering.status = succeedWhen(vec3Dot(now.pilot.forward, now.toTarget) > onTarget);
    return steering;
}

// Out past the target's tail, where it has the longest way to turn.
Steering breakAway(const Encounter& now) {
    const DVector away = unitOr(-now.toTarget - now.seen.forward() * 0.5, now.pilot.forward);
    shipAICloakIfSafe(now.agent, now.target);
    return {now.flyOrDodge(away), shipUpVectorForTurn(now.ship, away)};
}

Plan wayOut(std::string_view name, Ship* target, PowerMode mode, Steer steer) {
    return maneuverPlan(name, target, spaceRule, [=](const PlanKit& kit) {
        kit.agent.aspectTimer = 0;  // the war is over until they have circled again
        return kit.combatTree(maneuverProcess("TurningWarManeuver", kit, steer), mode,
                              randomBetween(6, 10));
    });
}

}  // namespace

Plan TurningWarManeuverPlan(Ship* target) {
    using enum PowerMode;
    const auto rule = [](RShipAI& agent, Ship* other) {
        return chooseIf(turningWarDetect(agent.ship, other));
    };
    return learningChoice(
        "TurningWarManeuverPlan", ShipCell(target), rule,
        {wayOut("TurningWarManeuver1Plan", target, goingTowardsEnemy, circle(4000, 1)),
         wayOut("TurningWarManeuver2Plan", target, goingTowardsEnemy, tighten),
         wayOut("TurningWarManeuver3Plan", target, flyingAway, breakAway),
         wayOut("TurningWarManeuver4Plan", target, goingTowardsEnemy, circle(0, -1)),
         EmergencyReverseManeuverPlan2(target)});
}
