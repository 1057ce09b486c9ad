#include "game/builtin/captainslog.h"

#include "base/random.h"
#include "base/state.h"
#include "engine3d/object.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/ai/order/cameraorders.h"
#include "game/ai/order/commands.h"
#include "game/ai/order/motionorders.h"
#include "game/core/clock.h"
#include "game/core/gamestate.h"
#include "game/hud/keys/keys.h"
#include "game/screen/dialog/media.h"
#include "game/screen/dialog/messages.h"
#include "game/screen/fades.h"
#include "game/ship/flight/commands.h"
#include "game/ship/flight/place.h"
#include "game/ship/life/player.h"
#include "game/ship/ship.h"
#include "game/ship/systems/macros.h"

#include <algorithm>

namespace {

constexpr float runUp = 4000;
constexpr int logFont = 100, leastSeconds = 20, textTop = 320;
constexpr std::string_view frame = "dlg3x3.gfx";

struct Reading {
    bool busy = false;
};
ProgramState<Reading> reading;

void sendShipOff(const CaptainsLog& log) {
    Ship* const ship = log.ship;
    Vector goal = (log.reference ? log.reference : ship)->object->position;
    if (log.reference) goal.z -= 2 * log.reference->radius + ship->radius + log.gap;
    matrixIdentity(ship->object->orientation);
    matrixIdentity(ship->object->spinMatrix);
    shipPlaceOwnShip(ship, {goal.x, goal.y, goal.z - runUp});
    shipGoTo(ship, goal);
}

void placeCamera(Ship* camera, Ship* ship) {
    camera->MaxVelocity = 200;
    const int size = static_cast<int>(2 * ship->radius);
    const int x = randNext() % 2 ? 2 * size : -2 * size;
    const int y = size > 0 ? randNext() % (2 * size) - size : 0;
    MakeCameraGoTo(ship, {static_cast<double>(x), static_cast<double>(y), 2000});
    MakeCameraFollow(ship, 200, 0.314159);
    shipMakePlayerShip(camera);
}

// Whether the player broke it off.
bool watch(const Ref<Ship>& ship, const Ref<Ship>& camera, int seconds) {
    const int64_t end = clockGetGameTimeLong() + int64_t{1000} * std::max(seconds, leastSeconds);
    bool closing = false;
    double lastDistance = 0;
    for (int pass = 1;; ++pass) {
        const int code = dialogPoll();
        if (dialogIsSkipKey(code) || mainQuitRequested() || !ship || !camera) return true;
        closing = closing || dialogScriptMediaPoll(code) != MediaProgress::running ||
                  clockGetGameTimeLong() > end;
        if (closing && !dialogSoundPlaying()) return false;
        const double distance = shipDistance(ship.get(), camera.get());
        if (pass >= 4 && distance > lastDistance) shipStopRotation(ship.get());
        lastDistance = distance;
    }
}

void handBack(Ship* ship, Ship* camera) {
    if (ship) {
        shipMakePlayerShip(ship);
        IssueAICommand(ship, "off");
    }
    if (camera) IssueAICommand(camera, "off");
    if (!ship) return;
    shipStopRotation(ship);
    applyPowerMacro(ship, 0);
    loadDamageMacro(ship, 0);
}

void hearVoiceOut() {
    keyLockFunctions(true);
    while (dialogSoundPlaying() && !mainQuitRequested() && !dialogIsSkipKey(dialogPoll())) {
    }
    dialogScriptMediaEnd(true);
    keyLockFunctions(false);
}

}  // namespace

void captainsLogRun(const CaptainsLog& log) {
    const Ref<Ship> ship = log.ship, camera = shipGetCameraShip();
    if (!camera || reading->busy) return;
    reading->busy = true;
    const DialogFont font(logFont);
    sendShipOff(log);
    placeCamera(camera.get(), ship.get());

    colorSetPalette(colorGetTablePalette());
    historyEnable(0);
    dialogSetReplyWindow(0, textTop, 0, 0, frame);
    {
        const DialogScope scope;
        dialogScriptMediaStart(log.name, log.text, log.voice);
        const bool brokenOff = watch(ship, camera, log.seconds);
        paletteFadeOut(250);
        dialogScriptMediaEnd(brokenOff || !dialogSoundPlaying());
    }
    handBack(ship.get(), camera.get());
    paletteFadeIn(700);
    if (dialogSoundPlaying()) hearVoiceOut();

    historyEnable(1);
    dialogSetReplyWindow(0, 0, 0, 0, frame);
    reading->busy = false;
}
