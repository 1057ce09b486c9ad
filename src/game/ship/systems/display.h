// A system's state in the forms in which stations, head-up display and menus show it.
#pragma once

#include "game/names.h"

int resourceOutputPercent(const Resource* resource);    // of its output at the least power
bool resourceHasActiveChild(const Resource* resource);  // or, without children, is on itself
bool resourceHasOnlineChild(const Resource* resource);  // likewise
int resourcePowerLevelStep(const Resource* resource);   // 0 to 5
// A shield facing's place among its siblings, a weapon bank's arc; -1 for others.
int resourceDisplayIndex(const Resource* resource);
