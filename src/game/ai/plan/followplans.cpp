#include "game/ai/plan/followplans.h"

#include "base/notyet.h"
#include "game/ai/agent/shipprocess.h"
#include "game/ai/combat/cloaking.h"
#include "game/ai/core/compounds.h"
#include "game/ai/process/flyto.h"
#include "game/ai/process/formation.h"
#include "game/ai/process/helm.h"
#include "game/ai/process/monitors.h"
#include "game/ai/process/wiring.h"

Plan FollowShipPlan(Ship*, double, double) {
    NOT_YET();
    return std::make_shared<RPlan>("FollowShipPlan");
}

Plan FollowShipPlan2(Ship* ship, DVector offset) {
    return shipPlan("FollowShipPlan2", [=, leader = ShipCell(ship)](RShipAI& agent) {
        const HelmCells helm(agent.ship);
        return RDisabling(FailWhenShipNoLongerExists(leader),
                          RFollowPattern(leader, VectorCell(offset), helm.point, helm.heading),
                          helmNear(helm, leader), MonitorCloaking());
    });
}

Plan ProbeFollowShipPlan(Ship*, double) {
    NOT_YET();
    return std::make_shared<RPlan>("ProbeFollowShipPlan");
}

Plan XFollowPlan(Ship* ship, double behind, double side) {
    return shipPlan("XFollowPlan", [=, other = ShipCell(ship)](RShipAI& agent) {
        const HelmCells helm(agent.ship);
        return RDisabling(RFlyToPointBehindX(other, NumberCell(behind), NumberCell(side),
                                             helm.point, helm.heading),
                          RUpdateShipCoordsX(other, helm.point, helm.heading));
    });
}
