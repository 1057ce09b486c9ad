#include "game/ai/order/cameraorders.h"

#include "game/ai/motion/shipgeometry.h"
#include "game/ai/motion/steering.h"
#include "game/ai/order/contract.h"
#include "game/ai/plan/cameraplans.h"
#include "game/core/debug.h"
#include "game/ship/ship.h"

#include <numbers>

namespace {

DVector orForward(const RShipAI* agent, const DVector& direction) {
    return direction == DVector() ? shipAxisZ(agent->ship) : direction;
}

Ship* cameraFor(const Ship* subject, const char* caller) {
    if (!shipIsValid(subject)) return nullptr;
    if (!shipGetCameraShip()) debugPrint("Camera not found in %s!\n", caller);
    return shipGetCameraShip();
}

}  // namespace

bool orderCameraFlyBy(RShipAI* agent, Ship* subject, DVector direction, DVector offset) {
    if (!admitOrderAbout(agent, subject, "%s ordered to do a camera flyby of %s\n")) {
        if (!admitOrder(agent, "%s ordered to do a camera flyby\n")) return false;
        subject = nullptr;
    }
    return giveOrder(agent, CameraFlyByPlan(orForward(agent, direction), offset, subject));
}

bool orderCameraPan(RShipAI* agent, DVector from, DVector offset, DVector to, double seconds) {
    if (!admitOrder(agent, "%s ordered to do a camera pan\n")) return false;
    return giveOrder(agent,
                     CameraPanPlan(orForward(agent, from), offset, vec3Normalized(to), seconds));
}

bool orderCameraPanShipRelative(RShipAI* agent, DVector from, DVector offset, DVector to,
                                double seconds) {
    return admitOrder(agent) &&
           orderCameraPan(agent, shipOrientation(agent->ship) * orForward(agent, from), offset, to,
                          seconds);
}

bool orderCameraFollow(RShipAI* agent, Ship* ship) {
    if (!admitOrderAbout(agent, ship, "%s ordered to (camera) follow %s\n", Self::allowed))
        return false;
    return giveOrder(agent, CameraFollowPlan(ship, 500, std::numbers::pi / 4));
}

bool orderCameraFollow2(RShipAI* agent, Ship* ship, DVector offset) {
    if (!admitOrderAbout(agent, ship, "", Self::allowed)) return false;
    debugPrint("%s ordered to CameraFollow2 %s @ (%7.1f %7.1f %7.1f)\n", nameOf(agent),
               nameOf(ship), offset.x, offset.y, offset.z);
    return giveOrder(agent, CameraFollowPlan2(ship, offset));
}

void MakeCameraFollow(Ship* ship, double distance, double angle) {
    RShipAI* agent = agentForOrder(cameraFor(ship, "MakeCameraFollow"));
    if (!agent) return;
    debugPrint("MakeCameraFollow %s command issued\n", nameOf(ship));
    giveOrder(agent, CameraFollowPlan(ship, distance, angle));
}

void MakeCameraFollow2(Ship* ship, DVector offset) {
    if (orderCameraFollow2(agentForOrder(cameraFor(ship, "MakeCameraFollow2")), ship, offset))
        debugPrint("MakeCameraFollow2 %s command issued\n", nameOf(ship));
}

void MakeCameraGoTo(Ship* ship, DVector offset) {
    Ship* camera = cameraFor(ship, "MakeCameraGoTo");
    if (!camera) return;
    const DVector away = shipOrientation(ship) * offset;
    shipTeleportTo(camera, ship, shipPosition(ship) + away,
                   away == DVector() ? shipAxisZ(ship) : vec3Normalized(-away));
}
