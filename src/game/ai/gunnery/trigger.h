// The player's trigger.
#pragma once

#include "game/names.h"
#include "game/weapon/shootflags.h"

// Every ready mount of these groups and arcs fires: ahead of the target where it bears on one, else
// along its axis. From the gunnery chair, a gun that doesn't bear on the target keeps its charge.
void shipFireWeaponsAtTarget(Ship* ship, ShootFlags flags);
