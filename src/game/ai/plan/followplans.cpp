#include "game/ai/plan/followplans.h"

#include "game/ai/motion/queries.h"
#include "game/ai/plan/cruising.h"
#include "game/ai/plan/orbitplans.h"
#include "game/ai/plan/stopplans.h"
#include "game/ai/process/flyto.h"
#include "game/ai/process/formation.h"
#include "game/ai/process/helm.h"
#include "game/ai/process/monitors.h"

#include <algorithm>

namespace {

ProcessPtr follow(const PlanKit& kit, double behind, double side, PowerMode mode) {
    return RDisabling(
        RFlyToPointBehind(kit.target, NumberCell(behind), NumberCell(side), kit.point, kit.heading),
        underWay(kit, mode));
}

}  // namespace

Plan FollowShipPlan(Ship* other, double behind, double side) {
    return leafPlan("FollowShipPlan", ShipCell(other), [=](const PlanKit& kit) {
        return RSequential(
            RDisabling(kit.gone(), follow(kit, behind, side, PowerMode::goingTowardsEnemy)),
            loiterHere(kit.agent));
    });
}

Plan FollowPlan(Ship* other, double behind, double side) {
    return leafPlan("FollowPlan", ShipCell(other), [=](const PlanKit& kit) {
        return RDisabling(kit.gone(), follow(kit, behind, side, PowerMode::goingTowardsEnemy));
    });
}

Plan FollowShipPlan2(Ship* leader, DVector offset) {
    return leafPlan("FollowShipPlan2", ShipCell(leader), [=](const PlanKit& kit) {
        // An order's plan is built again as soon as it ends.
        if (shipIsGoneOrHulked(kit.target.get()))
            return RDisabling(slowDownGently(kit.ship), kit.power(PowerMode::flyingAway));
        const PlanKit gunner(kit.agent);  // the leader is no target
        return RDisabling(FailWhenShipNoLongerExists(kit.target),
                          RFollowPattern(kit.target, VectorCell(offset), kit.point, kit.heading),
                          gunner.guns(), underWay(kit, PowerMode::goingTowardsEnemy));
    });
}

Plan ProbeFollowShipPlan(Ship* other, double gap) {
    return leafPlan("ProbeFollowShipPlan", ShipCell(other), [=](const PlanKit& kit) {
        const Ship* watched = kit.target.get();
        const double behind =
            watched ? SafeDistanceFromShip(kit.ship, watched) + std::max(gap, 0.0) : 0;
        return untilGoneThenStop(kit, follow(kit, behind, 0, PowerMode::flyingAway));
    });
}

Plan XFollowPlan(Ship* ship, double behind, double side) {
    return shipPlan("XFollowPlan", [=, other = ShipCell(ship)](RShipAI& agent) {
        const HelmCells helm(agent.ship);
        return RDisabling(RFlyToPointBehindX(other, NumberCell(behind), NumberCell(side),
                                             helm.point, helm.heading),
                          RUpdateShipCoordsX(other, helm.point, helm.heading));
    });
}
