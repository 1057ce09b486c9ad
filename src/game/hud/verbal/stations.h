// The orders under "Station" (9). Each returns only when the player is back on the bridge.
#pragma once

#include "game/hud/verbal/menu.h"

VerbalMenu verbalBuildStationMenu(Ship& ship);
