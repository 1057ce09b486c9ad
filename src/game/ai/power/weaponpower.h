// Power for the weapon banks that can hit an enemy by the time that they are charged.
//
// The other ship, which may be null or gone, only settles which arc comes first.
#pragma once

#include "game/ai/power/grants.h"

#include <array>

// By group and arc: whether a mount bears on any enemy, given how far the ship can fly and turn
// while it charges.
using BearingBanks = std::array<std::array<bool, 4>, 5>;
BearingBanks shipFindBearingBanks(const Ship* ship);

void shipGrantWeaponsThatBear(Ship* ship, const Ship* other, const BearingBanks& bearing,
                              PowerBudget& budget);
// More than is good for them, to sound launchers that are firing at short range.
void shipOverchargeWeapons(Ship* ship, const Ship* other, PowerBudget& budget);

// The least power of the first bank that bears, or 0.
double shipLeastPowerToFire(const Ship* ship, const Ship* other, const BearingBanks& bearing);
double shipLeastPowerToFire(const Ship* ship, const Ship* other);
inline double shipEnemyThreatLevel(const Ship* a, const Ship* b) {  // old name
    return shipLeastPowerToFire(a, b);
}
