// The plans of the warp orders. Each flies one warp, and then switches the AI off; the player's
// ship goes back to its gunner or helmsman.
//
// An offset from a planet is in the frame of its spin, one from a ship in the frame of the way
// there. A direction is that of the arrival, and may be zero.
#pragma once

#include "game/ai/core/process.h"
#include "math/location.h"

Plan WarpToLocationInSameSystemPlan(DVector point);
Plan WarpToPlanetInSameSystemPlan(int planet, DVector offset);
Plan WarpToLocationInAnotherSystemPlan(Location location, DVector point, DVector direction);
Plan WarpToPlanetInAnotherSystemPlan(Location location, int planet, DVector offset,
                                     DVector direction);
Plan WarpToWhereTargetShipIsWarpingToPlan(Ship* target, DVector offset);
Plan WarpToWhereTargetShipIsAtPlan(Ship* target, DVector offset);
