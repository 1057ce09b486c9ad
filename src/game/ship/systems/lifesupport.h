// While life support is offline, a hundredth of the healthy crew is wounded every three seconds.
// When nobody is left, the ship is disabled.
#pragma once

#include "game/names.h"

void shipUpdateLifeSupport(Ship* ship);  // one step, which schedules the next
