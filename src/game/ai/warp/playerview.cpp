#include "game/ai/warp/playerview.h"

#include "base/state.h"
#include "game/ai/agent/shipai.h"
#include "game/core/bridge.h"
#include "game/core/events.h"
#include "game/ship/life/death.h"
#include "game/ship/life/player.h"
#include "game/ship/ship.h"
#include "game/weapon/effects/warpflash.h"
#include "game/world/viewcamera.h"

namespace {

struct OutsideView {
    bool shown = false;
    Ref<Ship> ship;
    CameraMode mode{};  // that he had
};
MissionState<OutsideView> view;

bool showsShip(const Ship* ship) { return view->shown && view->ship.get() == ship; }

void freeControls() {
    bridge().hudClearTimedMessages();
    bridge().keyLockFunctions(false);
}

void boardAgain() {
    const OutsideView was = std::exchange(*view, {});
    Ship* const camera = shipGetCameraShip();
    // A script may have given him another ship.
    if (!camera || camera != shipGetPlayer() || !shipIsInPlay(was.ship.get())) return;
    if (camera->ai) camera->ai->switchOff();
    shipSwitchPlayer(was.ship.get());
    shipMakePlayerShipDefault(was.ship.get());
    viewSetCameraMode(was.mode);
}

}  // namespace

void warpViewLeaveBridge(Ship* ship) {
    if (ship != shipGetPlayer() || !shipGetCameraShip()) return;
    *view = {true, ship, viewGetCameraMode()};
    warpPlayerCinematic(ship);
}

void warpViewReturnToBridge(Ship* ship) {
    if (!showsShip(ship)) return;
    freeControls();
    boardAgain();
}

void warpViewBreakOff(Ship* ship) {
    if (!showsShip(ship)) return;
    freeControls();
    eventAdd(boardAgain, 0);
}
