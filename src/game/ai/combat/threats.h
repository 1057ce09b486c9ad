// What a ship's agent makes of the enemies that it sees. A ship without an agent gets one.
#pragma once

#include "game/names.h"
#include "math/dvector.h"

#include <optional>

class RShipAI;
struct SystemBody;

struct NearestEnemy {
    Ship* ship = nullptr;
    double distance = 0;
};
NearestEnemy shipNearestVisibleEnemy(Ship* ship);
NearestEnemy shipNearestEnemyToFight(Ship* ship);  // the same, but no hulk
NearestEnemy shipNearestEnemyToFight(Ship* ship, const DVector& from);
// Nearest to the terrain's spot, and no hulk; none when it has no spot.
NearestEnemy terrainNearestVisibleEnemy(Ship* ship, const SystemBody* terrain,
                                        const DVector& direction);
// In the middle of a belt, or just inside a shell, in that direction from its planet.
std::optional<DVector> SpotOnTerrainToMeasureDistanceFrom(const SystemBody* terrain,
                                                          const DVector& direction);

bool shipOtherApproachingAndFacing(Ship* ship, const Ship* other);
int shipAICountEnemiesWithin(RShipAI* agent, double gap);  // neither cloaked nor at warp
// Few enemies are near, the other is ahead and in range, and it would lose an exchange of fire.
bool shipFavourableAttackTest(RShipAI* agent, Ship* other);
