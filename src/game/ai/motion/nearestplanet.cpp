#include "game/ai/motion/nearestplanet.h"

#include "game/ai/motion/bodies.h"
#include "game/ai/motion/forces.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/ship/ship.h"
#include "game/world/galaxy/starsystem.h"

#include <algorithm>

namespace {

// A ball of gas has no ground: it begins where the ship would fall.
double distanceToBody(const Ship* ship, const Ship* body) {
    if (!terrainHasAtmosphereFlags(body)) return shipGapDistance(ship, body);
    return shipDistance(ship, body) - ship->radius -
           std::max<double>(shipGravityLimitRadius(ship, body), body->radius);
}

}  // namespace

NearestBody shipFindClosestNearbyPlanet(const Ship* ship, double maxDistance) {
    NearestBody nearest;
    for (Ship& body : ships()) {
        if (&body == ship || !body.flags2.has(ShipState2::celestialBody) ||
            body.flags.has(ShipState::hidden) || !shipsInSamePlace(ship, &body))
            continue;
        const double distance = distanceToBody(ship, &body);
        if (nearest.body ? distance < nearest.distance : distance <= maxDistance || distance < 0)
            nearest = {&body, distance};
    }
    return nearest;
}

bool terrainHasAtmosphereFlags(const Ship* object) {
    if (!object || !object->flags2.has(ShipState2::celestialBody)) return false;
    const SystemBody* shell = terrainObjectAtmosphereBody(object).body;
    return shell &&
           shell->shell.flags.hasAny({AtmosphereFlag::gradualFalloff, AtmosphereFlag::opaque});
}
