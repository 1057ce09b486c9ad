// The player's trigger.
#pragma once

#include "game/names.h"
#include "game/weapon/shootflags.h"

// Every ready mount of these groups and arcs fires: ahead of the target where it bears on one, else
// along its axis.
void shipFireWeaponsAtTarget(Ship* ship, ShootFlags flags);
