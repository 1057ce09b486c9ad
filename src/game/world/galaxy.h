// Installs the galaxy at start-up: its tables, its star systems and their encounters.
#pragma once

#include "game/world/galaxy/loading.h"
#include "game/world/galaxy/locations.h"
#include "game/world/galaxy/terrain.h"

void galaxyInstall();
void galaxyFree();
