// Whether a ship's shields stand between it and another ship.
#pragma once

#include "game/names.h"

// A facing of the target that is turned toward the ship is missing, wrecked, off or empty. Only
// one that points away within 45 degrees isn't turned toward it.
bool shipTargetFacingShieldDown(const Ship* ship, const Ship* target);
