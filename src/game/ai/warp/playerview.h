// What the player sees of his ship's warp to another system: it leaves from outside, between black
// bars, and he is back on the bridge for the flight.
//
// Meanwhile the camera is the player's ship. Each of these does nothing for any other ship.
#pragma once

#include "game/names.h"

void warpViewLeaveBridge(Ship* ship);
void warpViewReturnToBridge(Ship* ship);
// The same where no script may run and no screen may be drawn: the bridge follows with the next
// timed events. The ship may be gone, and null.
void warpViewBreakOff(Ship* ship);
