// Single attack runs: an approach, a dive, and a veer that passes the target with this gap between
// the hulls. Each ends when the ship is well away again, or can't get away. No captain's graph has
// them at present.
#pragma once

#include "game/ai/core/process.h"

Plan DiveNowPlan(Ship* target, double gap);
Plan DiveAndVeerPlan(Ship* target, double gap);  // from astern, if there is room to get there

// By way of the attack point that the agent has selected, else of the nearest one.
Plan DiveAttackSiteAndVeerPlan(Ship* target, double gap);
Plan DiveAttackSiteAndVeerPlanB(Ship* target, double gap);    // cloaked on the way there
Plan StickToAttackSiteAndVeerPlan(Ship* target, double gap);  // slows down there, and doesn't dive
