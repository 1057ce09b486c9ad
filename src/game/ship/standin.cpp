// Bodies that let the game run until the ships are there: a list of ships with their models, which
// are drawn but neither move nor hit anything.
#include "base/state.h"
#include "base/text.h"
#include "engine3d/scene.h"
#include "game/ship/ship.h"
#include "game/ship/shipcallbacks.h"
#include "game/ship/shipdraw.h"
#include "game/ship/shipload.h"

#include <algorithm>
#include <memory>
#include <vector>

void shipsInitClasses() {}
void shipsFreeClasses() { shipsFreeAll(); }
Ship* loadShipSystems(std::string_view className, int, float x, float y, float z) {
    Ship& ship = *shipCreate();
    ship.name = ship.className = className;
    ship.object = objectCreate();
    objectSetPosition(ship.object, x, y, z);
    if (className != "nullobj") ship.scene = sceneLoad(nullptr, ship.className + "_def.scs");
    if (!ship.scene) return &ship;
    for (const Object3D* const part : ship.scene->objects)
        ship.object->radius = std::max(ship.object->radius, part->radius);
    ship.object->radiusSquared = ship.object->radius * ship.object->radius;
    return &ship;
}
void damageParamsFree() {}

void shipsDrawRadarBlips() {
    for (const Ship& ship : ships())
        if (ship.scene && &ship != shipGetPlayer()) sceneDrawObject(ship.object, ship.scene, 0);
}
void shipDrawHud() {}
void shipDrawOverlayStub() {}
bool shipDrawSensorStatic(Ship*, uint8_t*, int, int, int, int, float, int) { return false; }
Ship* shipPickPolygon(Camera*, int, int, Object3D*&, int&) { return nullptr; }
void debrisFreeAll() {}
