#include "game/ship/flight/place.h"

#include "base/state.h"
#include "game/core/events.h"
#include "game/core/netstate.h"
#include "game/core/peers.h"
#include "game/ship/flight/gunneryaim.h"
#include "game/ship/ship.h"
#include "game/weapon/effects/warpdrive.h"
#include "game/world/galaxy/loading.h"
#include "game/world/galaxy/locations.h"
#include "game/world/objects.h"

#include <cmath>
#include <deque>

namespace {

constexpr int restingFrameMs = 50;
constexpr int warpMemoryMs = 30000;

struct WarpedShip {
    Ref<Ship> ship;
    TimedEvent expiry;
};
struct Warped {
    std::deque<WarpedShip> list;  // newest first, so they expire from the back
};
MissionState<Warped> warped;

void forgetOldestWarp() {
    if (warped->list.empty()) return;
    if (Ship* ship = warped->list.back().ship.get()) ship->flags2.clear(ShipState2::recentlyWarped);
    warped->list.pop_back();
}

}  // namespace

void shipSetLocation(Ship* ship, const Location& location) {
    ship->galaxyPosition = locationCombine(location);
    const Location there = ship->location = locationMasked(location);
    if (ship != shipGetPlayer()) {
        spaceLoadExtrasAt(there);
        return;
    }
    // The scripts of the two places may send the player on, or take his ship away.
    const Ref<Ship> player = ship;
    spaceLoadSystem(there);
    Ship* const camera = shipGetCameraShip();
    if (player && camera) camera->location = player->location;
}

void shipSetLocationAndSend(Ship* ship, const Location& location) {
    const Ref<Ship> placed = ship;
    shipSetLocation(ship, location);
    if (placed) peers().netSendShipVectors(ship, ship->location);
}

void shipPlaceAt(Ship* ship, float x, float y, float z) { shipPlaceAt(ship, {x, y, z}); }

void shipPlaceAt(Ship* ship, const Vector& point) {
    objectSetPositionVector(ship->object, point);
    ship->positionHistory.fill(ship->exactPosition = DVector(point));
    ship->orientationHistory.fill(ship->object->orientation);
    ship->previousFrameMs = ship->lastFrameMs = restingFrameMs;
}

void shipPlaceOwnShip(Ship* ship, const Vector& point) {
    if (netGameActive() && netIsRemoteObject(ship)) return;
    shipPlaceAt(ship, point);
    if (netGameActive()) peers().netSendShipMotion(ship, true);
}

void shipCrossSystemEdge(Ship* ship) {
    Location::Triple steps{};
    Vector shift;
    for (int axis = 0; axis < 3; ++axis) {
        const float at = ship->object->position[axis];
        const int step = (at > systemHalfWidth) - (at < -systemHalfWidth);
        steps[static_cast<size_t>(axis)] = step;
        shift[axis] = static_cast<float>(step) * -2 * systemHalfWidth;
    }
    if (shift == Vector()) return;
    ship->object->position += shift;
    // Or those who aim at it would take the jump for its speed.
    for (DVector& position : ship->positionHistory) position += DVector(shift);
    Location location = ship->location;
    spaceLoadSystemRelative(steps, location);
    shipSetLocationAndSend(ship, location);
}

bool shipsInSameSystem(const Ship* a, const Ship* b) { return a->location == b->location; }

bool objectInShipSystem(const Ship* ship, const WorldObject* object) {
    return ship->location == object->location;
}

Vector shipGetRelativePosition(const Ship* ship, const Ship* other) {
    Vector result;
    return matrixTransposeTransformVector(other->object->position - ship->object->position,
                                          ship->object->orientation, result);
}

Vector shipModelPointToWorld(const Object3D* shipObject, const Object3D* part,
                             const Vector& point) {
    Vector onShip, inWorld;
    objectPointToAncestor(onShip, shipObject, point, part);
    objectToWorld(inWorld, shipObject, onShip);
    return inWorld;
}

double shipGetMoveDistance(const Ship* ship) {
    return std::sqrt(vectorLengthSquared(ship->warpDestination - ship->galaxyPosition));
}

int shipGetLocationCoord(const Ship* ship, int level, int axis) {
    if (!ship || level < 0 || level > 2 || axis < 0 || axis > 2) return -1;
    const Location& at = ship->location;
    return (level == 0   ? at.quadrant
            : level == 1 ? at.sector
                         : at.system)[static_cast<size_t>(axis)];
}

float shipGetAxisComponent(const Ship* ship, int axis, bool pitch) {
    if (axis < 0 || axis > 2) return 0;
    const Bearing bearing = bearingOf(ship->object->orientation.column(axis));
    return pitch ? bearing.pitch : bearing.yaw;
}

void shipNoteWarpOut(Ship* ship) {
    ship->flags2.set(ShipState2::recentlyWarped);
    warped->list.push_front({ship, eventAdd(forgetOldestWarp, warpMemoryMs)});
}

void shipNoteWarpOutAI(Ship* ship) {
    shipNoteWarpOut(ship);
    peers().netSendShipRemoval(ship);
}

Ship* shipGetLastWarpedShip() {
    for (const WarpedShip& entry : warped->list)
        if (entry.ship) return entry.ship.get();
    return nullptr;
}

void shipsForgetWarpedShips() {
    for (const WarpedShip& entry : warped->list) eventDelete(entry.expiry);
    warped->list.clear();
}
