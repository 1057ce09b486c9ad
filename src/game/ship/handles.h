// The numbers by which scripts know ships and world objects.
//
// Every ship and world object gets an entry when it is made. Entries are never reused within a
// mission, so the handle of a deleted thing names nothing from then on. A handle is the entry's
// index plus 1 under a tag; 0 is no handle.
#pragma once

#include "game/names.h"
#include "game/script/procref.h"
#include "game/script/program.h"
#include "math/vector.h"

#include <cstdint>
#include <optional>

constexpr uint32_t TAG_SHIP = 0xC0000000, TAG_OBJECT = 0x40000000;

void interpretAddHandle(Ship* ship);
void interpretAddHandle(WorldObject* object);
void interpretRemoveHandle(const Ship* ship);
void interpretRemoveHandle(const WorldObject* object);
void interpretWithdrawHandle(const Ship* ship);  // scripts never hear of it: its handle is 0
void interpretHandlesFree();  // retires the ships and deletes the objects that are left

// From a handle. Null when it names nothing of that kind, or something deleted.
Ship* interpretGetShip(uint32_t handle);         // either tag bit will do
Ship* interpretGetEntryObject(uint32_t handle);  // for the ship arguments of the later builtins
inline Ship* getNetIdFromShip(uint32_t handle) { return interpretGetEntryObject(handle); }
Ship* interpretCheckHandleArg(ScriptValue value);  // only an int with the ship's tag
WorldObject* interpretFindObj(uint32_t handle);
Object3D* interpretGetHandleObject3D(uint32_t handle);
std::optional<Vector> interpretGetHandlePosition(uint32_t handle);
Ship* interpretGetShipEvenDeleted(uint32_t handle);  // its index string and team are left

bool interpretHandleInRange(uint32_t handle);  // the table has an entry of this index
bool interpretIsShipAlive(uint32_t handle);    // not exploding, destroyed, retired or a hulk
bool interpretIsLiveHandle(uint32_t handle);

// To a handle, or 0.
uint32_t interpretGetShipHandle(const Ship* ship);  // of a deleted ship too
uint32_t interpretGetLiveShipHandle(const Ship* ship);
uint32_t interpretGetObjectHandle(const WorldObject* object);
inline uint32_t interpretGetHandle(const Ship* ship) { return interpretGetLiveShipHandle(ship); }
inline uint32_t interpretGetHandle(const WorldObject* object) {
    return interpretGetObjectHandle(object);
}

// The procedures that scripts have bound to one ship.
enum class ShipEvent { death, damage, deletion, disable, boarded };
constexpr size_t shipEventCount = 5;
void interpretSetShipEventHandler(ShipEvent event, uint32_t handle, ProcRef handler);
ProcRef interpretGetShipEventHandler(ShipEvent event, uint32_t handle);
