#include "game/frontend/options/keymap.h"

#include "base/state.h"
#include "game/frontend/menu.h"
#include "game/frontend/menu/skin.h"
#include "game/frontend/options.h"
#include "game/frontend/picturescreen.h"
#include "game/hud/hudoptions.h"
#include "game/hud/keys/controllers.h"
#include "game/hud/keys/joykeys.h"
#include "game/screen/editkeys.h"
#include "game/screen/namedwindows.h"
#include "game/screen/windowimages.h"
#include "game/screen/windowtext.h"
#include "game/text/langstring.h"
#include "Wbx/font.h"
#include "Wbx/keyboard.h"
#include "Wbx/mouse.h"
#include "Wbx/scheme.h"
#include "Wbx/windowdraw.h"

namespace {

constexpr std::string_view windowName = "key remap";
constexpr int entryFont = 100, nameWidth = 45;
constexpr int enterScan = 28, lastKeyboardScan = 255;
constexpr int noEvent = -1, mouseIsDown = -2;

struct Keymap {
    int windowBefore = -1;
    int selected = -1;  // in the shown map; -1: it has no function
    bool assigning = false;
    bool oldClick = false, oldEnter = false;  // still down from what led here
};
ProgramState<Keymap> keymap;

bool isBindable(const KeyFuncRecord& entry) { return entry.handler != nullptr; }
const KeyFuncRecord& selectedEntry() { return keyfuncSelected()[size_t(keymap->selected)]; }

// ---- Drawing ----

void print(std::string_view text, int font, int x, int y, int width, int justify, int color) {
    const SelectedFont selected(font);
    nwinPrintColored(text, x, y, width, fontCurrent().lineHeight() + 1, justify,
                     color | textNoBackground);
}

void drawEntry(const KeyFuncRecord& entry) {
    const int white = nwinColorIndex(1, 1, 1);
    if (!isBindable(entry))
        return print(entry.name, feListFont, entry.x, entry.y, nwinGetWidth() - entry.x,
                     justifyLeft, white);
    constexpr int gap = 5;  // before the label
    if (entry.button != -1)
        print(keyfuncButtonName(entry.button), entryFont, entry.x - gap, entry.y, nameWidth,
              justifyRight, nwinColorIndex(1, 0, 0));
    print(entry.name, entryFont, entry.x + nameWidth, entry.y, entry.width - nameWidth, justifyLeft,
          white);
}

void drawFrame(const Rect& frame, float red) {
    winsysWindowDrawRectangle(nwinGetWbxId(), frame.x1, frame.y1, frame.x2, frame.y2,
                              nwinColorIndex(red, 0, 0));
    nwinRefreshRect(frame.x1, frame.y1, frame.x2, frame.y2);
}

// The selected entry is framed, but for the time that it waits for its button.
void keymapScreenDraw() {
    nwinDisplay("keybkg.gfx");
    for (const KeyFuncRecord& entry : keyfuncSelected()) drawEntry(entry);
    if (keymap->selected != -1 && !keymap->assigning) {
        const KeyFuncRecord& entry = selectedEntry();
        drawFrame(rectOf(entry.x - 1, entry.y - 1, entry.width + 2, entry.height + 2), 1);
    }
    nwinRefresh();
}

void blinkButtonName() {
    const KeyFuncRecord& entry = selectedEntry();
    drawFrame({entry.x + 2, entry.y - 1, entry.x + 41, entry.y + entry.height}, hudPulseLevel());
}

// ---- Choosing ----

void setAssigning(bool on) {
    keymap->assigning = on && keymap->selected != -1;
    keymapScreenDraw();
}

void selectNext(int direction) {
    const auto entries = keyfuncSelected();
    const int count = int(entries.size());
    for (int tried = 0, at = keymap->selected; tried < count; ++tried) {
        at = (std::max(at + direction, -1) + count) % count;
        if (!isBindable(entries[size_t(at)])) continue;
        keymap->selected = at;
        return;
    }
}

void pickByMouse() {
    int x = 0, y = 0;
    mouseGetPosition(x, y);
    for (int index = 0; const KeyFuncRecord& entry : keyfuncSelected()) {
        const Rect area = rectOf(entry.x, entry.y, entry.width + 1, entry.height + 1);
        const bool waitsAlready = keymap->assigning && keymap->selected == index;
        if (isBindable(entry) && area.contains(x, y) && !waitsAlready) {
            keymap->selected = index;
            return setAssigning(true);
        }
        ++index;
    }
}

bool isPressed(const ButtonSlot& slot) {
    return slot.scan <= lastKeyboardScan ? kbIsKeyHeld(slot.scan) : joyKeyIsDown(slot.scan);
}

void awaitButton(int code) {
    blinkButtonName();
    if (code == editEscape) return setAssigning(false);
    if (keymap->oldEnter) {
        keymap->oldEnter = kbIsKeyHeld(enterScan);
        return;
    }
    const auto slots = keyfuncButtons();
    const auto pressed = std::ranges::find_if(slots, isPressed);
    const int entry = int(&selectedEntry() - keyfuncRecords().data());
    if (pressed != slots.end() && keyfuncAssignButton(int(pressed - slots.begin()), entry))
        setAssigning(false);
}

void choose(int code) {
    if (code == editEnter) {
        keymap->oldEnter = true;
        setAssigning(true);
    } else if (code == editEscape) {
        feGoToControls();
    } else if (code == editUp || code == editDown) {
        selectNext(code == editUp ? -1 : 1);
        keymapScreenDraw();
    }
}

}  // namespace

void keymapScreenOpen() {
    *keymap = {.windowBefore = nwinGetCurrent(), .oldClick = true};
    selectNext(1);
    feClockPause();
    nwinSelect(nwinCreate(windowName, 0, 0, 640, 480, 0, PictureScreen::windowFlags));
    nwinDisplay("keybkg.gfx");
    feAddActionButton({"Reset", langTranslate("DEFAULTS"), 180, 440, fePlainLook}, [] {
        keyfuncLoadAssignments("default.kmf");
        setAssigning(false);
    });
    feAddButton({"Back", langTranslate("RETURN"), 320, 440, fePlainLook}, [](int event) {
        if (event == eventRelease) feGoToControls();
    });
    keymapScreenDraw();
}

bool keymapScreenRun(int code) {
    if (code == noEvent) keymap->oldClick = false;
    code = joyKeyPoll(code);
    keymap->assigning ? awaitButton(code) : choose(code);
    if (code == mouseIsDown && !keymap->oldClick) pickByMouse();
    return true;
}

void keymapScreenClose() {
    keymapKeepAssignments();
    nwinDelete(windowName);
    nwinSelect(keymap->windowBefore);
    feClockResume();
}

void keymapKeepAssignments() {
    if (!keyfuncSaveAssignments("custom.kmf")) optionsTellUnwritten("custom.kmf");
}
