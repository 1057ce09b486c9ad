// Plans of a wingman. Its leader is whoever it is attached to in that frame: it keeps its place in
// the formation, follows through a warp, and loiters when there is no leader any more.
#pragma once

#include "game/ai/core/process.h"

// Shoots at what comes within reach, and takes the next plan once its leader is lost.
Plan FollowAsWingmanPlan();
// Leaves the formation to fight the first enemy that it sees within 100,000.
Plan WingmanWaitInFormationForEnemyToAttackPlan();
Plan CeasefireWingmanPlan();
// A ship that is attached to nobody loiters about `leader`.
Plan FollowAsWingmanAfterShipCapturedPlan(Ship* leader);
