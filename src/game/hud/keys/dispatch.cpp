#include "game/hud/keys/dispatch.h"

#include "base/state.h"
#include "base/text.h"
#include "game/ai/motion/emergency.h"
#include "game/ai/motion/limits.h"
#include "game/bridge/screens.h"
#include "game/core/clock.h"
#include "game/core/frametime.h"
#include "game/core/gamestate.h"
#include "game/core/options.h"
#include "game/hud/letterbox.h"
#include "game/hud/spoken.h"
#include "game/hud/hudoptions.h"
#include "game/hud/keys/controllers.h"
#include "game/hud/keys/flightcontrols.h"
#include "game/hud/keys/joykeys.h"
#include "game/hud/keys/keycodes.h"
#include "game/hud/keys/keys.h"
#include "game/hud/keys/steering.h"
#include "game/hud/verbal/engine.h"
#include "game/ship/ship.h"
#include "game/world/viewcamera.h"
#include "game/zrnet/chat.h"
#include "platform/directinput.h"
#include "Wbx/keyboard.h"

namespace {

constexpr int codeEscape = 27, codeSpace = 32, codeLastButton = 540;
constexpr int scanEscape = 1, scanLeftShift = 42, scanRightShift = 54;
constexpr int firstJoystickInput = 256, lastJoystickInput = 267;

struct Pass {
    uint32_t now = 0;  // game time, which stands still in a pause
    std::optional<uint32_t> lastHeldRun;
};
ProgramState<Pass> pass;

// A function may end the mission, and its lists with it: they are looked up for each key.
int rowOf(KeyList KeyLists::*list, int key) {
    const KeyLists* const lists = keyGetLists();
    if (!lists || key < 0 || key >= std::ssize(lists->*list)) return -1;
    return (lists->*list)[static_cast<size_t>(key)];
}

void run(int row) {
    if (row >= 0 && row < keyFunctionCount && keyFunction(row).handler) keyFunction(row).handler();
}

bool playerIsAvailable() { return shipGetPlayer() && !shipIsBrokenDown(shipGetPlayer()); }

void putOutCapsLock() {
    DirectInput& input = DirectInput::get();
    if (!input.lockIsOn(LockKey::caps)) return;
    input.pressKey(static_cast<uint8_t>(LockKey::caps));
    input.pressKey(scanLeftShift);
}

bool isShown(ControlKind element) {
    const Ship* const player = shipGetPlayer();
    return shipShowsFullView(player) && cameraIsAttachedTo(player->object) && hudShows(element);
