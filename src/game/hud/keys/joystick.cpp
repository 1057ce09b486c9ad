#include "game/hud/keys/joystick.h"

#include "base/notyet.h"

void joystickInit() { NOT_YET(); }

bool joystickIsPresent(int) {
    NOT_YET();
    return false;
}

bool joystickHasRudder(int) {
    NOT_YET();
    return false;
}

bool joystickIsCalibrated(int) {
    NOT_YET();
    return false;
}

void joystickSetCalibration(int, const JoystickAxes&, const JoystickAxes&, const JoystickAxes&,
                            const JoystickAxes&) {
    NOT_YET();
}

void joystickReadCalibrated(int, int& x, int& y, int& rudder, int& buttons) {
    NOT_YET();

    x = y = rudder = buttons = 0;
}

int joystickGetRawPosition(int, int& buttons) {
    NOT_YET();
    return buttons = 0;
}

void joystickStub() {}

void joystickPollStub() {}

void joystickShutdownStub(int) {}
