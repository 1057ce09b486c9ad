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
#include "game/hud/hudoptions.h"
#include "game/hud/keys/controllers.h"
#include "game/hud/keys/flightcontrols.h"
#include "game/hud/keys/joykeys.h"
#include "game/hud/keys/keycodes.h"
#include "game/hud/keys/keys.h"
#include "game/hud/keys/scriptmenu.h"
#include "game/hud/keys/steering.h"
#include "game/hud/letterbox.h"
#include "game/hud/spoken.h"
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

// Also while the ship is out of control. An order would be another one without its first digits.
bool mayAlwaysRun(int row) {
    return shipGetPlayer() &&
           (row == KeyRow::leave || (row >= KeyRow::order && row < KeyRow::accelerate));
}

void putOutCapsLock() {
    DirectInput& input = DirectInput::get();
    if (!input.lockIsOn(LockKey::caps)) return;
    input.pressKey(static_cast<uint8_t>(LockKey::caps));
    input.pressKey(scanLeftShift);
}

bool isShown(ControlKind element) {
    const Ship* const player = shipGetPlayer();
    return shipShowsFullView(player) && cameraIsAttachedTo(player->object) && hudShows(element);
}

// Each of the following steps tells whether it has used the code up.
bool answerDisplay(int code) {
    if (code != codeEscape && code != codeSpace) return false;
    if (hudMessagesActive()) {
        hudMessagesAbort(code == codeEscape ? 1 : 2);
        keyfuncEndHolds();
        return true;
    }
    if (code == codeSpace) return false;
    // Who leaves a menu may have just been told why it has closed.
    if ((verbalMenuIsOpen() || verbalShowsNotice()) && isShown(ControlKind::verbalOrders)) {
        verbalMenuCloseSoon();
        return true;
    }
    return isShown(ControlKind::hudDialog) && hudSkipSpokenMessage(1);
}

bool isForChat(int row) { return row >= KeyRow::chatMacro && row <= KeyRow::pingDisplay; }

// They act on the press itself, also while a line is typed. Its code comes after the repetitions of
// other keys, and a key that was only tapped may be up by then.
bool runChatKey(int code) {
    if (code < 0) return false;
    const auto list = kbNeedsShift(code) ? &KeyLists::shift : &KeyLists::direct;
    const int row = rowOf(list, keyCodeToScan(code));
    if (!isForChat(row)) return false;
    if (playerIsAvailable()) run(row);
    return true;
}

bool runHeldKeys(int code, bool due) {
    if (!keyGetLists()) return false;
    const auto shifts = [](int scan) { return kbIsKeyHeld(scan) && !keyfuncUsesKey(scan); };
    const bool shifted = shifts(scanLeftShift) || shifts(scanRightShift);
    const auto list = shifted ? &KeyLists::shift : &KeyLists::direct;
    bool used = false;
    for (int scan = 0; scan < firstJoystickInput; ++scan) {
        if (!kbIsKeyHeld(scan)) continue;
        if (due) pass->lastHeldRun = pass->now;
        const int place = scan == 184 ? 56 : scan == 157 ? 29 : scan;  // right Alt, right Ctrl
        const int row = rowOf(list, place);
        if (row == -1 || isForChat(row)) continue;
        if (due && (playerIsAvailable() || (place == scanEscape && !shifted))) run(row);
        used = used || (code >= 0 && kbKeyTypes(place, code));
    }
    return used;
}

bool runHeldButtons(int code) {
    bool used = false;
    for (int input = firstJoystickInput; input <= lastJoystickInput; ++input) {
        const int row = joyKeyIsDown(input) ? rowOf(&KeyLists::direct, input) : -1;
        run(row);
        used = row != -1 && input == lastJoystickInput && code == codeLastButton;
    }
    return used;
}

// Signs like the slash choose a target, unless the player has given their key another function.
bool signIsTaken(int code) {
    for (int number = 0; const ButtonSlot& button : keyfuncButtons()) {
        const KeyFuncRecord* const record = keyfuncAssigned(number++);
        if (record && button.alone != 0 && button.alone == code) return true;
    }
    return false;
}

void runControllerMaps(int code, bool isRepeated, bool holdsCount) {
    const int typed = keyUpperCase(code);
    for (int number = 0; const ButtonSlot& button : keyfuncButtons()) {
        const KeyFuncRecord* const record = keyfuncAssigned(number++);
        if (!record || !record->handler) continue;
        const bool down =
            button.scan < firstJoystickInput ? kbIsKeyHeld(button.scan) : joyKeyIsDown(button.scan);
        const bool isTyped = typed > 0 && (typed == button.code || typed == button.alone) &&
                             (record->repeats || !isRepeated);
        if (record->held ? down && holdsCount : isTyped) record->handler(record->argument);
    }
}

}  // namespace

void keyLetTurnsDieDown() {
    Ship* const ship = shipGetPlayer();
    if (!ship || ship->aiFlags.has(AiFlag::AI_FLYS_SHIP)) return;
    const bool stickAims = ship->flags2.has(ShipState2::gunnery) && !optionsPadlock();
    for (int axis = stickAims || !mainStickIsHeld() ? 0 : 2; axis < 3; ++axis) {
        const float step = shipMaxAngularAccelerationIgnoringEmergencyTurns(ship, axis) *
                           static_cast<float>(mainGetFrameTime());
        float& rate = ship->angularVelocity[axis];
        rate = rate < 0 ? std::min(rate + step, 0.f) : std::max(rate - step, 0.f);
    }
}

void keyProcessFrame(int code) {
    putOutCapsLock();
    if (!keyFunctionsEnabled()) return;
    if (!mainIsPaused()) pass->now = clockGetGameTimeMs();
    const bool due = pass->lastHeldRun != pass->now;
    const bool typing = chatIsEntryMode();
    keyTakeTurned();

    // Who reads a menu with his finger on the digit gives no second order by it.
    const bool isRepeated = kbIsRepeated(code) || joyKeyIsRepeated(code);
    if (!isRepeated && (answerDisplay(code) || keyScriptMenuSelect(code))) return;
    if (!isRepeated && runChatKey(code)) return;
    if (!typing && runHeldKeys(code, due)) return;
    if (due && !mainIsPaused() && playerIsAvailable() && runHeldButtons(code)) return;
    const int typed = rowOf(&KeyLists::ascii, code);
    if ((playerIsAvailable() || mayAlwaysRun(typed)) && !isRepeated && !signIsTaken(code))
        run(typed);
    if (!hudMessagesActive()) runControllerMaps(code, isRepeated, !typing && !mainIsPaused());
    if (!keyTakeTurned() && due && !mainIsPaused()) keyLetTurnsDieDown();
}

void keyDoDirectKey(int code) {
    if (!keyFunctionsEnabled()) return;
    run(rowOf(&KeyLists::ascii, code));
    keyDoDirectScan(keyCodeToScan(code));
}

void keyDoDirectScan(int scan) {
    if (keyFunctionsEnabled()) run(rowOf(&KeyLists::direct, scan));
}
