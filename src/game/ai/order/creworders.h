// Orders for the gunner and the helmsman of the player's own ship. False when it can't take them.
#pragma once

#include "game/names.h"

bool shipOrderGunnerFireAtAnyEnemy(Ship* ship);
bool shipOrderGunnerFireOnTargetOnly(Ship* ship);
bool shipOrderGunnerCeaseFire(Ship* ship);

bool shipOrderHelmsmanEvasiveManeuvers(Ship* ship);
bool shipOrderHelmsmanFollowTarget(Ship* ship);
bool shipOrderHelmsmanOrbitTarget(Ship* ship);
