#include "game/frontend/options/calibration.h"

#include "base/state.h"
#include "base/text.h"
#include "game/core/config.h"
#include "game/frontend/options.h"
#include "game/hud/keys/joystick.h"
#include "game/hud/keys/steering.h"
#include "game/screen/namedwindows.h"
#include "game/screen/windowimages.h"
#include "game/screen/windowtext.h"
#include "game/text/langstring.h"
#include "Wbx/font.h"
#include "Wbx/scheme.h"
#include "Wbx/windowdraw.h"

#include <cstdlib>
#include <optional>
#include <tuple>
#include <utility>

namespace {

constexpr int font = 108, outputRange = 64, pressBits = 0xF0F, farthest = 65535;
constexpr int promptX = 132, promptY = 204, promptWidth = 280, promptHeight = 14;

struct Calibration {
    std::optional<Rect> box;
    std::vector<uint8_t> underPrompt;
    int step = -1;  // -1: idle
    bool pressTaken = false;
    JoystickAxes minimum{}, maximum{}, centre{};
};
ProgramState<Calibration> calibration;

struct Step {
    const char* prompt;
    JoystickAxes Calibration::*into;
    bool rudder = false;
};
constexpr Step steps[] = {
    {"Move joystick to upper left corner and press a button.", &Calibration::minimum},
    {"Move joystick to lower right corner and press a button.", &Calibration::maximum},
    {"Move joystick to center position and press a button.", &Calibration::centre},
    {"Twist joystick fully counterclockwise and press a button.", &Calibration::minimum, true},
    {"Twist joystick fully clockwise and press a button.", &Calibration::maximum, true},
    {"Center joystick rudder and press a button.", &Calibration::centre, true},
};
constexpr int stickSteps = 3;

void showButton(bool down) {
    winsysButtonSetState(nwinFindButton("oebtn00"), down, buttonStatePost);
}

// Presses without the right movement would leave the stick dead, or the ship turning for ever. Such
// an axis has its whole way, and so has a rudder that nobody asked for.
void keep(Calibration done) {
    for (size_t axis = 0; axis < done.centre.size(); ++axis) {
        int &low = done.minimum[axis], &high = done.maximum[axis], &centre = done.centre[axis];
        const int way = high - low;
        const bool isSound = way >= farthest / 4 && std::abs(centre - low - way / 2) <= way / 4;
        if (!isSound) std::tie(low, high, centre) = std::tuple(0, farthest, farthest / 2);
    }
    joystickSetCalibration(0, done.minimum, done.maximum, done.centre,
                           {outputRange, outputRange, outputRange});
    std::string line = "joystick = 0";
    for (const JoystickAxes& axes : {done.minimum, done.maximum, done.centre})
        for (const int value : axes) line += textFormat(" %d", value);
    if (configWriteValue("options.cfg", line + '\n') != 0) optionsTellUnwritten("options.cfg");
}

void finish() {
    calibration->step = -1;
    keep(*calibration);
    showButton(false);
}

void takePress(const JoystickAxes& now) {
    const Step& step = steps[calibration->step];
    JoystickAxes& kept = *calibration.*step.into;
    kept = step.rudder ? JoystickAxes{kept[0], kept[1], now[2]}
                       : JoystickAxes{now[0], now[1], kept[2]};
    const bool withRudder = joystickHasRudder(0) && mainGetUseRudder();
    if (++calibration->step >= (withRudder ? std::ssize(steps) : stickSteps)) finish();
}

void print(const char* text, const Rect& area, int justify, int color) {
    const SelectedFont selected(font);
    nwinPrintColored(langTranslate(text), area.x1, area.y1, area.width(), area.height(), justify,
                     color | textNoBackground);
}

void drawPrompt() {
    nwinBlit(calibration->underPrompt.data(), promptWidth, promptHeight, promptX, promptY,
             promptWidth, promptHeight);
    const Rect line = rectOf(promptX, promptY, promptWidth, promptHeight);
    if (calibration->step != -1)
        print(steps[calibration->step].prompt, line, justifyLeft, nwinColorIndex(1, 1, 1));
    nwinRefreshRect(line.x1, line.y1, line.x2, line.y2);
}

void drawCrosshair(const Rect& box, const JoystickAxes& now) {
    const auto along = [](int raw, int size) {
        return 5 + int(int64_t{raw} * (size - 10) / farthest);
    };
    const int x = box.x1 + along(now[0], box.width()), y = box.y1 + along(now[1], box.height());
    const int color = nwinColorIndex(1, 0.7f, 0.28f);
    winsysWindowDrawLine(nwinGetWbxId(), x, box.y1, x, box.y2, color);
    winsysWindowDrawLine(nwinGetWbxId(), box.x1, y, box.x2, y, color);
}

void followStick(const Rect& box) {
    JoystickAxes now{};
    int buttons = 0;
    joystickGetRawAxes(0, now[0], now[1], now[2], buttons);
    const bool pressed = buttons & pressBits, idle = calibration->step == -1;
    const bool takenBefore = std::exchange(calibration->pressTaken, pressed || idle);
    if (pressed && !takenBefore && !idle) takePress(now);
    drawPrompt();
    if (calibration->step < stickSteps) drawCrosshair(box, now);
}

}  // namespace

void optionsCalibrateOpen(const Rect& box) {
    std::vector<uint8_t> under = std::move(calibration->underPrompt);
    if (under.empty()) {
        under.resize(promptWidth * promptHeight);
        if (const uint8_t* const pixels = nwinGetBuffer())
            imageCopyCut({pixels, nwinGetWidth(), nwinGetHeight(), nwinGetWidth()},
                         {under.data(), promptWidth, promptHeight}, -promptX, -promptY);
    }
    *calibration = {.box = box, .underPrompt = std::move(under), .pressTaken = true};
}

void optionsCalibrateClose() {
    if (calibration->step != -1 && !joystickIsCalibrated(0)) keep({});
    *calibration = {};
}

void optionsCalibrateStart() {
    if (!calibration->box || calibration->step != -1) return;
    calibration->step = 0;
    showButton(true);
}

void optionsPressDefaultButton(int) { optionsCalibrateStart(); }

void optionsCalibrateStep() {
    if (!calibration->box) return;
    const Rect box = *calibration->box;
    nwinFillRect(box.x1, box.y1, box.width(), box.height(), 0, 0, 0);
    if (joystickIsPresent(0))
        followStick(box);
    else
        print("No joystick detected", {box.x1, box.y1 + 20, box.x2, box.y2}, justifyCenter,
              nwinColorIndex(1, 0, 0));
    nwinRefreshRect(box.x1, box.y1, box.x2, box.y2);
}
