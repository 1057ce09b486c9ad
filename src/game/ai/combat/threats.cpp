#include "game/ai/combat/threats.h"

#include "game/ai/agent/shipai.h"
#include "game/ai/gunnery/ranges.h"
#include "game/ai/gunnery/targetvalue.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/core/debug.h"
#include "game/ship/ship.h"
#include "game/world/galaxy/starsystem.h"
#include "math/rotation.h"

#include <algorithm>

namespace {

bool isVisibleEnemy(RShipAI& agent, const Ship* other) {
    return other != agent.ship && other != shipGetCameraShip() &&
           !other->flags2.has(ShipState2::celestialBody) && shipsInSamePlace(agent.ship, other) &&
           agent.IsEnemy(other) && agent.CanSee(other);
}

NearestEnemy nearestVisibleEnemy(Ship* ship, const DVector& from, bool hulksCount) {
    RShipAI& agent = *GetOrMakeShipAI(ship);
    NearestEnemy nearest;
    for (Ship& other : ships()) {
        if (!hulksCount && other.flags2.has(ShipState2::hulk)) continue;
        if (!isVisibleEnemy(agent, &other)) continue;
        const double distance = vec3dLength(shipPosition(&other) - from);
        if (!nearest.ship || distance < nearest.distance) nearest = {&other, distance};
    }
    return nearest;
}

bool isGasShell(const SystemBody& body) {
    return body.type == BodyType::shell &&
           (body.subtype == BodySubtype::corona || body.subtype == BodySubtype::atmosphere ||
            body.subtype == BodySubtype::gasGiant);
}

}  // namespace

NearestEnemy shipNearestVisibleEnemy(Ship* ship) {
    return nearestVisibleEnemy(ship, shipPosition(ship), true);
}

NearestEnemy shipNearestEnemyToFight(Ship* ship) {
    return shipNearestEnemyToFight(ship, shipPosition(ship));
}

NearestEnemy shipNearestEnemyToFight(Ship* ship, const DVector& from) {
    return nearestVisibleEnemy(ship, from, false);
}

NearestEnemy terrainNearestVisibleEnemy(Ship* ship, const SystemBody* terrain,
                                        const DVector& direction) {
    GetOrMakeShipAI(ship);
    const std::optional<DVector> spot = SpotOnTerrainToMeasureDistanceFrom(terrain, direction);
    return spot ? nearestVisibleEnemy(ship, *spot, false) : NearestEnemy{};
}

std::optional<DVector> SpotOnTerrainToMeasureDistanceFrom(const SystemBody* terrain,
                                                          const DVector& direction) {
    constexpr double aboveGround = 3000, belowEdge = 4000;
    if (!terrain) return {};
    const char* name = terrain->name.c_str();
    if (terrain->type != BodyType::belt && !isGasShell(*terrain)) {
        debugPrint(
            "ERROR : Terrain type of terrain %s not supported by function "
            "SpotOnTerrainToMeasureDistanceFrom\n",
            name);
        return {};
    }
    if (!terrain->parent) {
        debugPrint("ERROR - Asteroid belt %s not associated with a planet\n", name);
        return {};
    }
    const Ship* planet = terrain->parent->ship.get();
    if (!planet) {
        debugPrint("ERROR - Planet for asteroid belt %s not found\n", name);
        return {};
    }

    if (terrain->type == BodyType::belt) {
        const DVector axis = vec3dUnitInYZPlane(terrain->parent->rotationAngle);
        const double middle = (double(terrain->belt.innerRadius) + terrain->belt.outerRadius) / 2;
        return shipPosition(planet) + vec3dPerpendicularToward(axis, direction) * middle;
    }
    const Vector& radii = terrain->shell.radii;
    const double height =
        std::max(planet->radius + aboveGround, std::max({radii.x, radii.y, radii.z}) - belowEdge);
    return shipPosition(planet) + vec3Normalized(direction) * height;
}

bool shipOtherApproachingAndFacing(Ship* ship, const Ship* other) {
    if (!shipIsValid(other)) return false;
    CombatEvaluation& seen = GetOrMakeShipAI(ship)->GetCombatEvaluation(other);
    const DVector toUs = vec3Normalized(shipPosition(ship) - seen.getPosition());
    return vec3Dot(toUs, seen.getVelocity() - shipWorldVelocity(ship)) > 0 &&
           vec3Dot(toUs, seen.getAimAxis()) > 0.5;
}

int shipAICountEnemiesWithin(RShipAI* agent, double gap) {
    // The last bit has no name: only scripts and peers can set it.
    constexpr Flags<ShipState> outOfTheFight{ShipState::cloaked, ShipState::cloaking,
                                             ShipState::warpEntering, ShipState::warping,
                                             ShipState{0x20000000}};
    int count = 0;
    for (const Ship& other : ships())
        count += !other.flags.hasAny(outOfTheFight) && isVisibleEnemy(*agent, &other) &&
                 shipGapDistance(agent->ship, &other) <= gap;
    return count;
}

bool shipFavourableAttackTest(RShipAI* agent, Ship* other) {
    constexpr double nearby = 40000;
    constexpr int secondaryWeapons = 1, fore = 0;
    const double ahead = std::cos(45.0);  // radians: some 58 degrees off the nose
    const Ship* ship = agent->ship;
    if (shipAICountEnemiesWithin(agent, nearby) > 2 || !shipIsValid(other)) return false;
    if (!weaponGroupRangeExceeds(ship, secondaryWeapons, shipGapDistance(ship, other)))
        return false;
    if (vec3Dot(shipAxisZ(ship), shipVectorTo(ship, other)) < ahead) return false;
    const int side = agent->FacingTowardUs(other);
    return shipTimeToDestroy(other, side, ship, side) >= shipTimeToDestroy(ship, fore, other, side);
}
