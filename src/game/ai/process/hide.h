// Puts a planet between a ship and its enemy, on a way that keeps clear of both.
#pragma once

#include "game/ai/process/piloting.h"

Course hideSolution(const Pilot& pilot, const Sighting& enemy, const DVector& planet,
                    double planetRadius);

// It never ends. While it runs, the helm doesn't avoid that planet.
ProcessPtr RHideFromShipBehindPlanet(ShipCell enemy, ShipCell planet, VectorCell point,
                                     VectorCell heading);
// Ends at once: it fails, and writes null, when there is none.
ProcessPtr RFindClosestNearbyPlanet(NumberCell maxDistance, ShipCell planet);
