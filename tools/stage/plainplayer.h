// A plain player at the keys: nose on the enemy, and fire. He neither dodges nor turns a fresh
// shield to the enemy, and leaves the orders to his officers.
#pragma once

#include "game/names.h"

constexpr double plainPlayerReaction = 0.3;  // game seconds from one look to the next

void plainPlayerFight(Ship* ship, Ship* enemy);
bool plainPlayerSteer(Ship* ship, const Ship* other);  // whether he has it in his sights
