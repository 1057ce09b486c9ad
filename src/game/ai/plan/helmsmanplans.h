// Plans of the helmsman on the player's ship. Its gunner goes on with his own orders beside them,
// and the power stays as the player has set it.
#pragma once

#include "game/ai/core/process.h"

Plan HelmsmanEvasiveManeuversPlan();
Plan HelmsmanMaintainCoursePlan();  // the heading and speed at its start
// Both keep the course once the target is gone.
Plan HelmsmanFollowTargetPlan(Ship* target);
Plan HelmsmanOrbitEnemyPlan(Ship* target);
