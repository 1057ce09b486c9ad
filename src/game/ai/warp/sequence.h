// A warp from its beginning to its end: the tree of every plan that warps.
//
// The ship opens the sequence, turns to a clear way while its drive spools up, engages, flies
// (flight.h), and cleans up. A tree that is dropped on the way cleans up too.
#pragma once

#include "game/ai/plan/builders.h"

struct WarpCells {
    VectorCell destination{DVector()};
    VectorCell direction{DVector()};  // of the arrival in another system
};

// Afterwards the AI of an ordered ship goes off, or its root plan would warp again; the player's
// goes back to gunner or helmsman.
enum class AfterWarp { goOn, stop };

// `setup` is one of destination.h, and writes the cells' destination. The helm doesn't avoid the
// kit's target.
ProcessPtr warpTree(const PlanKit& kit, const WarpCells& cells, ProcessPtr setup, AfterWarp after);
// The same after the kit's target: to where it is going, or to where it is.
ProcessPtr warpAfterTarget(const PlanKit& kit, const DVector& offset, AfterWarp after);
ProcessPtr warpWhereTargetIs(const PlanKit& kit, const DVector& offset, AfterWarp after);

bool shipMayWarp(const Ship* ship);  // it has a drive that isn't destroyed, and no order against it

// For a captain who decides by himself.
constexpr double distanceWorthAWarp = 100000, secondsBetweenWarps = 20;
