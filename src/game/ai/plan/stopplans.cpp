#include "game/ai/plan/stopplans.h"

#include "game/ai/combat/cloaking.h"
#include "game/ai/combat/threats.h"
#include "game/ai/fight/fightplan.h"
#include "game/ai/plan/cruising.h"
#include "game/ai/power/management.h"
#include "game/ai/process/escape.h"
#include "game/ai/process/helm.h"
#include "game/ai/process/stop.h"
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
                      helmFor(helm), CutThrottleInBeam());
}

Plan StopPlan() {
    return leafPlan("Stop", [](const PlanKit& kit) {
        return RDisabling(slowDownGently(kit.ship), kit.power(PowerMode::fightingInPlace));
    });
}

Plan StopThenAIOffPlan() {
    return leafPlan("StopThenAIOff", [](const PlanKit& kit) {
        return stopThenAIOff(kit, PowerMode::fightingInPlace);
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

Plan StopAndFacePlan(Ship* other) {
    return leafPlan("StopAndFacePlan", ShipCell(other), [](const PlanKit& kit) {
        return RDisabling(stopAndFace(kit), kit.fly(), kit.power(PowerMode::goingTowardsEnemy));
    });
}

Plan WaitPlan(double distance) {
    return shipPlan("WaitPlan", [=](RShipAI& agent) {
        const HelmCells helm(agent.ship);
        return RDisabling(SafeSlowToStopProcess(helm.point, helm.up, helm.heading),
                          UpdateShipCoordsPYZ({}, helm.point, helm.up, helm.heading, helm.flags),
                          MonitorCloaking(), PowerManagementWhileWaiting(),
                          FightFirstEnemyWithin(NumberCell(distance)));
    });
}
