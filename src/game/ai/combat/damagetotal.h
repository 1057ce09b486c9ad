// How much of a ship is ruined, by what its systems are worth as targets.
#pragma once

#include "game/names.h"

double resourceDamageValue(const Resource* system);  // 0 for none
// All that it is worth when it is dying, disabled or leaving by warp.
double shipTotalDamage(const Ship* ship);
double shipTotalValue(const Ship* ship);
