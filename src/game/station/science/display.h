// The science display, over which the star-system editor works.
#pragma once

#include "game/names.h"

// Draws the readout of the ship's target, or without one its own, into the current window; for a
// ship also the list of its systems.
void scienceRefreshTarget(const Ship* ship);
