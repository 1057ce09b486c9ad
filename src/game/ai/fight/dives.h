// Runs straight at the target that end just before it. Each plan chooses among four distances.
#pragma once

#include "game/ai/core/process.h"

Plan DiveFullVelPlan(Ship* target);
Plan DiveHalfVelPlan(Ship* target);
Plan DiveQuarterVelPlan(Ship* target);
