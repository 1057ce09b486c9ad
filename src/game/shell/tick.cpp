#include "game/shell/tick.h"

#include "base/state.h"
#include "engine3d/renderer.h"
#include "game/ai/agent/squadron.h"
#include "game/ai/order/statbattle.h"
#include "game/bridge/viewer.h"
#include "game/core/callbacks.h"
#include "game/core/clock.h"
#include "game/core/deadline.h"
#include "game/core/events.h"
#include "game/core/frametime.h"
#include "game/core/gamestate.h"
#include "game/core/teams.h"
#include "game/frontend/menu.h"
#include "game/frontend/movie/sprites.h"
#include "game/frontend/options.h"
#include "game/hud/keys/dispatch.h"
#include "game/hud/keys/steering.h"
#include "game/hud/letterbox.h"
#include "game/screen/dialog/conversation.h"
#include "game/screen/screeninput.h"
#include "game/screen/widget.h"
#include "game/script/interpret.h"
#include "game/shell/framerate.h"
#include "game/shell/mainview.h"
#include "game/shell/mission.h"
#include "game/shell/pause.h"
#include "game/shell/viewblits.h"
#include "game/ship/flight/collide.h"
#include "game/ship/flight/shipupdate.h"
#include "game/ship/ship.h"
#include "game/ship/shipsounds.h"
#include "game/ship/show/effects.h"
#include "game/sound/music.h"
#include "game/sound/sfx.h"
#include "game/sound/voiceclip.h"
#include "game/sound/voices.h"
#include "game/station/station.h"
#include "game/weapon/effects/phaser.h"
#include "game/weapon/effects/pointmgr.h"
#include "game/weapon/effects/shot.h"
#include "game/weapon/effects/warpflash.h"
#include "game/weapon/specialweapons.h"
#include "game/world/galaxy.h"
#include "game/world/objects.h"
#include "game/world/spaceview.h"
#include "game/world/viewcamera.h"
#include "game/zrnet/netgame.h"
#include "Wbx/mouse.h"

namespace {

constexpr double stationSlowdown = 0.2;

struct Tick {
    double lastRealTime = 0;
    int moving = 0, drawing = 0;  // ticks that are at it
    uint32_t measured = 0;        // how often a tick has measured its step
};
ProgramState<Tick> state;

// Counts a running tick as moving or drawing the world until the end of a block.
class Busy {
public:
    explicit Busy(int& count) : count_(count) { ++count_; }
    ~Busy() { --count_; }
    Busy(const Busy&) = delete;
    Busy& operator=(const Busy&) = delete;

private:
    int& count_;
};

void setTimeScale(const Ship* player) {
    if (netGameActive()) return;
    const double speed = shipsGetGameSpeed();
    if (player && stationIsActive(player) && mainGetInterfaceSlowdown())
        clockSetTimeScale(speed * stationSlowdown);
    else
        clockSetTimeScale(feMainMenuActive() ? 1.0 : speed);
}

double stepRealTime() {
    const auto step = static_cast<float>(clockGetRealTime() - state->lastRealTime);
    state->lastRealTime += step;
    return step;
}

uint32_t measureStep() {
    ++state->measured;
    return mainBeginFrame();
}

void steer(Ship* player) {
    if (!player || hudMessagesActive() || !mainGetControlsEnabled()) return;
    const bool isAtStation = stationIsActive(player);
    if (mainGetUseMouse() && !isAtStation) steerByMouse(player);
    if (mainGetUseJoystick()) steerByJoystick(player);
    if (isAtStation) keyLetTurnsDieDown();  // as on the bridge, but no key counts
}

void moveWorld() {
    teamClearJamming();
    systemApplyEnvironment();
    UpdateSquadronAIs();
    shipsUpdateAll();
    statBatUpdateAll();
    objmgrUpdateAll();
    shotUpdateAll();
    phaserUpdateAll();
    specialWeaponsPurge();
    sfxUpdateListener();
    sfxProximitySounds();
    sfxUpdate3D();
    sfxVoiceService();
    sfxUpdateAmbient();
    sfxWeaponVoiceUpdate();
    nebulaUpdateAll(static_cast<float>(mainGetFrameTime()));
    specialWeaponsUpdate();
}

// --- Drawing -------------------------------------------------------------------------------

void draw(double realStep) {
    const Busy drawing(state->drawing);
    if (mainHasView() && !warpSequenceActive()) {
        frameRateCount(realStep);
        if (mainCameraFollowsPlayer()) mainSetViewShip(shipGetPlayer());
        viewAttachCamera(mainViewCamera(), mainGetViewShip());
        mainDrawFrame();
        return;
    }
    if (warpSequenceActive()) {
        mainDrawWarpFrame();
        if (Ship* const player = shipGetPlayer(); player && !state->moving) {
            const Busy moving(state->moving);
            shipWarpAITick(player);
        }
    }
    mainCountDrawnFrame();
    movieSpritesDraw();
    movieSpritesRefresh();
}

// --- The tick's parts, each up to a point where it may be over --------------------------------

void runServices() {
    netTick();
    interpretRunAll();
    voiceUpdate();
    soundServiceAll();
    musicUpdate();
}

void endPausedTick() {
    widgetRegisterTick();
    mainEndFrame();
    netTick();
}

// The next tick measures the whole time since the last one that moved something.
void endEmptyTick() {
    movieSpritesRefresh();
    widgetRegisterTick();
    netTick();
}

void moveAndDraw(double realStep) {
    steer(shipGetPlayer());
    if (!state->moving) {
        const Busy moving(state->moving);
        moveWorld();
        shipsCollideAll();
        eventRunDue();
        effectsUpdate();
        pointmgrUpdate();
        clockCheckMissionDeadline();
    }
    netTick();
    const Ship* const player = shipGetPlayer();
    if (!mainIsPaused() && !(player && stationIsActive(player)) && !feMainMenuActive())
        mouseUpdate();
    draw(realStep);
    mainEndFrame();
    widgetRegisterTick();
    netTick();
    if (!state->drawing) hudTellEndedMessages();
}

void runTick() {
    mainChooseBlits();
    if (mainIsSimulationHeld()) return;
    setTimeScale(shipGetPlayer());
    mainUpdateCursorMode();
    const double realStep = stepRealTime();
    runServices();

    d3d_SetDirtyRectMode(viewerIsActive() || (!mainIsPaused() && mainHasView()));
    uint32_t step = measureStep();
    nwinUpdateMouse();
    netTick();
    if (mainIsPaused()) return endPausedTick();

    const uint32_t measured = state->measured;
    callbackRunDue();
    if (!tickIsInWorld()) dialogRunDeferred();
    // A script's screen has run ticks of its own and used up the time measured before.
    if (state->measured != measured) step = measureStep();
    if (mainIsPaused()) return endPausedTick();
    if (step == 0) return endEmptyTick();
    moveAndDraw(realStep);
}

}  // namespace

void mainTick(int) {
    const OutsideScripts outside;  // an instruction of a script may be waiting for the next frame
    const bool inner = tickIsInWorld();
    const FrameTime outer = mainGetFrame();
    runTick();
    if (inner)
        mainRestoreFrame(outer);
    else
        missionEndIfAsked();
}

bool tickIsInWorld() { return state->moving || state->drawing; }
