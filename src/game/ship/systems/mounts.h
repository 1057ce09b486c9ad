// A ship's weapon mounts by their numbers. A number that the ship lacks gives null or does nothing.
#pragma once

#include "game/names.h"

struct Vector;

// The system that fires through a mount of the first, second and fifth weapon group.
Resource* shipGetPrimaryMountSystem(const Ship* ship, int mount);
Resource* shipGetSecondaryMountSystem(const Ship* ship, int mount);
Resource* shipGetSpecialMountSystem(const Ship* ship, int mount);

void shipFirePrimaryMountAhead(Ship* ship, int mount);
void shipFireSecondaryMountAhead(Ship* ship, int mount);
void shipFireSecondaryMountAt(Ship* ship, int mount, const Vector& direction, int shotTimeMs);
// Fires the first mount of that group.
void shipFireGroupAt(Ship* ship, int group, const Vector& point, const Vector& direction);
