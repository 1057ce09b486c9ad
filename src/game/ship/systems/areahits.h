// Hits on a ship's model: they reach the systems of the damage area that was met.
#pragma once

#include "game/names.h"
#include "game/ship/systems/resource.h"
#include "math/vector.h"

struct AreaHit {
    float amount = 0;
    Ship* source = nullptr;
    DamageKind kind = DamageKind::ordinary;      // the damage callbacks get it
    DamageKind hullKind = DamageKind::ordinary;  // of what the area's systems take
};

struct ShotLine {
    Vector point, direction;
};

bool shipHasDamageArea(const Ship* ship, int area);
// All three may run scripts. Only the last hands a remote ship's damage to its owner.
void shipDamageAreaHit(Ship* ship, int area, const AreaHit& hit, bool notify = true);
void shipDamageBothAreas(Ship* ship, const Object3D* object, int polygon, const AreaHit& hit);
// A shot wears down the system that its gunner aims at, from any side, if it strays only a little.
// Otherwise it harms what lies behind the polygon.
void shipDamageAtPolygon(Ship* ship, const Object3D* object, int polygon, const AreaHit& hit,
                         const ShotLine& line);
