// Damage areas tie polygons of a ship's model to systems: a hit there damages these.
//
// A polygon has two: one from the class's ".dmg" file (objectGetPolygonArea) and one from the name
// of its surface (objectGetPolygonDamage). Areas count from 1; 0 is none.
#pragma once

#include "game/ship/record.h"
#include "game/ship/systems/resource.h"

#include <span>
#include <string_view>

void setupDamageAreas(Ship* ship);  // reads the class's file
void shipReadDamageAreas(Ship* ship, std::string_view text, std::string_view fileName);
// Writes the file, and tells the designer how that went.
bool shipSaveDamageAreas(const Ship* ship, std::span<const DamageArea> areas);
void shipCollectDamageAreaNodes(Ship* ship);

struct AreaHit {
    float amount = 0;
    Ship* source = nullptr;
    int weaponKind = 0;  // 1 a torpedo, 2 a beam; the damage callbacks get it
    DamageKind damageClass = DamageKind::ordinary;
};

bool shipHasDamageArea(const Ship* ship, int area);
// All three may run scripts. Only the last hands a remote ship's damage to its owner.
void shipDamageAreaHit(Ship* ship, int area, const AreaHit& hit, bool notify = true);
void shipDamageBothAreas(Ship* ship, const Object3D* object, int polygon, const AreaHit& hit);
void shipDamageAtPolygon(Ship* ship, const Object3D* object, int polygon, const AreaHit& hit);
