// Hunting a cloaked ship: close to it during each glimpse, else around the place of the last one.
#pragma once

#include "game/ai/core/process.h"
#include "game/weapon/shootflags.h"

class RShipAI;

// It has been out of sight for some seconds, and no search is running.
bool shipShouldSearchForCloakedShip(RShipAI* agent, const Ship* other);

Plan SearchForCloakedShipWhileFightingPlan(Ship* target);  // ends when it is seen nearby
Plan SearchForCloakedShipPlan(Ship* target, ShootFlags flags);
