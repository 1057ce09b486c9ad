// Ways out of a fight in which two ships only circle each other.
#pragma once

#include "game/ai/core/process.h"

Plan TurningWarManeuverPlan(Ship* target);
