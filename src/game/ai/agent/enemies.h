// Whom a ship counts as its enemies: those of hostile teams, and the one it was told to attack.
#pragma once

#include "game/names.h"

bool shipAIIsEnemy(const Ship* ship, const Ship* other);
Ship* shipFindNearestEnemy(const Ship* ship);  // in its place and not hidden; else null
