// What a ship's systems are worth as targets, and how long it takes to destroy a ship.
#pragma once

#include "game/names.h"

class RShipAI;

void shipInitResourceTargetValues(Ship* ship);
double resourceTargetValue(const Resource* system);  // 0 for none
double resourceChildrenTargetValue(const Resource* system);

// Seconds, with the weapons of one arc against one facing: 0 fore, 1 aft, 2 port, 3 starboard,
// 4 bottom, 5 top. 1e30: never.
double shipTimeToDestroy(const Ship* ship, int arc, const Ship* other, int facing);
bool shipAIOutgunnedBy(RShipAI* agent, Ship* other);
