// Plans that keep a ship with another. Offsets are in the frame of the leader.
#pragma once

#include "game/ai/core/process.h"

Plan FollowShipPlan(Ship* other, double behind, double side);
Plan FollowShipPlan2(Ship* leader, DVector offset);
Plan ProbeFollowShipPlan(Ship* other, double speed);
Plan XFollowPlan(Ship* other, double behind, double side);
