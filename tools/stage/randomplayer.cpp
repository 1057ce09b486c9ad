#include "tools/stage/randomplayer.h"

#include "game/frontend/menu.h"
#include "game/screen/namedwindows.h"
#include "game/shell/mainview.h"
#include "platform/fakes.h"
#include "tools/stage/cues.h"
#include "Wbx/buttons.h"
#include "Wbx/windows.h"

namespace {

// Scan codes. The digits 1 to 9 and 0 follow Esc.
constexpr uint8_t escape = 0x01, one = 0x02, nine = 0x0A, f12 = 0x58, home = 0xC7, del = 0xD3;
// The arrows, Q, W, E, R, T, U, S, F, X, V, Tab and Space.
constexpr uint8_t flightKeys[] = {0xC8, 0xCB, 0xCD, 0xD0, 0x10, 0x11, 0x12, 0x13,
                                  0x14, 0x16, 0x1F, 0x21, 0x2D, 0x2F, 0x0F, 0x39};
constexpr size_t fingers = 3;

}  // namespace

uint8_t RandomPlayer::anyKey() {
    return uint8_t(below(6) ? one + below(f12 - one + 1) : home + below(del - home + 1));
}

void RandomPlayer::act() {
    if (--framesLeft_ <= 0) changeMood();
    if (!toType_.empty()) {
        if (below(2)) return;
        input_.type(toType_.front());
        return toType_.pop_front();
    }
    if (mood_ == Mood::clicking) click();
    if (mood_ == Mood::ordering && below(3) == 0) input_.type(uint8_t(one + below(1 + below(10))));
    if (mood_ == Mood::flying && below(6) == 0) below(4) ? hold(oneOf(flightKeys)) : useGamepad();
    if (mood_ == Mood::typing || (mood_ == Mood::clicking && below(8) == 0)) {
        if (below(3) == 0) below(4) ? input_.type(anyKey()) : hold(anyKey());
    }
}

void RandomPlayer::letGo() {
    for (const uint8_t key : std::exchange(held_, {})) input_.release(key);
    input_.buttons(false, false);
}

void RandomPlayer::changeMood() {
    letGo();
    framesLeft_ = 10 + below(200);
    mood_ = !mainHasView() && below(4) ? Mood::clicking : Mood(below(int(Mood::count)));
    if (mainHasView() && below(5) == 0) {
        toType_ = {nine, uint8_t(one + below(9))};  // to a station
        mood_ = Mood::clicking;
    } else if (below(mainHasView() || feMainMenuActive() ? 15 : 3) == 0) {
        toType_ = {escape};
    }
}

// A press lasts for a frame or a few, and may drag.
void RandomPlayer::click() {
    if (pressed_) {
        if (below(4) == 0) return input_.move(below(81) - 40, below(81) - 40);
        pressed_ = false;
        return input_.buttons(false, false);
    }
    // He points, and presses in a later frame.
    aimed_ = !aimed_;
    if (aimed_) {
        const int choice = below(feMainMenuActive() ? 24 : 8);
        if (choice < 3) pointAtButton();
        if (choice > 3) pointAt(input_, below(nwinScreenWidth()), below(nwinScreenHeight()));
        return;
    }
    pressed_ = true;
    const bool right = below(16) == 0;
    input_.buttons(!right || below(2), right);
}

void RandomPlayer::pointAtButton() {
    std::vector<std::pair<int, int>> middles;
    for (int i = 0; const WinsysWindow* window = winsysWindowAtPosition(i); ++i)
        for (const auto& button : window->buttons)
            middles.emplace_back(window->rect.x1 + (button->rect.x1 + button->rect.x2) / 2,
                                 window->rect.y1 + (button->rect.y1 + button->rect.y2) / 2);
    if (middles.empty())
        return pointAt(input_, below(nwinScreenWidth()), below(nwinScreenHeight()));
    const auto [x, y] = middles[size_t(below(int(middles.size())))];
    pointAt(input_, x, y);
}

void RandomPlayer::hold(uint8_t key) {
    if (held_.size() == fingers) {
        input_.release(held_.front());
        held_.pop_front();
    }
    input_.press(held_.emplace_back(key));
}

void RandomPlayer::useGamepad() {
    if (input_.joysticks.empty()) return input_.move(below(201) - 100, below(201) - 100);
    JoystickReading& pad = input_.joysticks.begin()->second.reading;
    pad.x = below(65536);
    pad.y = below(65536);
    pad.rudder = below(65536);
    pad.buttons = below(2) ? 1u << below(12) : 0;
    pad.hat = below(4) ? hatCentred : uint16_t(below(8) * 4500);
}
