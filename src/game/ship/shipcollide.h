// Collisions of ships with ships and celestial bodies, and the alarm before them.
#pragma once

#include "game/names.h"

bool shipCheckProximity(Ship* ship, Ship* player);
int shipCollideShips(Ship* a, Ship* b);
int shipCollideWithObject(Ship* ship, WorldObject* object);
void shipsUpdateCollisionAlarm(Ship* player);
void shipsStopCollisionAlarm(Ship* player);
