// How the player steers: the control options, and a mouse or joystick input put into turn rates.
//
// The mouse steers while its right button is held, and the stick while it is out of its middle.
// Otherwise the keys do, whatever is switched on.
#pragma once

#include "game/names.h"

double mainGetGunneryMouse();
void mainSetGunneryMouse(double value);
int mainGetUseRudder();
void mainSetUseRudder(int on);
int mainGetUseForceFeedback();
void mainSetUseForceFeedback(int on);
int mainGetUseMouse();
void mainSetUseMouse(int on);
int mainGetInterfaceSlowdown();  // the game runs slower while a station's screen is up
void mainSetInterfaceSlowdown(int on);

int mainGetUseJoystick();
bool mainStickIsHeld();
void mainEnableJoystick(int device);  // asks for a calibration when there is none
int mainDisableJoystick();            // gives the old state
void mainToggleJoystick(int device);  // stays off without a calibration
void steeringSetJoystick(bool on);

// x and y in mouse pixels or calibrated joystick units; 48 is the full rate.
void mainSteerShip(Ship* ship, int x, int y, int rudder);
void mainResetSteering();

// The mouse's way from where the steering button went down; false while it is up.
bool mainGetSteeringOffset(int& dx, int& dy);

// The tick's calls, each while its device is switched on.
void steerByMouse(Ship* player);
void steerByJoystick(Ship* player);
