// A free place to arrive at, or to stop at.
#pragma once

#include "game/names.h"
#include "math/dvector.h"

struct Location;

constexpr double warpArrivalGap = 30000;  // between a ship and what it has warped to

// Outside the body's shell and belt.
double DistanceFromPlanetCenterToWarpTo(const Ship* ship, const Location& location, int planet);

// The place at that distance from the point, on the ship's side, or the first free one beyond it.
// With a keepAway the search leads away from the ship, and what it finds instead of the first place
// is at least so far from it. When all is taken for 2e6, it is the first place.
DVector FindClearWarpPoint(const Ship* ship, const DVector& point, double distance,
                           double keepAway);
