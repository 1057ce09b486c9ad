#include "game/ship/life/player.h"

#include "base/state.h"
#include "base/text.h"
#include "engine3d/camera.h"
#include "game/ai/motion/emergency.h"
#include "game/core/bridge.h"
#include "game/core/debug.h"
#include "game/core/events.h"
#include "game/core/gamestate.h"
#include "game/core/netstate.h"
#include "game/core/peers.h"
#include "game/ship/life/playersounds.h"
#include "game/ship/ship.h"
#include "game/ship/shipsounds.h"
#include "game/sound/sfx.h"
#include "game/sound/voices.h"
#include "game/world/galaxy/loading.h"
#include "game/world/galaxy/locations.h"
#include "game/world/viewcamera.h"
#include "Wbx/color.h"

#include <utility>
#include <vector>

namespace {

constexpr int retryMs = 50;

// A bridge that waits for a station to close.
struct Request {
    Ref<Ship> ship;
    std::vector<uint8_t> palette;  // empty: the present one
    TimedEvent retry;
};
MissionState<Request> request;

void retryRequest() {
    const Request waiting = std::exchange(*request, {});
    shipMakePlayerShip(waiting.ship.get(),
                       waiting.palette.empty() ? nullptr : waiting.palette.data());
}

void defer(Ship* ship, const uint8_t* palette) {
    bridge().stationRequestExit();
    request->ship = ship;
    request->palette.assign(palette, palette + (palette ? sizeof(ColorPalette) : 0));
    if (!request->retry) request->retry = eventAdd(retryRequest, retryMs);
}

bool isSilent(const Ship* ship) { return ship->flags2.has(ShipState2::silent); }

void leave(Ship* ship) {
    sfxCancelVoicesByType(~0u, 0, 0);
    if (!ship || isSilent(ship)) return;
    debugPrint("Stopping ambient sounds for %s (1) ... ", ship->name.c_str());
    shipStopBridgeSounds();
    debugPrint("Done!\n");
}

void enter(Ship* ship, Ship* previous) {
    shipStorePlayer(ship);
    bridge().engineerRestoreDCValues(ship);
    if (Ship* const camera = shipGetCameraShip()) camera->location = ship->location;
    bridge().playerShipChanged(previous, ship);
    if (isSilent(ship)) return;
    // From inside, its engine is the bridge's rumble.
    if (ship->raceSound != sfxNone) sfxStopAt(shipSoundTarget(ship, true), ship->raceSound, 0);
    ship->flags2.clear(ShipState2::engineHeard);
    shipStartBridgeSounds(ship);
}

}  // namespace

void shipSwitchPlayer(Ship* ship) {
    Ship* const previous = shipGetPlayer();
    if (ship != previous) shipCancelBreakdownSounds();
    if (!ship) {
        if (previous) leave(previous);
        shipStorePlayer(nullptr);
        bridge().playerShipChanged(previous, nullptr);
        return;
    }
    if (ship == previous) return;
    viewSetCameraMode(CameraMode::eye);
    // The world's set-up forgets where we are, so it comes before the star system.
    if (!previous) mainBeginMission();
    if (!previous || !spaceIsCurrentLocation(ship->location)) spaceLoadSystem(ship->location);
    leave(previous);
    enter(ship, previous);
}

void shipMakePlayerShip(Ship* ship, const uint8_t* palette) {
    if (bridge().stationIsActive()) return defer(ship, palette);
    if (ship != shipGetPlayer()) shipSwitchPlayer(ship);
    bridge().stationMenuBind(ship, palette);
}

bool shipPlayerRequestPending() { return bool(request->ship); }

void shipCancelPlayerRequest(const Ship* ship) {
    if (!ship || request->ship != ship) return;
    eventDelete(request->retry);
    *request = {};
}

void shipAssignPlayer(Ship* previous, Ship* ship) {
    if (netGameActive()) peers().netSendShipNewId(previous, ship);
    shipSetPlayerNoNet(previous, ship);
}

void shipSetPlayerNoNet(Ship*, Ship* ship) {
    if (!ship) return;
    shipSwitchPlayer(ship);
    if (mainCameraFollowsPlayer()) shipMakePlayerShip(ship);
}

bool shipIsExternalCamera(const Ship* ship) {
    return ship->scenes.empty() && textEqualNoCase(ship->name, "External Camera");
}

void shipRotateCamera(int axis, float angle) {
    const Camera* const camera = cameraGetCurrent();
    Object3D* const eye = camera ? cameraGetObject(camera) : nullptr;
    if (!eye || eye == cameraGetRootObject()) return;
    if (axis < 0 || axis > 2) {
        debugPrint("Invalid axis for shipRotateCamera.");
        return;
    }
    Vector angles;
    angles[axis] = angle;
    objectRotateVector(eye, angles);
}
