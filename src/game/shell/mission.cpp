#include "game/shell/mission.h"

#include "base/state.h"
#include "engine3d/light.h"
#include "engine3d/object.h"
#include "engine3d/texture.h"
#include "game/builtin/registrar.h"
#include "game/core/frametime.h"
#include "game/core/gamestate.h"
#include "game/core/missionhold.h"
#include "game/frontend/options.h"
#include "game/hud/keys/keys.h"
#include "game/hud/layout.h"
#include "game/hud/spoken.h"
#include "game/screen/dialog/conversation.h"
#include "game/screen/dialog/messages.h"
#include "game/screen/history.h"
#include "game/screen/namedwindows.h"
#include "game/screen/widget.h"
#include "game/screen/windowtext.h"
#include "game/script/interpret.h"
#include "game/shell/design/painttool.h"
#include "game/shell/mainview.h"
#include "game/shell/missiondata.h"
#include "game/shell/tick.h"
#include "game/ship/load/debris.h"
#include "game/ship/ship.h"
#include "game/ship/shipcallbacks.h"
#include "game/ship/shipload.h"
#include "game/ship/show/effects.h"
#include "game/ship/show/shimmer.h"
#include "game/sound/music.h"
#include "game/sound/sfx.h"
#include "game/sound/voiceclip.h"
#include "game/sound/voices.h"
#include "game/weapon/effects/phaser.h"
#include "game/weapon/effects/pointmgr.h"
#include "game/weapon/effects/shot.h"
#include "game/weapon/specialweapons.h"
#include "game/world/galaxy.h"
#include "game/world/objects.h"
#include "game/world/spaceview.h"
#include "game/world/viewcamera.h"
#include "game/zrnet/netgame.h"

#include <utility>

namespace {

constexpr int songFadeMs = 500;
constexpr int missionFont = 100;

struct Mission {
    bool nullObject = false;  // the camera's own ship is there
    bool endAsked = false, beginAsked = false;
};
ProgramState<Mission> mission;

void endNow() {
    mission->endAsked = false;
    spaceUnloadSystem();
    mainFreeMissionWorld();
    nwinDelete("ship name window");
    keyStackReset();
    mainForgetFrame();

    missionClearCurrent();
    windowBuiltinsStopSounds();
    musicStopSong();
    historyClear();
    voiceStop();
    mmQueueEnable(true);
    hudClearVoiceQueue(0, 0);
    stateReset(StateLife::mission);
}

// The program whose builtin ended the mission goes on when the mission has ended.
void sleepUntilEnd(ScriptProgram* program) {
    if (!program) return;
    interpretBlock(program, [](ScriptProgram& waiting) {
        if (mission->endAsked) waiting.flags.set(ProgramFlag::yield);
        return static_cast<int>(mission->endAsked);
    });
}

}  // namespace

bool missionBegin() {
    if (mission->endAsked) {
        mission->beginAsked = true;
        sleepUntilEnd(interpretCurrentProgram());
        return false;
    }
    if (mainIsMissionLoaded()) return true;
    musicFadeOut(songFadeMs);
    missionCopyDataFiles();
    mainLoadWorld();
    lightSetFlag(optionsFlagTest(optionSpecular));
    keyLoadBindings();
    mainForgetFrame();
    nwinSetFont(missionFont);
    if (netGameActive()) netProcessQueuedPackets();
    return false;
}

void mainLoadWorld() {
    if (mainIsMissionLoaded()) {
        widgetStatusBarProgress(1.0);
        return;
    }
    mainShared().missionLoaded = true;
    shipsInit();
    widgetStatusBarProgress(0.55);
    objmgrInit();
    widgetStatusBarProgress(0.6);

    int current, start, end;
    widgetStatusBarGetRange(current, start, end);
    if (end > start) widgetStatusBarReset(current, start + (end - start) * 6 / 10);
    missionCreateNullObject();
    widgetStatusBarSetRange(current, start, end);

    widgetStatusBarProgress(0.6);
    explosionsWorldStub();
    widgetStatusBarProgress(0.65);
    spaceResetLocation();
    widgetStatusBarProgress(0.7);
    widgetStatusBarProgress(0.75);
    phaserInit();
    widgetStatusBarProgress(0.8);
    pointmgrInit();
    widgetStatusBarProgress(0.85);
    shotInit();
    widgetStatusBarProgress(0.9);
    cloakLoadMesh();
    widgetStatusBarProgress(0.95);
    shipAddDeleteCallback(mainEditShipDeleted);
}

void missionCreateNullObject() {
    if (std::exchange(mission->nullObject, true)) return;
    lightSetAmbientColour(1, 1, 1);
    objectSetLoadScale(1);
    shipSetCameraShip(loadShipSystems("nullobj", 0, 1000, 0, 0));
}

void missionForgetNullObject() {
    if (!std::exchange(mission->nullObject, false)) return;
    mainSetEditShip(nullptr);
    debrisFreeAll();
}

void mainFreeMissionWorld() {
    if (!mainIsMissionLoaded()) return;
    sfxStopLoops();
    sfxResetSlots();  // or the next mission would take the loops for running ones
    specialWeaponsReset();
    atmosphereFreeObject();
    puffsFree();
    atmosphereFree();
    viewFreeCamera();

    mainSetViewShip(nullptr);
    mainCameraFollowPlayerOn();
    mainShared().missionLoaded = false;

    dialogQuit();
    cloakFreeMesh();
    shotFreeAll();
    pointmgrFreeAll();
    phaserFreeAll();
    effectsFreeAll();
    systemFreeEnvironment();
    spaceDustFree();
    spaceClearLocation();
    missionForgetNullObject();
    objmgrClear();
    shipsFreeAll();

    dialogMissionEnd();
    textureProfileReset();
    hudLayoutClear();
    shipRemoveDeleteCallback(mainEditShipDeleted);
}

void missionEnd() {
    if (!mainIsMissionLoaded()) return;
    if (!tickIsInWorld() && !missionIsHeld()) {
        endNow();
        return;
    }
    dialogQuit();
    mission->endAsked = true;
    mission->beginAsked = false;
    sleepUntilEnd(interpretCurrentProgram());
}

void missionEndIfAsked() {
    if (!mission->endAsked || missionIsHeld()) return;
    endNow();
    if (std::exchange(mission->beginAsked, false)) missionBegin();
}

void mainEditShipDeleted(Ship* ship) {
    if (mainGetEditShip() == ship) mainSetEditShip(nullptr);
}
