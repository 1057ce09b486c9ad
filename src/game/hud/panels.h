// The two panels at the foot of the view: the player's own ship, and his target as his sensors
// know it. Shields, hull, systems and speed; for a celestial body its size and its targets.
#pragma once

#include "game/names.h"

void hudDrawMaster(Ship* player, int x, int y, int width, bool isTarget);
