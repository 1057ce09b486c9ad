// Collisions of ships with ships and celestial bodies, the alarm before them, and the damage of
// rough terrain.
#pragma once

#include "base/flags.h"
#include "game/names.h"
#include "math/vector.h"

#include <cstdint>

void shipsCollideAll();  // once a frame, after everything has moved

bool shipCollideShips(Ship* a, Ship* b);  // whether they touched
void shipCollideWithObject(Ship* ship, WorldObject* object);

enum class BodyFlag : uint32_t { celestial = 1, player = 2, inGddsSphere = 4 };
struct CollisionBody {
    Ship* ship = nullptr;
    Vector position;
    double size = 0;
    Flags<BodyFlag> flags;
};
// Spheres, but for the player's ship, which has to touch polygons or a shield.
bool shipsTouch(const CollisionBody& a, const CollisionBody& b);

// Whether the ship will come within reach of the player's in the next 5 seconds.
bool shipCheckProximity(Ship* ship, Ship* player);
Ship* shipGetProximityShip();                  // the player is about to run into it
void shipsUpdateCollisionAlarm(Ship* player);  // it sounds for 5 seconds of a warning at most
void shipsStopCollisionAlarm(Ship* player);

void shipReleaseTractorLinks(Ship* ship);  // those that this machine may end
void shipTerrainDamage(Ship* ship, float strength);
float shipGetSurfaceDistance(const Ship* ship, const Ship* other);

// What a peer tells of a collision.
void shipDamageHull(Ship* ship, float amount);
void shipPlayNetSound(Ship* ship, int sound);
