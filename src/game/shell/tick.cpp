#include "game/shell/tick.h"

#include "base/state.h"
#include "engine3d/renderer.h"
#include "game/ai/aiservices.h"
#include "game/core/callbacks.h"
#include "game/core/clock.h"
#include "game/core/deadline.h"
#include "game/core/events.h"
#include "game/core/frametime.h"
#include "game/core/gamestate.h"
#include "game/frontend/menu.h"
#include "game/frontend/movie.h"
#include "game/frontend/options.h"
#include "game/hud/hud.h"
#include "game/hud/keys/steering.h"
#include "game/screen/screeninput.h"
#include "game/screen/widget.h"
#include "game/script/interpret.h"
#include "game/shell/framerate.h"
#include "game/shell/mainview.h"
#include "game/shell/mission.h"
#include "game/shell/pause.h"
#include "game/shell/viewblits.h"
#include "game/ship/effects.h"
#include "game/ship/ship.h"
#include "game/ship/shipcollide.h"
#include "game/ship/shipsounds.h"
#include "game/ship/shipupdate.h"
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

#include <vector>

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
    const double speed = optionsGameSpeed();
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
    if (mainGetUseMouse() && !stationIsActive(player)) steerByMouse(player);
    if (mainGetUseJoystick()) steerByJoystick(player);
}

void moveWorld() {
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

// --- Collisions ---------------------------------------------------------------------------

constexpr Flags<ShipState> untouchable{ShipState::absent, ShipState::retired, ShipState::hidden};

bool canBeHit(const Ship& ship) { return !ship.flags.hasAny(untouchable); }
bool takesPart(const Ship& ship) {
    return canBeHit(ship) && !ship.flags2.has(ShipState2::inStatisticalBattle);
}

// What a collision does may delete ships and objects, so the walks go over references.
using Ships = std::vector<Ref<Ship>>;
using Objects = std::vector<Ref<WorldObject>>;

Ships allShips() {
    Ships ships;
    for (Ship* ship = shipGetNext(nullptr); ship; ship = shipGetNext(ship)) ships.push_back(ship);
    return ships;
}
Objects celestialBodies() {
    Objects bodies;
    for (WorldObject* object = objmgrNext(nullptr); object; object = objmgrNext(object))
        if (objmgrGetType(object) == objectIsCelestialBody) bodies.push_back(object);
    return bodies;
}

void collideWithBodies(const Ref<Ship>& ship, const Objects& bodies) {
    for (const auto& body : bodies)
        if (ship && body && objectInShipSystem(ship.get(), body.get()))
            shipCollideWithObject(ship.get(), body.get());
}

// Every pair is tested once, by its first ship, and only where the player is.
void collideAlone(const Ships& ships, size_t first) {
    const Ship* const player = shipGetPlayer();
    if (player && !shipsInSameSystem(ships[first].get(), player)) return;
    for (size_t other = first + 1; other < ships.size() && ships[first]; ++other)
        if (ships[other] && canBeHit(*ships[other]) &&
            shipsInSameSystem(ships[first].get(), ships[other].get()))
            shipCollideShips(ships[first].get(), ships[other].get());
}

// Each machine tests its own ships against all others.
void collideInNetwork(const Ships& ships, size_t first, const Objects& bodies) {
    for (size_t other = 0; other < ships.size() && ships[first]; ++other)
        if (other != first && ships[other] && takesPart(*ships[other]) &&
            shipsInSameSystem(ships[first].get(), ships[other].get()))
            shipCollideShips(ships[first].get(), ships[other].get());
    collideWithBodies(ships[first], bodies);
}

void collideAll() {
    const Ships ships = allShips();
    const Objects bodies = celestialBodies();
    const bool network = netGameActive();
    bool closeToPlayer = false;

    for (size_t i = 0; i < ships.size(); ++i) {
        if (!ships[i] || !takesPart(*ships[i])) continue;
        Ship* const ship = ships[i].get();
        Ship* const player = shipGetPlayer();
        if (player && shipsInSameSystem(ship, player) && shipCheckProximity(ship, player))
            closeToPlayer = true;
        if (network && netIsRemoteObject(ship)) continue;
        atmosphereTickNoop(ship);
        if (network)
            collideInNetwork(ships, i, bodies);
        else
            collideAlone(ships, i);
    }

    if (closeToPlayer)
        shipsUpdateCollisionAlarm(shipGetPlayer());
    else
        shipsStopCollisionAlarm(shipGetPlayer());
    if (!network && shipGetPlayer()) collideWithBodies(shipGetPlayer(), bodies);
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
        collideAll();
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

bool shipsInSameSystem(const Ship* a, const Ship* b) { return a->location == b->location; }
bool objectInShipSystem(const Ship* ship, const WorldObject* object) {
    return ship->location == object->location;
}
