#include "game/ai/gunnery/placing.h"

#include "game/ai/motion/bodies.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/ai/order/placement.h"
#include "game/ship/ship.h"
#include "game/world/galaxy/terrain.h"

#include <algorithm>

namespace {

constexpr int mostSteps = 5000;
constexpr double jumpMargin = 1100;

DVector firstFreePoint(const Ship* ship, const StarSystem* system, DVector point,
                       const DVector& direction, bool holeIsFree) {
    const DVector step = vec3Normalized(direction) * std::max(ship->radius, 1.0f);
    for (int n = 0; n < mostSteps && shipPointObstructed(ship, system, point, holeIsFree, 0); ++n)
        point += step;
    return point;
}

// Upward for a ship that is at the point already.
DVector towardShip(const Ship* ship, const DVector& point) {
    DVector direction = shipPosition(ship) - point;
    return dvectorNormalize(direction) > 0 ? direction : DVector(0, 1, 0);
}

bool isTerrainAround(const Ship* ship, const Ship& other) {
    return &other != ship && other.flags2.has(ShipState2::celestialBody) &&
           shipsInSamePlace(ship, &other);
}

}  // namespace

DVector findUnoccupiedPointNear(const Ship* ship, const StarSystem* system, const DVector& point,
                                const DVector& direction) {
    return firstFreePoint(ship, system, point, direction, false);
}

int shipMoveToUnoccupiedSpaceNear(Ship* ship, const DVector& point) {
    const DVector free =
        firstFreePoint(ship, shipCurrentStarSystem(ship), point, towardShip(ship, point), true);
    shipSetPositionAndStop(ship, free);
    return 1;
}

void shipJumpToPointAtDistance(Ship* ship, const DVector& point, double distance) {
    shipSetPositionAndStop(
        ship, point + towardShip(ship, point) * (ship->radius + distance + jumpMargin));
}

const NearbyRock* shipNearestAsteroid(const Ship* ship) {
    if (ship->nearbyRocks.empty()) return nullptr;
    return &*std::ranges::min_element(ship->nearbyRocks, {}, [ship](const NearbyRock& rock) {
        return vectorDistance(rock.position, ship->object->position) - rock.radius;
    });
}

Ship* shipNearestTerrainObject(const Ship* ship) {
    Ship* nearest = nullptr;
    for (Ship& other : ships())
        if (isTerrainAround(ship, other) &&
            (!nearest || shipGapDistance(ship, &other) < shipGapDistance(ship, nearest)))
            nearest = &other;
    return nearest;
}

const SystemBody* shipFindEnclosingTerrain(const Ship* ship) {
    for (const Ship& other : ships()) {
        if (!isTerrainAround(ship, other)) continue;
        for (const SystemBody* body :
             {static_cast<const SystemBody*>(terrainObjectBeltBody(&other).body),
              terrainObjectAtmosphere(&other)})
            if (body && bodyInsideFraction(ship, *body) > 0) return body;
    }
    return nullptr;
}
