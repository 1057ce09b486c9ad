// Plans that keep a ship with another. Offsets are in the frame of the leader.
#pragma once

#include "game/ai/core/process.h"

// With both 0 it rams. When the other is gone, the first loiters and the second ends.
Plan FollowShipPlan(Ship* other, double behind, double side);
Plan FollowPlan(Ship* other, double behind, double side);
Plan FollowShipPlan2(Ship* leader, DVector offset);
Plan ProbeFollowShipPlan(Ship* other, double gap);  // so much beyond the safe distance
Plan XFollowPlan(Ship* other, double behind, double side);
