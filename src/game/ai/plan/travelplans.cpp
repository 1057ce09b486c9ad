#include "game/ai/plan/travelplans.h"

#include "game/ai/agent/conditions.h"
#include "game/ai/combat/cloaking.h"
#include "game/ai/core/random.h"
#include "game/ai/gunnery/ranges.h"
#include "game/ai/motion/forces.h"
#include "game/ai/motion/limits.h"
#include "game/ai/motion/nearestplanet.h"
#include "game/ai/motion/queries.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/ai/plan/cruising.h"
#include "game/ai/plan/orbitplans.h"
#include "game/ai/plan/stopplans.h"
#include "game/ai/power/usable.h"
#include "game/ai/process/behavior.h"
#include "game/ai/process/escape.h"
#include "game/ai/process/flyto.h"
#include "game/ai/process/hide.h"
#include "game/ai/process/monitors.h"
#include "game/ai/process/orbit.h"
#include "game/ship/ship.h"

#include <algorithm>

namespace {

using enum PowerMode;

constexpr double orbitLookout = 20000;
constexpr double planetNearEnoughToChoose = 50000, planetNearEnoughToHide = 200000;

// The goal is where the ship heads in this frame, if no planet is in the way.
ProcessPtr goTo(RShipAI& agent, VectorCell goal) {
    const PlanKit kit(agent, {}, agent.ship == shipGetPlayer() ? 0 : HelmCells::avoidAll);
    const VectorCell waypoint(goal.get());
    return RDisabling(MonitorCloaking(), routeAroundBodies(goal, waypoint),
                      RGoTo(waypoint, kit.point, kit.heading), helmFor(kit), kit.power(flyingAway));
}

// Well clear of the centre's hull, air and pull.
double orbitRadius(const Ship* ship, const Ship* centre) {
    return 1.5 * std::max(SafeDistanceFromShip(ship, centre), shipGravityLimitRadius(ship, centre));
}

// At a pace that leaves the helm room to correct.
ProcessPtr orbitTree(const PlanKit& kit) {
    const Ship* centre = kit.target.get();
    const double radius = centre ? orbitRadius(kit.ship, centre) : 0;
    const double speed = 0.5 * std::min(aiShipMaxSpeed(kit.ship), radius * classTurnRate(kit.ship));
    const VectorCell hint(kit.heading.get());
    return untilGoneThenStop(
        kit, RDisabling(RFlyToOrbit(kit.target, NumberCell(radius), NumberCell(speed), hint,
                                    kit.point, kit.heading, hint),
                        underWay(kit, flyingAway)));
}

Plan orbitUntilEnemyWithin(std::string_view name, Ship* centre, double distance) {
    return leafPlan(name, ShipCell(centre), [=](const PlanKit& kit) {
        return RDisabling(orbitTree(kit), FightFirstEnemyWithin(NumberCell(distance)));
    });
}

ProcessPtr loitering(const PlanKit& kit, ProcessPtr manoeuvre) {
    return RSequential(SetLoiteringFlagProcess(),
                       RDisabling(std::move(manoeuvre), underWay(kit, flyingAway)));
}

ProcessPtr buzzAroundPoint(const PlanKit& kit, const DVector& point) {
    return loitering(kit, RBuzzAroundPoint(VectorCell(point), NumberCell(loiterRadius(kit.ship)),
                                           kit.point, kit.heading));
}

ProcessPtr buzzAroundTarget(const PlanKit& kit, double room) {
    const Ship* centre = kit.target.get();
    const NumberCell radius(
        room + std::max(loiterRadius(kit.ship), centre ? orbitRadius(kit.ship, centre) : 0));
    return RDisabling(kit.gone(),
                      loitering(kit, RBuzzAroundShip(kit.target, radius, kit.point, kit.heading)));
}

// Without this, two sound ships would spend half of a fight on opposite sides of the planet.
bool needsCover(const Ship* ship, const Ship* enemy) {
    constexpr double margin = 5000, hurt = 0.6;
    if (!enemy || shipGapDistance(ship, enemy) > shipMaxMountedWeaponRange(enemy) + margin)
        return false;
    return shipFleeConditionHolds(ship) ||
           resourceGetEfficiency(ship->hull) < hurt * resourceGetEfficiency(enemy->hull);
}

Verdict hidingRule(RShipAI& agent, Ship* other) {
    return chooseIf(resourceBelowLimit(agent.ship->impulse) &&
                    needsCover(agent.ship, other ? other : agent.target()) &&
                    shipFindClosestNearbyPlanet(agent.ship, planetNearEnoughToChoose).body);
}

ProcessPtr hideTree(const PlanKit& kit) {
    // An order's plan is built again as soon as it ends.
    if (shipIsGoneOrHulked(kit.target.get()))
        return RDisabling(slowDownGently(kit.ship), kit.power(flyingAway), waitSeconds(1));
    const double seconds = 12 + 8 * RandomUniform();
    const ShipCell planet(nullptr);
    return RDisabling(
        kit.gone(), kit.guns(),
        RIfThenElse(
            RFindClosestNearbyPlanet(NumberCell(planetNearEnoughToHide), planet),
            RDisabling(waitSeconds(seconds),
                       RHideFromShipBehindPlanet(kit.target, planet, kit.point, kit.heading),
                       helmFor(kit)),
            RDisabling(RCruise(kit.point, kit.heading), helmFor(kit), kit.power(flyingAway),
                       RFail())),
        kit.power(flyingAway));
}

}  // namespace

// --- Going

Plan GoToPlan(DVector point) {
    return shipPlan("GoToPlan", [=](RShipAI& agent) { return goTo(agent, VectorCell(point)); });
}

Plan GoToPtAvoidingEnemiesPlan(DVector point) {
    return shipPlan("GoToPtAvoidingEnemiesPlan", [=](RShipAI& agent) {
        const VectorCell goal(point);
        return RDisabling(routeAroundEnemies(point, goal), goTo(agent, goal));
    });
}

Plan FlyInDirectionPlan(DVector direction, double speed) {
    return shipPlan("FlyInDirectionPlan", [=](RShipAI& agent) {
        const PlanKit kit(agent, {}, HelmCells::avoidAll | int(SteerFlag::reachableHeading));
        return RDisabling(
            RFlyInDirection(VectorCell(direction), NumberCell(speed), kit.point, kit.heading),
            keepClearOfPlanet(kit), helmFor(kit), kit.power(flyingAway));
    });
}

Plan FlyToShipThenAIOffPlan(Ship* ship) {
    return leafPlan("FlyToShipThenAIOffPlan", ShipCell(ship), [](const PlanKit& kit) {
        // One that keeps turning would never let the ship match its velocity.
        constexpr double closeEnough = 20;
        const Ship* other = kit.target.get();
        const double distance = other ? SafeDistanceFromShip(kit.ship, other) : 0;
        const NumberCell gap(other ? distance - kit.ship->radius - other->radius : 0);
        return RSequential(
            RDisabling(kit.gone(), RWithinRange(kit.target, NumberCell(distance + closeEnough)),
                       FlyToShipThenSucceedProcess(kit.target, gap, kit.point, kit.heading),
                       underWay(kit, flyingAway)),
            stopThenAIOff(kit, flyingAway));
    });
}

// --- Loitering

Plan BuzzAroundPointPlan(DVector point) {
    return leafPlan("BuzzAroundPointPlan",
                    [=](const PlanKit& kit) { return buzzAroundPoint(kit, point); });
}

Plan BuzzAroundShipPlan(Ship* other) {
    return leafPlan("BuzzAroundShipPlan", ShipCell(other),
                    [](const PlanKit& kit) { return buzzAroundTarget(kit, 0); });
}

Plan BuzzAroundShipThenPointPlan(Ship* other) {
    return std::make_shared<RPlan>(
        "BuzzAroundShipThenPointPlan", PlanType::sequence,
        std::vector{BuzzAroundShipPlan(other), LoiterAroundCurrentLocationPlan()});
}

Plan LoiterAroundShipPlan(Ship* other) {
    return leafPlan("LoiterAroundShipPlan", ShipCell(other), [](const PlanKit& kit) {
        constexpr double room = 3000;
        return RSequential(buzzAroundTarget(kit, room), loiterHere(kit.agent));
    });
}

Plan LoiterAroundCurrentLocationPlan() {
    return shipPlan("LoiterAroundCurrentLocationPlan", loiterHere);
}

Plan WaitToSeeEnemyPlan(Ship* enemy) {
    return leafPlan("WaitToSeeEnemyPlan", ShipCell(enemy), [](const PlanKit& kit) {
        return RDisabling(buzzAroundPoint(kit, shipPosition(kit.ship)), kit.gone(),
                          RCanSee(kit.target));
    });
}

Plan OrbitPlan(Ship* centre) { return leafPlan("Orbit", ShipCell(centre), orbitTree); }

Plan WaitInOrbitPlan(Ship* centre) {
    return orbitUntilEnemyWithin("WaitInOrbitPlan", centre, orbitLookout);
}

Plan WaitInOrbitForEnemyToGetClosePlan(Ship* centre, double distance) {
    return orbitUntilEnemyWithin("WaitInOrbitForEnemyToGetClosePlan", centre, distance);
}

// --- Fleeing

Plan FleeShipPlan(Ship* other, double clearance) {
    return leafPlan("FleeShipPlan", ShipCell(other), [=](const PlanKit& kit) {
        return untilGoneThenStop(
            kit, RDisabling(RFleeShip(kit.target, NumberCell(clearance), kit.point, kit.heading),
                            underWay(kit, flyingAway)));
    });
}

Plan FleeEnemiesPlan() {
    return leafPlan("FleeEnemiesPlan", [](const PlanKit& kit) {
        return RDisabling(RFleeEnemies(kit.point, kit.heading), underWay(kit, flyingAway));
    });
}

Plan EvasiveRunPlan(Ship* other) {
    return leafPlan("EvasiveRunPlan", ShipCell(other), [](const PlanKit& kit) {
        constexpr double gain = 5000;
        const Ship* pursuer = kit.target.get();
        return RDisabling(kit.gone(),
                          evasiveRun(kit, gain + (pursuer ? shipDistance(kit.ship, pursuer) : 0)));
    });
}

Plan HideBehindPlanetPlan(Ship* other) {
    return learningPlan(
        "HideBehindPlanetPlan", ShipCell(other), hidingRule,
        [given = other != nullptr](const PlanKit& kit) {
            return hideTree(given ? kit : PlanKit(kit.agent, ShipCell(kit.agent.target())));
        });
}
