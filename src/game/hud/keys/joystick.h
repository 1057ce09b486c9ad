// Joysticks 0 and 1, and their calibration.
#pragma once

#include <array>

using JoystickAxes = std::array<int, 3>;  // x, y and rudder

void joystickInit();
bool joystickIsPresent(int device);
bool joystickHasRudder(int device);
bool joystickIsCalibrated(int device);
void joystickSetCalibration(int device, const JoystickAxes& minimum, const JoystickAxes& maximum,
                            const JoystickAxes& centre, const JoystickAxes& range);
void joystickGetRawAxes(int device, int& x, int& y, int& rudder, int& buttons);
void joystickReadCalibrated(int device, int& x, int& y, int& rudder, int& buttons);
int joystickGetRawPosition(int device, int& buttons);
void joystickStub();
void joystickPollStub();
void joystickShutdownStub(int device);
