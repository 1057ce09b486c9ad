// The warp drive's arithmetic, a ship's destination, and the pursuit of a ship that warps away.
//
// A galaxy position is quadrant x 10000 + sector x 100 + system along each axis. The flight itself
// is the AI's.
#pragma once

#include "game/names.h"
#include "math/location.h"
#include "math/vector.h"

struct WarpDestination {
    Location location;
    int body = -1;  // in that system; -1: none
};

double warpFactorToSpeed(double factor);  // galaxy units a second
float warpFactorForDistance(double distance, double seconds);

Vector locationCombine(const Location& location);
Location locationSplit(const Vector& position);

// Null: no destination. Body -1: none in particular.
void shipSetWarpDestination(Ship* ship, const Location* location, int body);
void shipSetWarpDestinationAt(Ship* ship, const Vector& position);

double shipWarpPowerFor(const Ship* ship, float factor);
Resource* shipSetWarpSpeed(Ship* ship, float factor);  // gives the drive, or null
float shipMaxWarpFactor(const Ship* ship);

bool shipWarpTo(Ship* ship, Ship* target);
void warpToTarget();  // the player follows the ship that warped last
void warpToShipNetwork(Ship* ship, Ship* target);
void warpToShipRequest(Ship* ship, Ship* target);
void warpFromNetwork(Ship* pursuer, Ship* ship);  // tells its owner where this ship can be met
void warpToMeeting(Ship* pursuer, const Location& meeting);  // on that answer
