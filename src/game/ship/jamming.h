// What ships add to their team's jamming, and what the others' does to them.
#pragma once

#include "game/names.h"

void teamAddShipJamming(const Resource* resource);
float teamGetHostileJamming(const Ship* ship);
void teamApplyHostileJamming(Resource* resource);
