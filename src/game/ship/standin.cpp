// Bodies that let the game run until the ships are there: a list of ships with their models, which
// are drawn but neither move nor hit anything.
#include "base/state.h"
#include "base/text.h"
#include "engine3d/scene.h"
#include "game/ship/cloak.h"
#include "game/ship/effects.h"
#include "game/ship/ship.h"
#include "game/ship/shipcallbacks.h"
#include "game/ship/shipcollide.h"
#include "game/ship/shipdraw.h"
#include "game/ship/shipload.h"
#include "game/ship/shipupdate.h"
#include "game/ship/starfield.h"

#include <algorithm>
#include <memory>
#include <vector>

void shipSwitchPlayer(Ship* ship) { shipStorePlayer(ship); }
void shipSetAngularVelocity(Ship* ship, int axis, float rate) {
    const float most = shipMaxAngularVelocityIgnoringEmergencyTurns(ship, axis);
    ship->angularVelocity[axis] = std::clamp(rate, -most, most);
}
float shipMaxAngularVelocityIgnoringEmergencyTurns(const Ship*, int) { return 1; }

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

void shipsUpdateAll() {}
void shipsSetPaused(int) {}
Ship* shipsGetShieldSuppressor() { return nullptr; }

bool shipCheckProximity(Ship*, Ship*) { return false; }
int shipCollideShips(Ship*, Ship*) { return 0; }
int shipCollideWithObject(Ship*, WorldObject*) { return 0; }
void shipsUpdateCollisionAlarm(Ship*) {}
void shipsStopCollisionAlarm(Ship*) {}

void cloakLoadMesh() {}
void cloakFreeMesh() {}
void cloakDrawEffect() {}

void explosionsInit() {}
void explosionsFree() {}
void explosionsWorldStub() {}
void effectsUpdate() {}
void effectsDraw() {}
void effectsFreeAll() {}
void debrisInitStub() {}
void debrisFreeAll() {}

void effectsInitTables() {}
void effectsFreeTables() {}
void effectsSetViewport(int, int, int, int) {}
void effectsDrawFrame() {}

void shipsDrawRadarBlips() {
    for (const Ship& ship : ships())
        if (ship.scene && &ship != shipGetPlayer()) sceneDrawObject(ship.object, ship.scene, 0);
}
void shipDrawHud() {}
void shipDrawOverlayStub() {}
bool shipDrawSensorStatic(Ship*, uint8_t*, int, int, int, int, float, int) { return false; }
Ship* shipPickPolygon(Camera*, int, int, Object3D*&, int&) { return nullptr; }

Ship* shipTargetShip(const Ship*) { return nullptr; }
