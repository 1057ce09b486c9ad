#include "game/bridge/fullscreen.h"

#include "base/state.h"
#include "engine3d/renderer.h"
#include "game/bridge/interfacestack.h"
#include "game/bridge/stationmenu.h"
#include "game/frontend/pointer.h"
#include "game/frontend/screenblit.h"
#include "game/hud/keys/controllers.h"
#include "game/hud/keys/keys.h"
#include "game/screen/namedwindows.h"
#include "game/shell/viewblits.h"
#include "game/ship/life/player.h"
#include "game/ship/ship.h"
#include "game/ship/shipcallbacks.h"
#include "Wbx/color.h"

namespace {

struct Entry {
    Ref<Ship> ship;
    const Ship* address;  // only to know it by when it is deleted
    FullScreenUse use;
    bool pushedInterface, pushedPalette;
};

struct FullScreenState {
    std::vector<Entry> entries;  // a script may open one screen over another
    StationExit exit;
};
ProgramState<FullScreenState> state;

bool isShown(const Ship* ship) {
    return std::ranges::find(state->entries, ship, &Entry::address) != state->entries.end();
}

void stationOnShipDied(Ship* ship) {
    if (isShown(ship)) stationRequestExit();
}

void stationOnShipDeleted(Ship* ship) {
    if (isShown(ship)) stationRequestExitHud();
}

void showBridge() {
    Ship* const player = shipGetPlayer();
    if (player && !shipPlayerRequestPending())
        return shipMakePlayerShip(player, colorGetTablePalette().data());
    // Another ship is about to bring its bridge, or a script has the screen now.
    if (player) {
        nwinFill(0, 0, 0);
        nwinRefresh();
    }
    colorSetPalette(colorGetTablePalette());
    mouseRefresh();
}

}  // namespace

void fullScreenEnter(Ship* ship, FullScreenUse use) {
    nwinDelete("infobar");
    nwinSelectByName("fullscreen");
    d3d_SetDirtyRectMode(0);
    blitHookWbxOnly();
    if (state->entries.empty()) {
        shipAddDiedCallback(stationOnShipDied);
        shipAddDeleteCallback(stationOnShipDeleted);
        state->exit.stationShipGone = false;
    }
    const bool pushedInterface = ship && shipPushInterface(ship, -1, {});
    keySetFlightControlsEnabled(false);
    stationMenuLoad(nullptr);
    nwinDeleteAllRegions();
    state->entries.push_back({ship, ship, use, pushedInterface, colorPaletteStackPush() != 0});
}

void fullScreenLeave() {
    if (state->entries.empty()) return;
    const Entry entry = state->entries.back();
    state->entries.pop_back();
    if (entry.pushedPalette) colorPaletteStackPop();
    nwinDelete("infobar");
    if (entry.pushedInterface && entry.ship) shipPopInterface(entry.ship.get());
    if (!state->entries.empty()) return;

    shipRemoveDiedCallback(stationOnShipDied);
    shipRemoveDeleteCallback(stationOnShipDeleted);
    state->exit.stationShipGone = false;
    mainHookWbx();
    keySetFlightControlsEnabled(true);
    keyfuncEndHolds();
    showBridge();
}

StationExit& stationExit() { return state->exit; }

bool stationIsActive(const Ship*) {
    return std::ranges::find(state->entries, FullScreenUse::station, &Entry::use) !=
           state->entries.end();
}

void stationRequestExit() { state->exit.stationLeaveScreen = state->exit.stationLeaveAll = true; }

void stationRequestExitHud() {
    state->exit.stationShipGone = true;
    stationRequestExit();
}
