#include "game/ai/warp/clearpoint.h"

#include "game/ai/motion/bodies.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/ship/ship.h"
#include "game/world/galaxy/starsystem.h"

#include <algorithm>

double DistanceFromPlanetCenterToWarpTo(const Ship* ship, const Location& location, int planet) {
    const StarSystem* system = systemRecordAt(location);
    const double extent = std::max({GetDiameterOfCelestialBodyInSystem(location, planet) / 2,
                                    systemPlanetAtmosphereBody(system, planet).radius,
                                    systemPlanetBeltBody(system, planet).outer});
    return extent + ship->radius + warpArrivalGap;
}

DVector FindClearWarpPoint(const Ship* ship, const DVector& point, double distance,
                           double keepAway) {
    constexpr double leastStep = 200, stepGrowth = 1.05, searchLimit = 2e6;
    DVector direction = (point - shipPosition(ship)) * (keepAway > 0 ? 1 : -1);
    if (dvectorNormalize(direction) == 0) direction = shipAxisZ(ship);

    const StarSystem* system = shipCurrentStarSystem(ship);
    const DVector first = point + direction * distance;
    for (double beyond = 0; beyond < searchLimit; beyond = beyond * stepGrowth + leastStep) {
        const DVector place = first + direction * beyond;
        if (!shipPointObstructed(ship, system, place, false, beyond > 0 ? keepAway : 0))
            return place;
    }
    return first;
}
