// The orders under "Security" (4): its systems, sending marines over, and fetching them back.
#pragma once

#include "game/hud/verbal/menu.h"

VerbalMenu verbalBuildSecurityMenu(Ship& ship);
