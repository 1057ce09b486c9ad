// How much of a ship is ruined, by what its systems are worth as targets.
#pragma once

#include "game/names.h"

double shipTotalDamage(const Ship* ship);
