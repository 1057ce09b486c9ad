#include "game/hud/keys/joystick.h"

#include "base/state.h"
#include "platform/directinput.h"

#include <algorithm>
#include <cstdlib>

namespace {

// A fifth of the travel on each side of the centre is dead.
struct Axis {
    int64_t minimum = 0, maximum = 1, lowEdge = 0, highEdge = 0, range = 0;

    int calibrated(int raw, bool isRudder = false) const {
        const int64_t at = raw & ~7;
        if (lowEdge == highEdge || (at >= lowEdge && at <= highEdge)) return 0;
        const bool high = at > highEdge;
        const int64_t way = high ? at - highEdge : at - lowEdge;
        const int64_t travel = high ? maximum - highEdge : lowEdge - minimum;
        if (isRudder && travel < 1) return 0;
        if (std::abs(way) > travel) return static_cast<int>(high ? range : -range);
        return static_cast<int>(way * range / travel);
    }
};

struct JoystickDevice {
    std::optional<JoystickInfo> info;  // none: it is absent
    bool calibrated = false;
    std::array<Axis, 3> axes;
};
ProgramState<std::array<JoystickDevice, 2>> devices;

JoystickDevice* deviceOf(int id) { return id == 0 || id == 1 ? &(*devices)[size_t(id)] : nullptr; }

std::optional<JoystickReading> read(int id) {
    JoystickReading reading;
    if (!joystickIsPresent(id) ||
        DirectInput::get().readJoystick(id, reading) != JoystickError::none)
        return {};
    return reading;
}

// Four buttons, the hat's four straight ways, and four more buttons.
int buttonWord(int id, const JoystickReading& reading) {
    uint32_t word = (reading.buttons & 0xf) | (reading.buttons & 0xf0) << 4;
    if (deviceOf(id)->info->hat && reading.hat <= 27000 && reading.hat % 9000 == 0)
        word |= 0x10u << reading.hat / 9000;
    return static_cast<int>(word);
}

}  // namespace

void joystickInit() {
    for (int id = 0; JoystickDevice & device : *devices) {
        device.info = DirectInput::get().joystickInfo(id);
        if (!read(id++)) device.info.reset();
    }
}

bool joystickIsPresent(int id) { return deviceOf(id) && deviceOf(id)->info; }
bool joystickHasRudder(int id) { return joystickIsPresent(id) && deviceOf(id)->info->rudder; }
bool joystickIsCalibrated(int id) { return deviceOf(id) && deviceOf(id)->calibrated; }

void joystickSetCalibration(int id, const JoystickAxes& minimum, const JoystickAxes& maximum,
                            const JoystickAxes& centre, const JoystickAxes& range) {
    JoystickDevice* const device = deviceOf(id);
    if (!device) return;
    for (size_t i = 0; i < 3; ++i) {
        const int64_t low = minimum[i], high = maximum[i] == low ? low + 1 : maximum[i];
        device->axes[i] = {low, high, centre[i] + (low - centre[i]) / 5,
                           centre[i] + (high - centre[i]) / 5, std::max(range[i], 0)};
    }
    device->calibrated = true;
}

void joystickGetRawAxes(int id, int& x, int& y, int& rudder, int& buttons) {
    const auto reading = read(id);
    x = reading ? reading->x : 0;
    y = reading ? reading->y : 0;
    rudder = reading ? reading->rudder : 0;
    buttons = reading ? buttonWord(id, *reading) : 0;
}

void joystickReadCalibrated(int id, int& x, int& y, int& rudder, int& buttons) {
    x = y = rudder = buttons = 0;
    const auto reading = joystickIsCalibrated(id) ? read(id) : std::nullopt;
    if (!reading) return;
    const auto& axes = deviceOf(id)->axes;
    x = axes[0].calibrated(reading->x);
    y = axes[1].calibrated(reading->y);
    rudder = axes[2].calibrated(reading->rudder, true);
    buttons = buttonWord(id, *reading);
}

int joystickGetRawPosition(int id, int& buttons) {
    const auto reading = read(id);
    return buttons = reading ? buttonWord(id, *reading) : 0;
}

void joystickStub() {}
void joystickPollStub() {}
void joystickShutdownStub(int) {}
