// What damage control shares with the rest of the game: the sections among which repair work is
// divided, and the words and colors for degrees of damage.
#pragma once

#include "game/names.h"

#include <string>
#include <vector>

// The main systems and the weapon banks, in the order of the station's rows.
std::vector<Resource*> damageRepairSections(const Ship* ship);
void damageInitRepairSections(Ship* ship);  // gives them equal shares
// The same, if a captain of the computer's has flown the ship, and has left no shares.
void damageRestoreRepairSections(Ship* ship);
// 4 near a base of its own race, in network games whose bases repair; otherwise 1.
double damageBaseRepairFactor(const Ship* ship);

struct DamageColor {
    float red = 0, green = 0, blue = 0;  // 0 to 1
};
std::string damageLevelText(float efficiency);
DamageColor damageLevelColor(float efficiency);         // the critical band blinks
float damageAverageChildren(const Resource* resource);  // their mean efficiency

struct SplitClock {
    int weeks = 0, days = 0, hours = 0, minutes = 0, seconds = 0;
};
SplitClock damageSplitClock(double seconds);
