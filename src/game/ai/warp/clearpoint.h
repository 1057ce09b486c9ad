// A free place to arrive at, or to stop at.
#pragma once

#include "game/names.h"
#include "math/dvector.h"

// The place at that distance from the point, on the ship's side, or the first free one beyond it.
// With a keepAway the search leads away from the ship, and what it finds instead of the first place
// is at least so far from it. When all is taken for 2e6, it is the first place.
DVector FindClearWarpPoint(const Ship* ship, const DVector& point, double distance,
                           double keepAway);
