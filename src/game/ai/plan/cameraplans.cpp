#include "game/ai/plan/cameraplans.h"

#include "game/ai/agent/shipprocess.h"
#include "game/ai/core/compounds.h"
#include "game/ai/process/camera.h"
#include "game/ai/process/helm.h"
#include "game/ai/process/monitors.h"
#include "game/ai/process/stop.h"
#include "game/ai/process/wiring.h"

namespace {

// Level with the subject, when there is one.
ProcessPtr place(const HelmCells& helm, ShipCell subject = {}) {
    return RUpdateShipCoordsX(subject, helm.point, helm.heading);
}

}  // namespace

Plan CameraFollowPlan(Ship* ship, double distance, double angle) {
    return shipPlan("CameraFollowPlan", [=, subject = ShipCell(ship)](RShipAI& agent) {
        const HelmCells helm(agent.ship);
        return RSequential(RDisabling(SucceedWhenShipNoLongerExists(subject),
                                      RCameraFollow(subject, NumberCell(distance),
                                                    NumberCell(angle), helm.point, helm.heading),
                                      place(helm, subject)),
                           RDisabling(RStopX(helm.point, helm.heading), place(helm)));
    });
}

Plan CameraFollowPlan2(Ship* ship, DVector offset) {
    return shipPlan("CameraFollowPlan2", [=, subject = ShipCell(ship)](RShipAI& agent) {
        const HelmCells helm(agent.ship);
        return RDisabling(RCameraFollow2(subject, NumberCell(offset.x), NumberCell(offset.y),
                                         NumberCell(offset.z), helm.point, helm.heading),
                          place(helm, subject));
    });
}

Plan CameraFlyByPlan(DVector direction, DVector offset, Ship* ship) {
    return shipPlan("CameraFlyByPlan", [=, subject = ShipCell(ship)](RShipAI& agent) {
        const HelmCells helm(agent.ship);
        return RDisabling(RCameraFlyBy(subject, VectorCell(direction), VectorCell(offset),
                                       helm.point, helm.heading),
                          place(helm, subject));
    });
}

Plan CameraPanPlan(DVector from, DVector offset, DVector to, double seconds) {
    return shipPlan("CameraPanPlan", [=](RShipAI& agent) {
        const HelmCells helm(agent.ship);
        return RDisabling(RCameraPan(VectorCell(from), VectorCell(offset), VectorCell(to),
                                     NumberCell(seconds), helm.point, helm.heading),
                          place(helm));
    });
}
