// What the whole game shares: pause, the request to quit, the hold of the simulation, whether a
// mission runs, the player's control options, and the way to the shell from rooms below it.
//
// The shell installs the functions that do the work at start-up (game/shell/pause.h). Without them,
// as in a test, the operations only keep their state.
#pragma once

#include <string>

// Pause. A mode other than 0 pauses, 0 resumes. Mode 2 lets the bridge's two loops sound on.
void mainSetPaused(int mode);
bool mainIsPaused();
// A pause until the end of a block, unless there is one already.
class PausedGame {
public:
    PausedGame() : wasPaused_(mainIsPaused()) {
        if (!wasPaused_) mainSetPaused(1);
    }
    ~PausedGame() {
        if (!wasPaused_) mainSetPaused(0);
    }
    PausedGame(const PausedGame&) = delete;
    PausedGame& operator=(const PausedGame&) = delete;

private:
    bool wasPaused_;
};

// Ends every loop that waits, and then the program.
void mainRequestQuit();
bool mainQuitRequested();

// A mission's world. mainBeginMission tells whether one was there already.
bool mainBeginMission();
void mainEndMission();
bool mainIsMissionLoaded();

// While held, the tick moves nothing. Holds don't count: one release ends them all.
int mainHoldSimulation();
void mainReleaseSimulation();
bool mainIsSimulationHeld();

int mainGetFrameCount();  // frames drawn since start
void mainCountFrame();

void mainRequestScreenshot();
bool mainTakeScreenshotRequest();  // whether there was one; it is then gone

void mainCameraFollowPlayerOn();
void mainCameraFollowPlayerOff();
bool mainCameraFollowsPlayer();

void mainSetCursorHidden();
void mainClearCursorHidden();
bool mainIsCursorHidden();

// Steering by mouse and joystick works only while this is not 0.
int mainGetControlsEnabled();
int mainSwapControlsEnabled(int enabled);  // gives the old value

// The player's ship accelerates to warp or comes out of it.
void warpSequenceBegin();
void warpSequenceEnd();
bool warpSequenceActive();

bool mainHasForceFeedback();
const char* mainGetVersionString();

// The size of the display that the player chose, and the device that shows it ("" for the first).
int displayWidth();
int displayHeight();
const std::string& displayDevice();

// What the shell installs, and the values that only it writes.
struct ShellServices {
    void (*setPaused)(int mode) = nullptr;
    bool (*beginMission)() = nullptr;
    void (*endMission)() = nullptr;
};
void mainInstallServices(const ShellServices& services);

struct SharedState {
    ShellServices services;
    int paused = 0;
    bool missionLoaded = false, held = false, screenshotRequested = false;
    bool cameraFollowsPlayer = true, cursorHidden = false, forceFeedback = false;
    bool inWarpSequence = false;
    bool mainViewOverride = false;      // the disc prompt counts as the main view
    bool printsTextureProfile = false;  // before each ship is loaded
    int frameCount = 0, controlsEnabled = 1;
    int displayWidth = 640, displayHeight = 480;
    std::string displayDevice, version;
};
SharedState& mainShared();
