// What a ship's weapons can do in the next seconds.
//
// Arcs are 0 fore, 1 aft, 2 port, 3 starboard.
#pragma once

#include "game/names.h"

// A mount that is ready counts with its group's damage, one that is charging for the part of the
// time that is left then.
double shipArcFamilyExpectedDamage(const Ship* ship, int arc, int group, double seconds);
constexpr double expectedDamageSeconds = 10;
double shipExpectedWeaponDamage(const Ship* ship, int arc);  // of all groups
