// Fast passes at a slow target, each ending at the limit of the weapons' range.
#pragma once

#include "game/ai/core/process.h"

Plan HighSpeedPotShotsFromDistancePlan(Ship* target);
