// The orders under "Helm" (2): warp, impulse speed, emergency maneuvers and standing orders.
#pragma once

#include "game/hud/verbal/menu.h"

VerbalMenu verbalBuildHelmMenu(Ship& ship);

void verbalKeepCourse(Ship* ship);  // the helmsman carries out the ship's standing order
// Before a warp: if the terrain makes the drive fail, the helmsman says so three seconds later.
void verbalCheckWarpDrive(Ship* ship);
