// The cage that grows around a ship which a caging tractor holds.
#pragma once

#include "game/names.h"

void cageDraw(const Ship* ship, float cageTime);
void cageOpen(Ship* ship);  // it gets out
void cageOpenAllOf(const Ship* weaver);
void cageFree();
