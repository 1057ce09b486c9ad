// The orders under "Helm" (2): warp, impulse speed, emergency maneuvers and standing orders.
#pragma once

#include "game/hud/verbal/menu.h"

VerbalMenu verbalBuildHelmMenu(Ship& ship);

void verbalKeepCourse(Ship* ship);  // the helmsman carries out the ship's standing order
// Before the player sets a speed: a helmsman who flies by such an order would forget it at once.
void verbalEndStandingOrder(Ship& ship);
void verbalCallOffWarp(Ship& ship);  // while the drive still runs up
// Before a warp: if the terrain makes the drive fail, the helmsman says so three seconds later.
void verbalCheckWarpDrive(Ship* ship);
