// How a wingman stays with a leader who warps.
//
// The plans are children of the wingman's choice, in this order and before the formation flight.
// Each is mandated or vetoed, and ends by ordering the wingman back into formation.
#pragma once

#include "game/ai/core/process.h"

Plan WingmanLeaveTerrainBeforeWarpingPlan();
Plan WingmanInSystemWarpToBossPlan();          // the leader is far off in this system
Plan WingmanWarpToWhereBossIsWarpingToPlan();  // the leader is at warp
Plan WingmanWarpToMotherShipInAnotherSystem();

bool wingmanWarpDue(Ship* wingman);  // one of them is mandated
// Beside the formation flight: it succeeds when that is so, and the choice is made anew.
ProcessPtr SucceedWhenWingmanWarpDue();
// Beside a fight: it orders a wingman whose leader leaves the system back into formation.
ProcessPtr WatchForWingmanBossDoingOutOfSystemWarp();

// The same for a ship that is nobody's wingman: FollowShipPlan, with a warp whenever one is due.
Plan FollowShipEvenIntoWarpPlan(Ship* other, double behind, double side);
