#include "game/ai/fight/nearplanet.h"

#include "game/ai/fight/search.h"
#include "game/ai/fight/skirting.h"
#include "game/ai/gunnery/ranges.h"
#include "game/ai/motion/limits.h"
#include "game/ai/motion/nearestplanet.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/ai/process/behavior.h"
#include "game/ai/process/dive.h"
#include "game/ai/process/monitors.h"
#include "game/ai/process/orbit.h"
#include "game/ai/process/pursuit.h"
#include "game/ship/ship.h"
#include "math/interpolate.h"
#include "math/rotation.h"

#include <numbers>

namespace {

constexpr double diveGap = 3500, shortestDive = 2000;

// At its present height if that is clear, setting out toward where the target was.
ProcessPtr CircleNearestPlanet(const PlanKit& kit) {
    constexpr double highest = 30000;  // above the clear orbit
    const auto circle = [target = kit.target, planet = Ref<Ship>(), axis = DVector(), radius = 0.0](
                            const ShipStep& step, const Pilot& pilot) mutable {
        if (step.first) planet = shipFindClosestNearbyPlanet(step.ship, never).body;
        if (!planet) return pilot.hold();
        const DVector centre = shipPosition(planet.get());
        const DVector radial = unitOr(pilot.position - centre, pilot.forward);
        if (step.first) {
            const double clear = planetClearOrbit(step.ship, planet.get());
            radius = std::clamp(vec3dLength(pilot.position - centre), clear, clear + highest);
            const DVector hint = target.get()
                                     ? perceive(step.agent, target.get()).position - pilot.position
                                     : pilot.forward;
            axis = vec3Cross(radial, vec3dPerpendicularToward(radial, hint));
        }
        const double speed = shipExpectedSpeed(step.ship, target.get());
        return shipOrbitSolution(pilot, speed, {centre, radius, speed, vec3Cross(axis, radial)});
    };
    return solverProcess("CircleNearestPlanet", {kit.target}, {kit.point, kit.heading}, circle);
}

}  // namespace

Plan StickToTargetShipNearPlanetPlan(Ship* target, Ship* planet) {
    const auto build = [body = ShipCell(planet)](const PlanKit& kit) {
        const NumberCell standoff(randomBetween(2500, 4000));
        return kit.combatTree(
            RDisabling(RStickToTargetShip(kit.target, standoff, kit.point, kit.heading),
                       DetourAroundPlanet(kit, body)),
            PowerMode::goingTowardsEnemy, randomBetween(8, 12));
    };
    return maneuverPlan("StickToTargetShipNearPlanetPlan", target, planetRule, build);
}

Plan DiveAtTargetShipNearPlanetPlan(Ship* target, Ship* planet) {
    const auto rule = [](RShipAI& agent, Ship* other) {
        const bool room = shipGapDistance(agent.ship, other) >= diveGap + shortestDive;
        return room ? planetRule(agent) : Verdict::veto;
    };
    const auto build = [body = ShipCell(planet)](const PlanKit& kit) {
        constexpr double veerSeconds = 4;
        const NumberCell distance(bothRadii(kit) + diveGap), speed(aiShipMaxSpeed(kit.ship));
        return kit.combatTree(
            RSequential(RDisabling(REvasiveDive(kit.target, distance, speed, kit.point, kit.up,
                                                kit.heading),
                                   DetourAroundPlanet(kit, body)),
                        RDisabling(FlyAwayClearOfPlanet(kit, body, std::numbers::pi / 2),
                                   waitSeconds(veerSeconds))),
            PowerMode::flyingAway, randomBetween(15, 21));
    };
    return maneuverPlan("DiveAtTargetShipNearPlanetPlan", target, rule, build);
}

Plan FlyAwayFromTargetShipNearPlanetPlan(Ship* target, Ship* planet, double angle) {
    const auto rule = [](RShipAI& agent, Ship* other) {
        const bool inReach = shipGapDistance(agent.ship, other) <= shipMaxMountedWeaponRange(other);
        return inReach ? planetRule(agent) : Verdict::veto;
    };
    const auto build = [angle, body = ShipCell(planet)](const PlanKit& kit) {
        return kit.combatTree(FlyAwayClearOfPlanet(kit, body, angle), PowerMode::goingTowardsEnemy,
                              randomBetween(5, 9));
    };
    return maneuverPlan("FlyAwayFromTargetShipNearPlanetPlan", target, rule, build);
}

Plan LookForEnemyNearPlanetPlan(Ship* target) {
    const auto rule = [](RShipAI& agent, Ship* other) {
        if (!agent.NearestPlanet() || agent.CanSee(other)) return Verdict::veto;
        return shipShouldSearchForCloakedShip(&agent, other) ? Verdict::mandate : planetRule(agent);
    };
    return learningPlan(
        "LookForEnemyNearPlanetPlan", ShipCell(target), rule, [](const PlanKit& kit) {
            constexpr double patience = 30;
            return RSequential(SetLoiteringFlagProcess(),
                               RDisabling(CircleNearestPlanet(kit), helmFor(kit), kit.guns(),
                                          kit.power(PowerMode::flyingAway), RCanSee(kit.target),
                                          waitSeconds(patience)));
        });
}
