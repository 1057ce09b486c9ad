// The calibration of joystick 0, on the options screen that has a box for it: a crosshair in the
// box follows the stick, and a line asks for its ends, one press each. The result goes into
// "options.cfg"; whoever leaves his first one before its end can steer all the same. The button
// that starts it has to be the screen's first control.
#pragma once

#include "Wbx/rects.h"

void optionsCalibrateOpen(const Rect& box);  // over what the window shows by now
void optionsCalibrateClose();
void optionsCalibrateStart();  // unless it is under way
void optionsCalibrateStep();   // once a frame; all of these do nothing without a box
