#include "game/shell/pause.h"

#include "base/state.h"
#include "engine3d/texturecache.h"
#include "game/bridge/stationmenu.h"
#include "game/core/clock.h"
#include "game/core/debug.h"
#include "game/core/events.h"
#include "game/core/frametime.h"
#include "game/core/gamestate.h"
#include "game/core/netstate.h"
#include "game/frontend/demo.h"
#include "game/frontend/menu.h"
#include "game/frontend/movie.h"
#include "game/frontend/pointer.h"
#include "game/frontend/screenblit.h"
#include "game/screen/dialog/media.h"
#include "game/screen/screeninput.h"
#include "game/script/interpret.h"
#include "game/shell/design/designtools.h"
#include "game/shell/mainview.h"
#include "game/shell/mission.h"
#include "game/shell/viewblits.h"
#include "game/ship/flight/shipupdate.h"
#include "game/ship/ship.h"
#include "game/sound/sfx.h"
#include "game/station/station.h"
#include "Wbx/mouse.h"

#include <utility>

namespace {

struct Pause {
    double gameTime = 0, missionTime = 0;  // while paused
    bool byFocusLoss = false;
};
ProgramState<Pause> pauseState;

// Everything that goes by a clock of its own.
void pauseServices(int mode) {
    const bool on = mode != 0;
    if (on) {
        interpretPauseClock();
        nwinMouseTrackOff();
    } else {
        interpretResumeClock();
        nwinMouseTrackOn();
    }
    eventPause(on);
    sfxPauseLoops(mode);
    shipsSetPaused(on);
    dialogSetPauseFlag(on);
}

void startPause(int mode) {
    if (feMainMenuActive() || stationIsActive() || !mainHasView() || mainIsMainViewUp())
        blitHookWbxOnly();
    else
        mainHookSrmr();
    debugPrint("Pausing game.\n");
    pauseServices(mode);
    mainShared().paused = mode;
    mouseHide();
    pauseState->missionTime = clockGetMissionTime();
    pauseState->gameTime = clockGetGameTime();
}

void endPause() {
    // Paused time never was, up to this moment.
    clockGetGameTime();
    clockSetMissionTime(pauseState->missionTime);
    clockSetGameTime(pauseState->gameTime);
    blitHookWbxOnly();
    pauseServices(0);
    mainShared().paused = 0;
}

void setPaused(int mode) {
    if (mode != 0) {
        if (!mainIsPaused()) startPause(mode);
        return;
    }
    pauseState->byFocusLoss = false;
    if (mainIsPaused()) endPause();
    mainResetFrameTime();
}

}  // namespace

void shellInstallServices() {
    mainInstallServices(
        {.setPaused = setPaused, .beginMission = missionBegin, .endMission = missionEnd});
}

void mainOnActivate(int active) {
    // A network game goes on without him, and a menu's own clocks don't matter.
    const bool canWait = mainIsMissionLoaded() && !feMainMenuActive() && !netGameActive();
    if (!active && canWait && !mainIsPaused()) {
        mainSetPaused(1);
        pauseState->byFocusLoss = true;
    } else if (active && std::exchange(pauseState->byFocusLoss, false)) {
        // A dialog's or a station's own pause is not this one's to end.
        mainSetPaused(0);
    }
    d3d_ReleaseTextures();
}

int mainOnNewPalette() {
    d3d_FreePalettes();
    d3d_ReleaseTextures();
    return 0;
}

void mainUpdateCursorMode() {
    const bool hidden = mainIsCursorHidden() || movieIsPlaying() || demoIsRunning();
    const bool pointing = mainIsPaused() || (shipGetPlayer() && stationIsActive(shipGetPlayer())) ||
                          feMainMenuActive() || stationMenuWantsPointer(shipGetPlayer());
    if (pointing && (mainShipEditIsOn() || !hidden)) mouseShow();
    if (!hidden) return;
    mouseUpdate();
    mouseHide();
}
