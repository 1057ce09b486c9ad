#include "game/core/gamestate.h"

#include "base/state.h"
#include "Wbx/input.h"

#include <utility>

namespace {

ProgramState<SharedState> shared;

}  // namespace

SharedState& mainShared() { return *shared; }
void mainInstallServices(const ShellServices& services) { shared->services = services; }

void mainSetPaused(int mode) {
    if (shared->services.setPaused)
        shared->services.setPaused(mode);
    else
        shared->paused = mode != 0;
}
bool mainIsPaused() { return shared->paused; }

void mainRequestQuit() { inputRequestQuit(); }
bool mainQuitRequested() { return inputQuitRequested(); }

bool mainBeginMission() {
    if (shared->services.beginMission) return shared->services.beginMission();
    return std::exchange(shared->missionLoaded, true);
}
void mainEndMission() {
    if (shared->services.endMission)
        shared->services.endMission();
    else
        shared->missionLoaded = false;
}
bool mainIsMissionLoaded() { return shared->missionLoaded; }

int mainHoldSimulation() { return shared->held = true; }
void mainReleaseSimulation() { shared->held = false; }
bool mainIsSimulationHeld() { return shared->held; }

int mainGetFrameCount() { return shared->frameCount; }
void mainCountFrame() { ++shared->frameCount; }

void mainRequestScreenshot() { shared->screenshotRequested = true; }
bool mainTakeScreenshotRequest() { return std::exchange(shared->screenshotRequested, false); }

void mainCameraFollowPlayerOn() { shared->cameraFollowsPlayer = true; }
void mainCameraFollowPlayerOff() { shared->cameraFollowsPlayer = false; }
bool mainCameraFollowsPlayer() { return shared->cameraFollowsPlayer; }

void mainSetCursorHidden() { shared->cursorHidden = true; }
void mainClearCursorHidden() { shared->cursorHidden = false; }
bool mainIsCursorHidden() { return shared->cursorHidden; }

int mainGetControlsEnabled() { return shared->controlsEnabled; }
int mainSwapControlsEnabled(int enabled) { return std::exchange(shared->controlsEnabled, enabled); }

void warpSequenceBegin() { shared->inWarpSequence = true; }
void warpSequenceEnd() { shared->inWarpSequence = false; }
bool warpSequenceActive() { return shared->inWarpSequence; }

bool mainHasForceFeedback() { return shared->forceFeedback; }
const char* mainGetVersionString() { return shared->version.c_str(); }

int displayWidth() { return shared->displayWidth; }
int displayHeight() { return shared->displayHeight; }
const std::string& displayDevice() { return shared->displayDevice; }
