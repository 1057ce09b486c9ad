#include "game/ai/plan/travelplans.h"

#include "base/notyet.h"
#include "game/ai/agent/shipprocess.h"
#include "game/ai/combat/cloaking.h"
#include "game/ai/core/compounds.h"
#include "game/ai/motion/forces.h"
#include "game/ai/motion/limits.h"
#include "game/ai/plan/orbitplans.h"
#include "game/ai/plan/stopplans.h"
#include "game/ai/process/flyto.h"
#include "game/ai/process/monitors.h"
#include "game/ai/process/orbit.h"
#include "game/ai/process/wiring.h"
#include "game/ship/ship.h"

namespace {

// Well clear of the centre's hull, air and pull, at a pace that leaves the helm room to correct.
ProcessPtr circleAround(const Ship* ship, ShipCell centre) {
    const double radius = 1.5 * std::max(SafeDistanceFromShip(ship, centre.get()),
                                         shipGravityLimitRadius(ship, centre.get()));
    const double speed = 0.5 * std::min(aiShipMaxSpeed(ship), radius * shipMaxTurnRate(ship));
    const HelmCells helm(ship);
    const VectorCell hint(helm.heading.get());
    return RDisabling(RFlyToOrbit(centre, NumberCell(radius), NumberCell(speed), hint, helm.point,
                                  helm.heading, hint),
                      helmFor(helm, centre));
}

}  // namespace

Plan GoToPlan(DVector point) {
    return shipPlan("GoToPlan", [=](RShipAI& agent) {
        const HelmCells helm(agent.ship, agent.ship == shipGetPlayer() ? 0 : HelmCells::avoidAll);
        const VectorCell waypoint(point);
        return RDisabling(MonitorCloaking(), routeAroundBodies(point, waypoint),
                          RGoTo(waypoint, helm.point, helm.heading), helmFor(helm));
    });
}

Plan GoToPtAvoidingEnemiesPlan(DVector) {
    NOT_YET();
    return std::make_shared<RPlan>("GoToPtAvoidingEnemiesPlan");
}

Plan FlyInDirectionPlan(DVector direction, double speed) {
    return shipPlan("FlyInDirectionPlan", [=](RShipAI& agent) {
        const HelmCells helm(agent.ship, HelmCells::avoidAll | int(SteerFlag::reachableHeading));
        return RDisabling(
            RFlyInDirection(VectorCell(direction), NumberCell(speed), helm.point, helm.heading),
            helmFor(helm));
    });
}

Plan FlyToShipThenAIOffPlan(Ship*) {
    NOT_YET();
    return std::make_shared<RPlan>("FlyToShipThenAIOffPlan");
}

Plan BuzzAroundPointPlan(DVector) {
    NOT_YET();
    return std::make_shared<RPlan>("BuzzAroundPointPlan");
}

Plan BuzzAroundShipPlan(Ship*) {
    NOT_YET();
    return std::make_shared<RPlan>("BuzzAroundShipPlan");
}

Plan BuzzAroundShipThenPointPlan(Ship*) {
    NOT_YET();
    return std::make_shared<RPlan>("BuzzAroundShipThenPointPlan");
}

Plan LoiterAroundCurrentLocationPlan() {
    NOT_YET();
    return std::make_shared<RPlan>("LoiterAroundCurrentLocationPlan");
}

Plan OrbitPlan(Ship* ship) {
    return shipPlan("Orbit", [centre = ShipCell(ship)](RShipAI& agent) {
        if (!centre.get()) return slowDownGently(agent.ship);
        return RSequential(
            RDisabling(SucceedWhenShipNoLongerExists(centre), circleAround(agent.ship, centre)),
            slowDownGently(agent.ship));
    });
}

Plan WaitInOrbitPlan(Ship*) {
    NOT_YET();
    return std::make_shared<RPlan>("WaitInOrbitPlan");
}

Plan WaitInOrbitForEnemyToGetClosePlan(Ship*, double) {
    NOT_YET();
    return std::make_shared<RPlan>("WaitInOrbitForEnemyToGetClosePlan");
}

Plan FleeShipPlan(Ship* ship, double clearance) {
    return shipPlan("FleeShipPlan", [=, other = ShipCell(ship)](RShipAI& agent) {
        const HelmCells helm(agent.ship);
        return RSequential(
            RDisabling(SucceedWhenShipNoLongerExists(other),
                       RFleeShip(other, NumberCell(clearance), helm.point, helm.heading),
                       helmNear(helm, other)),
            slowDownGently(agent.ship));
    });
}

Plan FleeEnemiesPlan() {
    NOT_YET();
    return std::make_shared<RPlan>("FleeEnemiesPlan");
}

Plan HideBehindPlanetPlan(Ship*) {
    NOT_YET();
    return std::make_shared<RPlan>("HideBehindPlanetPlan");
}
