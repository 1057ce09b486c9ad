#include "game/ai/fight/engage.h"

#include "game/ai/combat/cloaking.h"
#include "game/ai/fight/skirting.h"
#include "game/ai/gunnery/bearing.h"
#include "game/ai/gunnery/ranges.h"
#include "game/ai/gunnery/targetvalue.h"
#include "game/ai/motion/limits.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/ai/power/usable.h"
#include "game/ai/process/dodge.h"
#include "game/ai/process/flyto.h"
#include "game/ai/process/inplace.h"
#include "game/ai/process/monitors.h"
#include "game/ai/process/orbit.h"
#include "game/ai/process/pursuit.h"
#include "game/ship/ship.h"

#include <algorithm>
#include <numbers>

namespace {

bool isFighter(const Ship* ship) { return ship->flags2.has(ShipState2::carriedFighter); }

Verdict inPlaceRule(RShipAI& agent, Ship* target) {
    constexpr double fastestOpening = 400, leastSeconds = 8;
    const Ship* ship = agent.ship;
    if (!resourceBelowLimit(ship->impulse)) return Verdict::choose;
    if (isFighter(ship)) return Verdict::veto;

    const Sighting seen = perceive(agent, target);
    DVector line = seen.position - shipPosition(ship);
    const double gap = dvectorNormalize(line) - ship->radius - target->radius;
    if (gap < ship->radius || gap > std::max(ship->radius + 1000.0, 5000.0) ||
        !agent.CanSee(target))
        return Verdict::veto;
    const double opening = vec3Dot(seen.velocity - shipWorldVelocity(ship), line);
    return chooseIf(opening <= fastestOpening && gap >= -opening * leastSeconds &&
                    shipTimeToContact(ship, target) >= leastSeconds);
}

// Whether its guns cover a fighter now, or will where it would come to sit: behind a target that
// moves, before one that doesn't.
bool coversFollower(const Ship* target, const Ship* fighter) {
    constexpr double allowance = std::numbers::pi / 9, moving = 200, far = 100000;
    if (shipCanAimAtShip(target, fighter, allowance)) return true;
    const double speed = vec3dLength(shipVelocityInShipFrame(target));
    const DVector point = shipPosition(target) + shipAxisZ(target) * (speed > moving ? -far : far);
    return speed != moving && shipCanAimAtPoint(target, point, allowance);
}

Verdict followRule(RShipAI& agent, Ship* target) {
    if (agent.NearestPlanet()) return Verdict::veto;
    if (isFighter(agent.ship)) {
        if (!resourceBelowLimit(agent.ship->impulse)) return Verdict::choose;
        if (coversFollower(target, agent.ship)) return Verdict::veto;
    }
    return chooseIf(shipAIOutgunnedBy(&agent, target));
}

void uncloakWithinReach(const Encounter& now) {
    if (now.distance - now.radii <= shipMaxWeaponRange(now.ship)) shipAIRequestUncloak(&now.agent);
}

// Wide around the target's flank, and from astern in on its tail.
Steering circleBehind(const Encounter& now, const Ship* second, double factor) {
    constexpr double onItsTail = 0.7, room = 2000;
    const double standoff = factor * now.radii + room;
    const DVector ahead = now.seen.forward();
    uncloakWithinReach(now);
    if (vec3Dot(ahead, now.toTarget) > onItsTail)
        return {shipPursuitSolution(now.agent, now.target, shipPassingPoint(now.ship, now.target),
                                    standoff, now.speed)};

    // Head-on, it goes round on the side that it is heading for.
    DVector hint = now.pilot.forward * 0.5 - ahead;
    if (second) hint += vec3Normalized(now.seen.position - shipPosition(second));
    const double wide = std::max(standoff + now.radii, 1.3 * shipTimeToTurn(now.ship, now.speed));
    const OrbitWish orbit{now.seen.position, wide, now.speed, hint};
    const Course course = now.flyOrDodge(shipOrbitSolution(now.pilot, now.speed, orbit).heading);
    return {course, upForBroadside(now, course.heading)};
}

Steering runDown(const Encounter& now) {
    constexpr double standoff = 2500;
    uncloakWithinReach(now);
    return {shipPursuitSolution(now.agent, now.target, shipPassingPoint(now.ship, now.target),
                                standoff, now.speed),
            {},
            succeedWhen(vec3Dot(now.seen.velocity, now.toTarget) < 0)};
}

}  // namespace

Plan FightInPlacePlan(Ship* target) {
    return maneuverPlan("FightInPlacePlan", target, inPlaceRule, [](const PlanKit& kit) {
        constexpr double amfpGap = 200;
        const double seconds = randomBetween(12, 17);
        return maneuverTree(kit,
                            RDisabling(RTractorFight1(kit.target, kit.point, kit.up, kit.heading),
                                       kit.flyU(), kit.guns(amfpGap),
                                       kit.power(PowerMode::fightingInPlace), waitSeconds(seconds)),
                            helmWithUp(kit));
    });
}

Plan FaceAndFollowPlan(Ship* target) {
    return maneuverPlan("FaceAndFollowPlan", target, followRule, [](const PlanKit& kit) {
        constexpr double amfpGap = 100;
        const NumberCell standoff(randomBetween(0, 1000) + 2 * kit.ship->radius);
        const double seconds = randomBetween(12, 17);
        return RDisabling(
            kit.gone(), RStickToTargetShip(kit.target, standoff, kit.point, kit.heading), kit.fly(),
            kit.guns(amfpGap), kit.power(PowerMode::goingTowardsEnemy), waitSeconds(seconds));
    });
}

Plan FaceAndFollowEnemyPlan(Ship* target) {
    return maneuverPlan("FaceAndFollowEnemyPlan", target, spaceRule, [](const PlanKit& kit) {
        const NumberCell standoff(randomBetween(2500, 4000));
        return kit.combatTree(RStickToTargetShip(kit.target, standoff, kit.point, kit.heading),
                              PowerMode::goingTowardsEnemy, randomBetween(8, 12));
    });
}

Plan CircleBehindEnemyPlan(Ship* second, double factor, Ship* target) {
    const auto steer = [factor, other = ShipCell(second)](const Encounter& now) {
        return circleBehind(now, other.get(), factor);
    };
    return maneuverPlan("CircleBehindEnemyPlan", target, spaceRule, [=](const PlanKit& kit) {
        return kit.combatTree(maneuverProcess("CircleBehindEnemyProcess", kit, steer),
                              PowerMode::goingTowardsEnemy, randomBetween(10, 15));
    });
}

Plan AttackFleeingEnemyPlan(Ship* target) {
    const auto rule = [](RShipAI& agent, Ship* other) {
        constexpr double fleeing = 200, leastGap = 3000;
        const Sighting seen = perceive(agent, other);
        const DVector line = vec3Normalized(seen.position - shipPosition(agent.ship));
        const bool flees =
            vec3Dot(seen.velocity, line) > fleeing && shipGapDistance(agent.ship, other) > leastGap;
        return flees ? spaceRule(agent) : Verdict::veto;
    };
    return maneuverPlan("AttackFleeingEnemyPlan", target, rule, [](const PlanKit& kit) {
        return kit.combatTree(maneuverProcess("AttackFleeingEnemyProcess", kit, runDown),
                              PowerMode::goingTowardsEnemy, randomBetween(10, 15));
    });
}

Plan FlyToDistantShipPlan(Ship* target, double distance) {
    const auto rule = [distance](RShipAI& agent, Ship* other) {
        return chooseIf(shipDistance(agent.ship, other) > distance &&
                        resourceBelowLimit(agent.ship->impulse));
    };
    return maneuverPlan("FlyToDistantShipPlan", target, rule, [distance](const PlanKit& kit) {
        constexpr double gap = 5000, longest = 30;
        return RDisabling(
            kit.gone(),
            FlyToShipThenSucceedProcess(kit.target, NumberCell(gap), kit.point, kit.heading),
            DetourAroundPlanet(kit, {}), RWithinRange(kit.target, NumberCell(distance)), kit.fly(),
            kit.power(PowerMode::flyingAway), waitSeconds(longest));
    });
}
