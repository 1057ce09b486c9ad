// What a ship does about an enemy on its tail, or one that charges at it: it reverses or stops so
// that the other overshoots, and turns on it.
#pragma once

#include "game/ai/core/process.h"

Plan EmergencyReverseManeuverPlan1(Ship* target);  // pulls out to the side first
Plan EmergencyReverseManeuverPlan2(Ship* target);  // straight back at a ship that is no heavier
Plan EmergencyStopManeuverPlan1(Ship* target);
