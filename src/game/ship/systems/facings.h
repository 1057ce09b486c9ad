// Whether a ship's shields stand between it and another ship.
#pragma once

#include "game/names.h"

// The facing of the target that the ship would hit is missing, wrecked, off or empty.
bool shipTargetFacingShieldDown(const Ship* ship, const Ship* target);
