// The orders under "Comm" (3): hails, orders for escorts and fighters, the mission's objectives.
#pragma once

#include "game/hud/verbal/menu.h"

VerbalMenu verbalBuildCommMenu(Ship& ship);

bool verbalCanHail(const Ship* ship, const Ship* other);  // it is in the ship's hail list
