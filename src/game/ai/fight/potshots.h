// Fast passes at a slow target, each ending at the limit of the weapons' range.
#pragma once

#include "game/ai/fight/maneuver.h"

// 0 for a group that doesn't reach so far.
double shipArcFamilyExpectedDamageInRange(const Ship* ship, int arc, int group, double seconds,
                                          double range);
// The broadside that is worth more at that range; without any, the side with the best shield.
HullSide shipPotShotSide(const Ship* ship, double range);

// Mandated against a target that keeps backing away.
Plan HighSpeedPotShotsFromDistancePlan(Ship* target);
