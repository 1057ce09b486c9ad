// Plans of a wingman. Its leader is whoever it is attached to in that frame: it keeps its place in
// the formation, follows through a warp, and loiters when there is no leader any more.
#pragma once

#include "game/ai/core/process.h"

Plan FollowAsWingmanPlan();  // shoots at what comes within reach
Plan CeasefireWingmanPlan();
// Leaves the formation to fight the first enemy that it sees within the distance.
Plan WingmanWaitInFormationForEnemyToAttackPlan(double distance);
// A ship that is attached to nobody loiters about `leader`.
Plan FollowAsWingmanAfterShipCapturedPlan(Ship* leader);
