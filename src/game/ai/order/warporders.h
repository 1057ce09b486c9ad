// Orders that send a ship to warp. They tell whether the order was given.
#pragma once

#include "game/names.h"

bool orderWarpToShip(Ship* ship, Ship* target);
bool shipWarpToWhereTargetShipIsWarpingTo(Ship* ship, Ship* target);
