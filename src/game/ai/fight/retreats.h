// Short runs away from the target, while it is within reach of the weapons.
#pragma once

#include "game/ai/core/process.h"

Plan SimpleRetreatPlan(Ship* target);
Plan PolarRetreatPlan(Ship* target);  // above or below it, where few of its weapons bear
// Mandated while the flee condition holds: a choice among the ways to get away.
Plan EvadePlan(Ship* target);
