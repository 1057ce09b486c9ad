#include "game/hud/keys/steering.h"

#include "base/state.h"
#include "game/ai/motion/limits.h"
#include "game/frontend/options.h"
#include "game/hud/keys/joystick.h"
#include "game/hud/letterbox.h"
#include "game/ship/flight/commands.h"
#include "game/ship/ship.h"
#include "platform/directinput.h"
#include "Wbx/mouse.h"

#include <cmath>
#include <utility>

namespace {

constexpr float fullInput = 48;  // turns the ship at its highest rate
constexpr float aimRatePerUnit = 0.838f / 64;
constexpr double longestDrag = 120;  // pixels
constexpr int rightMouseButton = 2;

struct Steering {
    double gunneryMouse = 1;
    int useRudder = 0, useForceFeedback = 0, useMouse = 0, useJoystick = 0;
    int interfaceSlowdown = 1;

    int anchorX = 0, anchorY = 0;
    int dx = 0, dy = 0;
    bool released = true;  // the next press takes a new anchor
    bool stickHeld = false;
};
ProgramState<Steering> steering;

void turn(Ship* ship, int axis, float part) {
    shipSetAngularVelocity(ship, axis,
                           shipMaxAngularVelocityIgnoringEmergencyTurns(ship, axis) * part);
}

}  // namespace

double mainGetGunneryMouse() { return steering->gunneryMouse; }
void mainSetGunneryMouse(double value) { steering->gunneryMouse = value; }
int mainGetUseRudder() { return steering->useRudder; }
void mainSetUseRudder(int on) { steering->useRudder = on; }
int mainGetUseForceFeedback() { return steering->useForceFeedback; }
void mainSetUseForceFeedback(int on) { steering->useForceFeedback = on; }
int mainGetUseMouse() { return steering->useMouse; }
void mainSetUseMouse(int on) { steering->useMouse = on; }
int mainGetInterfaceSlowdown() { return steering->interfaceSlowdown; }
void mainSetInterfaceSlowdown(int on) { steering->interfaceSlowdown = on; }

int mainGetUseJoystick() { return steering->useJoystick; }
bool mainStickIsHeld() {
    return steering->useJoystick && steering->stickHeld && !hudMessagesActive();
}
void steeringSetJoystick(bool on) { steering->useJoystick = on; }

void mainEnableJoystick(int device) {
    if (!steering->useJoystick) joystickShutdownStub(device);
    steering->useJoystick = 1;
    if (!joystickIsCalibrated(device)) optionsPressDefaultButton(device);
}

int mainDisableJoystick() {
    if (steering->useJoystick) joystickPollStub();
    return std::exchange(steering->useJoystick, 0);
}

void mainToggleJoystick(int device) {
    if (steering->useJoystick) {
        joystickPollStub();
        steering->useJoystick = 0;
        return;
    }
    joystickShutdownStub(device);
    steering->useJoystick = joystickIsCalibrated(device);
}

void mainSteerShip(Ship* ship, int x, int y, int rudder) {
    const auto inputX = static_cast<float>(x), inputY = static_cast<float>(y);
    if (ship->flags2.has(ShipState2::gunnery) && !optionsPadlock()) {
        if (ship->gunneryPitch.commandedRate == 0)
            ship->gunneryPitch.commandedRate = inputY * -aimRatePerUnit;
        if (ship->gunneryYaw.commandedRate == 0)
            ship->gunneryYaw.commandedRate = inputX * aimRatePerUnit;
        return;
    }
    turn(ship, 0, inputY / -fullInput);
    turn(ship, 1, inputX / fullInput);
    if (joystickHasRudder(0) && steering->useRudder)
        turn(ship, 2, static_cast<float>(rudder) / -fullInput);
}

void mainResetSteering() {
    Ship* const player = shipGetPlayer();
    if (player && !hudMessagesActive()) mainSteerShip(player, 0, 0, 0);
}

bool mainGetSteeringOffset(int& dx, int& dy) {
    dx = steering->released ? 0 : steering->dx;
    dy = steering->released ? 0 : steering->dy;
    return !steering->released;
}

void steerByMouse(Ship* player) {
    int x, y, buttons;
    mouseGetRawState(x, y, buttons);
    if (!(buttons & rightMouseButton)) {
        if (!std::exchange(steering->released, true)) mainSteerShip(player, 0, 0, 0);
        return;
    }
    if (std::exchange(steering->released, false)) {
        DirectInput::get().holdMouse();
        steering->anchorX = x;
        steering->anchorY = y;
    }
    int dx = x - steering->anchorX, dy = y - steering->anchorY;
    const double length = std::hypot(dx, dy);
    if (length > longestDrag) {
        dx = static_cast<int>(dx * longestDrag / length);
        dy = static_cast<int>(dy * longestDrag / length);
        // The pointer drags the anchor along, so that the way back counts at once.
        steering->anchorX = x - dx;
        steering->anchorY = y - dy;
    }
    steering->dx = dx;
    steering->dy = dy;
    mainSteerShip(player, dx, -dy, 0);
}

void steerByJoystick(Ship* player) {
    int x, y, rudder, buttons;
    joystickReadCalibrated(0, x, y, rudder, buttons);
    // The ship stops turning once when the stick is back in its middle.
    const bool wasHeld = std::exchange(steering->stickHeld, x != 0 || y != 0 || rudder != 0);
    if (wasHeld || steering->stickHeld) mainSteerShip(player, x, y, rudder);
}
