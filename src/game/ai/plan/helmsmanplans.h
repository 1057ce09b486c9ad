// Plans of the helmsman on the player's ship. Its gunner goes on with his own orders beside them,
// and the power stays as the player has set it.
#pragma once

#include "game/ai/core/process.h"

Plan HelmsmanEvasiveManeuversPlan();
Plan HelmsmanMaintainCoursePlan();  // the heading and speed at its start
// Both take whatever the ship targets next, and come to rest while there is nothing.
Plan HelmsmanFollowTargetPlan(Ship* target);
Plan HelmsmanOrbitEnemyPlan(Ship* target);
