// The galaxy, and the place in it that is loaded.
#pragma once

#include "game/ship/ship.h"

#include <string_view>

void galaxyInstall();
void galaxyFree();

void spaceResetLocation();
void spaceClearLocation();
void spaceUnloadSystem();
bool spaceIsCurrentLocation(const Location& location);
void spaceSetSystemAllowance(std::string_view system, int value);
void mapSetRotation(int rateX, int rateY);

void systemApplyEnvironment();
void systemFreeEnvironment();
int spaceGetFirstSunInfo();  // the first sun's number in the present system, 0 without one
