#include "game/ai/fight/dives.h"

#include "game/ai/fight/maneuver.h"
#include "game/ai/gunnery/standoff.h"
#include "game/ai/motion/limits.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/ai/process/dive.h"
#include "game/ship/flight/commands.h"
#include "game/ship/ship.h"
#include "game/ship/systems/curves.h"

namespace {

Verdict diveRule(RShipAI& agent, const Ship* target, double distance) {
    constexpr double shortestDive = 2000, clearance = 1000;
    const Ship* ship = agent.ship;
    const double gap = shipGapDistance(ship, target), radii = double(ship->radius) + target->radius;
    return chooseIf(!agent.NearestPlanet() && gap >= distance + shortestDive &&
                    radii + gap >= shipTurnStandoffDistance(ship, target, radii + clearance));
}

// The dive ends where the tangent begins to a turn that passes the target at the distance.
ProcessPtr diveTree(const PlanKit& kit, double distance, double speedFraction) {
    const double speed = speedFraction * shipGetMaxImpulseSpeed(kit.ship) * randomBetween(1, 1.2);
    const double turnRadius = shipTimeToTurn(kit.ship, speed);
    const double toTurnCentre = bothRadii(kit) + turnRadius + randomBetween(0, 1000) + distance;
    const double runIn = std::sqrt(toTurnCentre * toTurnCentre - turnRadius * turnRadius);
    const NumberCell endSpeed(shipMaxSpeedForTurnRadius(kit.ship, turnRadius));
    const double seconds = randomBetween(15, 21);
    return RDisabling(
        kit.gone(),
        REvasiveDive(kit.target, NumberCell(runIn), endSpeed, kit.point, kit.up, kit.heading),
        kit.flyU(), kit.guns(runIn), kit.power(PowerMode::goingTowardsEnemy), waitSeconds(seconds));
}

Plan DiveInToDistancePlan(std::string_view name, double distance, double speedFraction,
                          Ship* target) {
    return maneuverPlan(
        name, target, [=](RShipAI& agent, Ship* other) { return diveRule(agent, other, distance); },
        [=](const PlanKit& kit) { return diveTree(kit, distance, speedFraction); });
}

Plan diveFamily(std::string_view name, const char* suffix, double speedFraction, Ship* target) {
    std::vector<Plan> dives;
    for (const int distance : {1000, 2000, 3000, 4000})
        dives.push_back(
            DiveInToDistancePlan("DiveInToDistancePlan" + std::to_string(distance) + suffix,
                                 distance, speedFraction, target));
    const auto rule = [speedFraction](RShipAI& agent, Ship* other) {
        const Resource* drive = agent.ship->impulse;
        const double power = std::lerp<double>(resourceGetPowerLow(drive),
                                               resourceGetPowerHigh(drive), speedFraction);
        return chooseIf(other && spaceRule(agent) != Verdict::veto &&
                        powerSuffices(agent.ship, other, power));
    };
    return learningChoice(name, ShipCell(target), rule, std::move(dives));
}

}  // namespace

Plan DiveFullVelPlan(Ship* target) { return diveFamily("DiveFullVelPlan", "FullVel", 1, target); }

Plan DiveHalfVelPlan(Ship* target) { return diveFamily("DiveHalfVelPlan", "HalfVel", 0.5, target); }

Plan DiveQuarterVelPlan(Ship* target) {
    return diveFamily("DiveQuarterVelPlan", "QtrVel", 0.25, target);
}
