// The sun, planet or moon that a ship has to reckon with.
#pragma once

#include "game/names.h"

struct NearestBody {
    Ship* body = nullptr;
    double distance = 0;
};
NearestBody shipFindClosestNearbyPlanet(const Ship* ship, double maxDistance);

// A celestial body whose gas thickens gradually, or is opaque.
bool terrainHasAtmosphereFlags(const Ship* object);
