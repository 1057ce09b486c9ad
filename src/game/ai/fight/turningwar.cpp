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

// About the target, in the ship's present plane, so much wider; a sense of -1 turns it round.
Steer circle(double widening, double sense) {
    return [=, radius = 0.0, axis = DVector(),
            side = HullSide::none](const Encounter& now) mutable {
        const DVector radial = -now.toTarget;
        if (now.first) {
            radius = now.distance + widening;
            axis = vec3Cross(radial, vec3dPerpendicularToward(radial, now.pilot.forward)) * sense;
            side = shipPreferredBroadside(now.ship) == Broadside::port ? HullSide::port
                                                                       : HullSide::starboard;
        }
        const OrbitWish orbit{now.seen.position, radius, now.speed, vec3Cross(axis, radial)};
        const Course course =
            now.flyOrDodge(shipOrbitSolution(now.pilot, now.speed, orbit).heading);
        return Steering{course, sense < 0 ? upToPresent(side, course.heading, now.toTarget)
                                          : upForBroadside(now, course.heading)};
    };
}

// A slow ship turns inside a fast one.
Steering tighten(const Encounter& now) {
    constexpr double share = 0.3, onTarget = 0.98;
    Course course = now.flyOrDodge(now.toTarget);
    course.point = now.pilot.position + (course.point - now.pilot.position) * share;
    now.considerEmergencyTurn();
    shipAIRequestUncloak(&now.agent);
    return {course, shipUpVectorForTurn(now.ship, now.toTarget),
            succeedWhen(vec3Dot(now.pilot.forward, now.toTarget) > onTarget)};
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
