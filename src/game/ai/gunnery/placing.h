// Finding room for a ship, and the terrain around it.
#pragma once

#include "game/names.h"
#include "math/dvector.h"

struct NearbyRock;
struct SystemBody;

// The first free place from the point on, in steps of the ship's radius along the direction.
DVector findUnoccupiedPointNear(const Ship* ship, const StarSystem* system, const DVector& point,
                                const DVector& direction);
int shipMoveToUnoccupiedSpaceNear(Ship* ship, const DVector& point);
void shipJumpToPointAtDistance(Ship* ship, const DVector& point, double distance);

// Null when there is none.
const NearbyRock* shipNearestAsteroid(const Ship* ship);
Ship* shipNearestTerrainObject(const Ship* ship);
const SystemBody* shipFindEnclosingTerrain(const Ship* ship);  // a belt or a shell
