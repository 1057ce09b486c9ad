#include "game/ai/agent/enemies.h"

#include "game/ai/agent/shipai.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/core/teams.h"
#include "game/ship/ship.h"

bool shipAIIsEnemy(const Ship* ship, const Ship* other) {
    if (!shipIsValid(ship) || !other) return false;
    return ship->ai ? ship->ai->IsEnemy(other)
                    : teamGetRelationship(ship->team, other->team) == teamEnemy;
}

Ship* shipFindNearestEnemy(const Ship* ship) {
    Ship* nearest = nullptr;
    for (Ship& other : ships()) {
        if (&other == ship || &other == shipGetCameraShip() || other.flags.has(ShipState::hidden))
            continue;
        if (!shipAIIsEnemy(ship, &other) || !shipsInSamePlace(ship, &other)) continue;
        if (!nearest || shipDistance(ship, &other) < shipDistance(ship, nearest)) nearest = &other;
    }
    return nearest;
}
