// A ship's systems as the stations list them.
#pragma once

#include "game/names.h"

#include <vector>

// Those that aren't hidden, in their order: of the ship's top level, and below one system.
std::vector<Resource*> stationCollectVisible(const Ship* ship);
std::vector<Resource*> resourceCollectChildren(const Resource* resource);

int resourceEfficiencyColor(const Resource* resource);  // the palette's green, yellow or red

void resourceSwitchByPowerLow(Resource* resource, float power);  // on when that is enough for it
