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

namespace {

struct Ships {
    std::vector<std::unique_ptr<Ship>> all;
    std::vector<ShipCallback> onDelete, onDied;
    Ref<Ship> player;
};
ProgramState<Ships> ships;

void remove(std::vector<ShipCallback>& from, ShipCallback callback) {
    const auto it = std::find(from.begin(), from.end(), callback);
    if (it != from.end()) from.erase(it);
}

}  // namespace

Ship* shipGetNext(const Ship* ship) {
    auto it = ships->all.begin();
    if (ship) {
        it = std::find_if(it, ships->all.end(), [ship](auto& one) { return one.get() == ship; });
        if (it == ships->all.end()) return nullptr;
        ++it;
    }
    return it == ships->all.end() ? nullptr : it->get();
}
Ship* shipGetPlayer() { return ships->player.get(); }
void shipSwitchPlayer(Ship* ship) { ships->player = ship; }
void shipSetCameraShip(Ship* ship) {
    const auto it = std::find_if(ships->all.begin(), ships->all.end(),
                                 [ship](auto& one) { return one.get() == ship; });
    if (it != ships->all.end()) std::rotate(ships->all.begin(), it, it + 1);
}
void shipSetAngularVelocity(Ship* ship, int axis, float rate) {
    const float most = shipMaxAngularVelocityIgnoringEmergencyTurns(ship, axis);
    ship->angularVelocity[static_cast<size_t>(axis)] = std::clamp(rate, -most, most);
}
float shipMaxAngularVelocityIgnoringEmergencyTurns(const Ship*, int) { return 1; }

void shipAddDeleteCallback(ShipCallback callback) { ships->onDelete.push_back(callback); }
void shipRemoveDeleteCallback(ShipCallback callback) { remove(ships->onDelete, callback); }
void shipAddDiedCallback(ShipCallback callback) { ships->onDied.push_back(callback); }
void shipRemoveDiedCallback(ShipCallback callback) { remove(ships->onDied, callback); }

void shipsInitClasses() {}
void shipsFreeClasses() { shipsFreeAll(); }
void shipsInit() {}
void shipsFreeAll() {
    while (!ships->all.empty()) {
        for (const ShipCallback callback : ships->onDelete) callback(ships->all.back().get());
        sceneFree(ships->all.back()->scene);
        objectFreeTree(ships->all.back()->object);
        ships->all.pop_back();
    }
}
Ship* loadShipSystems(std::string_view className, int, float x, float y, float z) {
    Ship& ship = *ships->all.emplace_back(std::make_unique<Ship>());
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
    for (const auto& ship : ships->all)
        if (ship->scene && ship.get() != shipGetPlayer())
            sceneDrawObject(ship->object, ship->scene, 0);
}
void shipDrawHud() {}
void shipDrawOverlayStub() {}
bool shipDrawSensorStatic(Ship*, uint8_t*, int, int, int, int, float, int) { return false; }
Ship* shipPickPolygon(Camera*, int, int, Object3D*&, int&) { return nullptr; }

bool shipIsValid(const Ship* ship) { return ship && !ship->flags.has(ShipState::deleted); }

Ship* shipTargetShip(const Ship*) { return nullptr; }
