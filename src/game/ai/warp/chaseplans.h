// How a fight goes on when the target warps away or is far off: children of the fight graph.
//
// Each is mandated while its test holds, and vetoed otherwise. No test holds for a ship without a
// drive, one that may not warp, or within 20 seconds of the start of its last warp.
#pragma once

#include "game/ai/core/process.h"

bool shouldFollowTargetIntoInSystemWarp(Ship* ship, const Ship* target);
bool shouldFollowTargetIntoOutOfSystemWarp(Ship* ship, const Ship* target);
bool shouldWarpToTargetDuringCombat(Ship* ship, const Ship* target);
bool shipWarpAfterTargetDue(Ship* ship, const Ship* target);  // any of the three
bool shipFightersOutWhenWarpDue(Ship* ship, const Ship* target);

Plan FollowTargetShipDuringInSystemWarpPlan(Ship* target);
Plan FollowTargetShipDuringOutSystemWarpPlan(Ship* target);
Plan WarpToTargetShipDuringCombat(Ship* target);  // draws its offset
Plan WarpToTargetShipDuringCombat(Ship* target, DVector offset);
// Out of a belt or a shell first, once the fighters are in.
Plan LeaveTerrainBeforeWarpingPlan(Ship* target);
