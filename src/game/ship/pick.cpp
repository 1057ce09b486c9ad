#include "game/ship/pick.h"

#include "engine3d/camera.h"
#include "engine3d/objecthit.h"
#include "engine3d/viewspace.h"
#include "game/ship/flight/attachedmodel.h"
#include "game/ship/ship.h"

Ship* shipPickPolygon(Camera* camera, int x, int y, Object3D*& part, int& polygon) {
    if (!camera || !camera->buffer || !camera->object) return nullptr;
    x -= camera->screenX;
    y -= camera->screenY;
    if (x < 0 || y < 0 || x >= camera->width || y >= camera->height) return nullptr;
    Vector ray;
    const ScreenResolution screen = cameraGetResolution();
    screenToViewRay(screen.scaledX(x) << 16, screen.scaledY(y) << 16, ray);
    vectorNormalize(ray);

    Ship* nearest = nullptr;
    float nearestDistance = 1e8f;
    for (Ship& ship : ships()) {
        if (&ship == shipGetPlayer() || !ship.scene || !ship.object) continue;
        const AttachedModel attached(ship.object, ship.scene);
        Object3D* hitPart = nullptr;
        int hitPolygon = -1;
        const float distance = objectRayHit(camera->object->position, ray, ship.object, hitPolygon,
                                            hitPart, hitSkipExcluded);
        if (distance < 0 || distance >= nearestDistance) continue;
        nearest = &ship;
        nearestDistance = distance;
        part = hitPart;
        polygon = hitPolygon;
    }
    return nearest;
}
