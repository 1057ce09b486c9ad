#include "game/weapon/shipshape.h"

#include "engine3d/objecthit.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/core/frametime.h"
#include "game/ship/life/player.h"
#include "game/ship/load/shieldmesh.h"
#include "game/ship/ship.h"

#include <algorithm>

HullForRays::HullForRays(const Ship* ship)
    : attached_(ship->object, ship->scenes.empty() ? nullptr : ship->scenes.front().scene) {}

bool shipCanBeHit(const Ship* ship) {
    return shipIsValid(ship) &&
           !ship->flags.hasAny({ShipState::hidden, ShipState::retired, ShipState::absent}) &&
           !shipIsExternalCamera(ship);
}

bool shipNearRay(const Ship* ship, const Vector& origin, const Vector& direction, float range) {
    const Object3D* shell = shipShieldObject(ship);
    const float reach = std::max(ship->radius, shell ? shell->radius : 0);
    return ship->object && raySphereHit(origin, direction, range, ship->object->position, reach);
}

float shipSweepOverlap(const Ship* ship) {
    constexpr double forSlantingSurfaces = 3;
    return static_cast<float>(forSlantingSurfaces * vec3dLength(shipVelocityInShipFrame(ship)) *
                              mainGetFrameTime());
}

Object3D* shipShieldObject(const Ship* ship) {
    return ship->shield && ship->shields ? ship->shield->object.get() : nullptr;
}

std::vector<Resource*> shipFacingList(const Ship* ship) {
    std::vector<Resource*> facings = ship->shieldSurfaceSystems;
    std::erase(facings, nullptr);
    if (facings.empty() && ship->shields) facings.push_back(ship->shields);
    return facings;
}

Resource* shipFacingOfPolygon(const Ship* ship, int polygon) {
    return ship->shieldSurfaceSystems.empty() ? ship->shields : shipShieldFacingAt(ship, polygon);
}

int shipPolygonOfFacing(const Ship* ship, const Resource* facing, const Vector& nearest) {
    const Object3D* shell = shipShieldObject(ship);
    Vector point;
    worldToObject(point, shell, nearest);
    int best = 0;
    double least = rayMissed;
    for (int i = 0; i < shell->polygons.size(); ++i) {
        const double distance = vectorLengthSquared(shell->polygons[i].centre - point);
        if (distance >= least || shipFacingOfPolygon(ship, i) != facing) continue;
        best = i;
        least = distance;
    }
    return best;
}
