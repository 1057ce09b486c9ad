// The orders under "Weapons" (7): shields, banks, cloak, tractor beam, aiming, the gunnery chair.
#pragma once

#include "game/hud/verbal/menu.h"

VerbalMenu verbalBuildWeaponsMenu(Ship& ship);

// On at its least power, or off without any.
void verbalSwitchResource(Resource* resource, bool on);
void verbalSwitchSubResources(Resource* resource, bool on);

// Weapons in bore-sight fire along their axis, not at the target.
bool shipHasBoreSight(const Ship& ship);  // any group
void shipSetBoreSight(Ship& ship, bool on);
