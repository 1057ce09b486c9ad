// Damage areas tie polygons of a ship's model to systems: a hit there damages
// these (ship/systems/areahits.h).
//
// A polygon has two: one from the class's ".dmg" file (objectGetPolygonArea) and one from the name
// of its surface (objectGetPolygonDamage). Areas count from 1; 0 is none.
#pragma once

#include "game/ship/record.h"

#include <span>
#include <string_view>

void setupDamageAreas(Ship* ship);  // reads the class's file
void shipReadDamageAreas(Ship* ship, std::string_view text, std::string_view fileName);
// Writes the file, and tells the designer how that went.
bool shipSaveDamageAreas(const Ship* ship, std::span<const DamageArea> areas);
void shipCollectDamageAreaNodes(Ship* ship);
