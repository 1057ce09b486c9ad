// Whether a ship is at warp.
#pragma once

#include "game/names.h"

bool ShipIsWarping(const Ship* ship);                 // in any of the warp's phases
bool ShipIsWarpingWithDrive(const Ship* ship);        // by its own drive, not in another's tow
bool ShipIsWarpingWithDriveNarrow(const Ship* ship);  // and past the run-up
