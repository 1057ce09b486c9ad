#include "game/ai/plan/stopplans.h"

#include "game/ai/agent/shipprocess.h"
#include "game/ai/combat/cloaking.h"
#include "game/ai/combat/threats.h"
#include "game/ai/core/compounds.h"
#include "game/ai/fight/fightplan.h"
#include "game/ai/plan/attackplans.h"
#include "game/ai/plan/offplan.h"
#include "game/ai/process/escape.h"
#include "game/ai/process/helm.h"
#include "game/ai/process/monitors.h"
#include "game/ai/process/pursuit.h"
#include "game/ai/process/stop.h"
#include "game/ai/process/wiring.h"
#include "game/ship/ship.h"

ProcessPtr FightFirstEnemyWithin(NumberCell distance) {
    return shipProcess("FightFirstEnemyWithin", {distance}, {}, [=](const ShipStep& step) {
        const NearestEnemy enemy = shipNearestEnemyToFight(step.ship);
        if (enemy.ship && enemy.distance <= distance.get()) {
            step.agent.SetTarget(enemy.ship);
            step.agent.SendPlannerMessage(PM_SET_PLAN, 0, FightPlan(enemy.ship));
        }
        return Status::running;
    });
}

ProcessPtr slowDownGently(const Ship* ship) {
    const HelmCells helm(ship);
    const NumberCell rate(0.1 * ship->MaxAcceleration.z);
    // At rest RSlowToStop writes nothing, and by then the ship may be far from where it is now.
    return RDisabling(RStopX(helm.point, helm.heading), RSlowToStop(rate, helm.point, helm.heading),
                      helmFor(helm));
}

Plan StopPlan() {
    return shipPlan("Stop", [](RShipAI& agent) { return slowDownGently(agent.ship); });
}

Plan StopThenAIOffPlan() {
    return shipPlan("StopThenAIOff", [](RShipAI& agent) {
        return RSequential(RDisabling(SucceedWhenStopped(), slowDownGently(agent.ship)),
                           TurnShipAIOff());
    });
}

Plan XStopPlan() {
    return shipPlan("XStop", [](RShipAI& agent) {
        const HelmCells helm(agent.ship);
        return RDisabling(RStopX(helm.point, helm.heading),
                          RUpdateShipCoordsX({}, helm.point, helm.heading));
    });
}

Plan CoastThenStopPlan(double seconds) {
    return shipPlan("CoastThenStopPlan", [=](RShipAI& agent) {
        const HelmCells helm(agent.ship);
        return RDisabling(CoastThenStop(NumberCell(seconds), helm.point, helm.heading),
                          helmFor(helm));
    });
}

Plan StopAndFacePlan(Ship* ship) {
    return shipPlan("StopAndFacePlan", [other = ShipCell(ship)](RShipAI& agent) {
        const HelmCells helm(agent.ship);
        const double radii = agent.ship->radius + (other.get() ? other.get()->radius : 0);
        return RDisabling(RStopAndFace(other, NumberCell(1.5 * radii), helm.point, helm.heading),
                          helmNear(helm, other));
    });
}

Plan WaitPlan(double distance) {
    return shipPlan("WaitPlan", [=](RShipAI& agent) {
        const HelmCells helm(agent.ship);
        return RDisabling(SafeSlowToStopProcess(helm.point, helm.up, helm.heading),
                          UpdateShipCoordsPYZ({}, helm.point, helm.up, helm.heading, helm.flags),
                          MonitorCloaking(), FightFirstEnemyWithin(NumberCell(distance)));
    });
}
