// The orders under "Target" (8): picking and locking targets and their systems, and the gunner.
#pragma once

#include "game/hud/verbal/menu.h"

VerbalMenu verbalBuildTargetMenu(Ship& ship);
