// What a shot does to the ship that its last step has met.
#pragma once

#include "game/names.h"
#include "math/vector.h"

struct ShotContact {
    int polygon = -1;  // -1: none on this step
    Object3D* object = nullptr;
    Vector point;  // a little before the surface
};
ShotContact shotRayTest(const Shot* shot, Object3D* object, int options, float overlap = 0);

// The object is the ship's shield or the ship's own. shotMissed when the shot flies on; otherwise
// it is freed, and the result is the polygon that it hit, or 0 when a field has swallowed it.
constexpr int shotMissed = -1;
int photonHitDamage(Ship* ship, Shot* shot, Object3D* object);
