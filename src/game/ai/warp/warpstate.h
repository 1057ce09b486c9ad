// Whether a ship is at warp, and where to.
#pragma once

#include "game/names.h"

struct Location;

bool ShipIsWarping(const Ship* ship);                 // in any of the warp's phases
bool ShipIsWarpingWithDrive(const Ship* ship);        // past the run-up, with its drive online
bool ShipIsWarpingWithDriveNarrow(const Ship* ship);  // and by the bit `warping` alone

// The system in which it is, or will be when its warp is over.
Location shipLocationAfterWarp(const Ship* ship);
bool shipWarpsTo(const Ship* ship, const Location& location);  // past the run-up

// The other is in the ship's system, or warps to it.
bool ShipInSameOrDestinationSystem(const Ship* ship, const Ship* other);
bool ShipWarpingOutOfOurSystem(const Ship* ship, const Ship* other);
// -1 unless the other warps to a point of the ship's system.
double DistanceToShipsWarpArrival(const Ship* ship, const Ship* other);

// Seconds at its warp factor. They are only shown: the flight takes a few.
float InterSystemWarpTime(const Ship* ship, const Location& destination, float factor);
