#include "game/ai/fight/retreats.h"

#include "game/ai/agent/conditions.h"
#include "game/ai/core/difficulty.h"
#include "game/ai/fight/maneuver.h"
#include "game/ai/fight/skirting.h"
#include "game/ai/gunnery/ranges.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/ai/plan/flyawayplan.h"
#include "game/ai/plan/travelplans.h"
#include "game/ai/power/usable.h"
#include "game/ai/process/behavior.h"
#include "game/ai/process/escape.h"
#include "game/ai/process/monitors.h"
#include "game/ai/process/pursuit.h"
#include "game/ai/process/stop.h"
#include "game/ship/ship.h"

#include <algorithm>
#include <numbers>

namespace {

// `dodgeFrom` is the direction that a dodge of the target sets out from.
Steering retreat(const Encounter& now, const DVector& direction, const DVector& dodgeFrom) {
    const std::optional<Course> dodge = shipDodgeUnlessHeavier(now.ship, now.target, dodgeFrom);
    shipAICloakIfSafe(now.agent, now.target);
    if (dodge) return {*dodge};
    return {now.flyAlong(direction), shipUpVectorForTurn(now.ship, direction)};
}

Steering straightAway(const Encounter& now) {
    const Steering steering = retreat(now, -now.toTarget, -now.toTarget);
    now.considerEmergencyTurn();
    return steering;
}

Steering towardPole(const Encounter& now) {
    constexpr double endless = 1e10;
    const DVector up = shipAxisY(now.target);
    const DVector pole =
        now.seen.position + up * (vec3Dot(up, now.toTarget) > 0 ? -endless : endless);
    return retreat(now, vec3Normalized(pole - now.pilot.position), now.toTarget);
}

DVector offsetFrom(RShipAI& agent, const Ship* target) {
    return shipPosition(agent.ship) - perceive(agent, target).position;
}

bool isWithinGap(RShipAI& agent, const Ship* target, double gap) {
    return vec3dLength(offsetFrom(agent, target)) <= gap + target->radius + agent.ship->radius;
}

double reachOf(const Ship* target) { return std::max(shipMaxMountedWeaponRange(target), 8000.0); }

Verdict simpleRule(RShipAI& agent, Ship* target) {
    constexpr double margin = 2000;
    if (spaceRule(agent) == Verdict::veto) return Verdict::veto;
    return chooseIf(isWithinGap(agent, target, reachOf(target) + margin));
}

Verdict polarRule(RShipAI& agent, Ship* target) {
    if (spaceRule(agent) == Verdict::veto) return Verdict::veto;
    const DVector up = shipAxisY(target);
    const double climb = vec3Dot(shipAxisZ(agent.ship), up);
    const bool leavesItsPlane =
        vec3Dot(up, offsetFrom(agent, target)) > 0 ? climb >= 0 : climb <= 0;
    return chooseIf(leavesItsPlane && isWithinGap(agent, target, reachOf(target) / 2));
}

ProcessPtr runForAMoment(const PlanKit& kit) {
    const double seconds = randomBetween(3, 5);
    return RDisabling(kit.power(PowerMode::flyingAway), RCantGetAwayFrom(kit.target),
                      waitSeconds(seconds));
}

// The other ways to flee are all vetoed at some distance, or near a planet. Out of every gun's
// reach it waits: a ship that flew on would soon be beyond everybody's sensors, and the battle
// without end.
Plan KeepAwayPlan(Ship* target) {
    return maneuverPlan("KeepAwayPlan", target, anywhere, [](const PlanKit& kit) {
        constexpr double farEnough = 30000;
        ProcessPtr manoeuvre = shipGapDistance(kit.ship, kit.target.get()) < farEnough
                                   ? FlyAwayClearOfPlanet(kit, {}, 0)
                                   : SafeSlowToStopProcess(kit.point, kit.up, kit.heading);
        return kit.combatTree(std::move(manoeuvre), PowerMode::flyingAway, randomBetween(5, 10));
    });
}

}  // namespace

Plan SimpleRetreatPlan(Ship* target) {
    return maneuverPlan("SimpleRetreatPlan", target, simpleRule, [](const PlanKit& kit) {
        return maneuverTree(
            kit,
            RDisabling(maneuverProcess("SimpleRetreatProcess", kit, straightAway),
                       helmFor(kit, kit.target), gunsWithoutAmfp(kit), runForAMoment(kit)),
            helmWithUp(kit));
    });
}

Plan PolarRetreatPlan(Ship* target) {
    return maneuverPlan("PolarRetreatPlan", target, polarRule, [](const PlanKit& kit) {
        return maneuverTree(
            kit,
            RDisabling(maneuverProcess("PolarRetreatProcess", kit, towardPole), kit.flyU(),
                       RShootAtEnemies(kit.target, kit.shoot), runForAMoment(kit)),
            helmFor(kit, kit.target));
    });
}

Plan EvadePlan(Ship* target) {
    using std::numbers::pi;
    // Above the lowest difficulty only who has nothing to shoot with.
    const auto rule = [](RShipAI& agent, Ship* other) {
        return mandateIf(other && shipFleeConditionHolds(agent.ship) &&
                         (GetAIDifficulty() == 0 || shipMaxMountedWeaponRange(agent.ship) == 0) &&
                         resourceBelowLimit(agent.ship->impulse));
    };
    return learningChoice(
        "EvadePlan", ShipCell(target), rule,
        {FlyAwayFromTargetShipPlan("FlyAwayFromTargetShipPlan_PId2", target, pi / 2),
         FlyAwayFromTargetShipPlan("FlyAwayFromTargetShipPlan_PId3", target, pi / 3),
         HideBehindPlanetPlan(nullptr), SimpleRetreatPlan(target), PolarRetreatPlan(target),
         KeepAwayPlan(target)},
        [](const PlanKit&) { return SetFleeingFlagProcess(); });
}
