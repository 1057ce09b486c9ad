// How the work of damage control is shared among a ship's repair sections, and how long it takes.
//
// The shares add up to 1: what one section gains, the others that aren't locked give.
#pragma once

#include "game/names.h"

#include <string>

void damageSetRepairShare(Resource* section, float share);
double damageUnlockedShare(const Ship* ship);  // what the locked sections leave

// With the present shares, and the work multiplied by the factor. "MAX" when it can't get better.
std::string damageRepairTimeText(const Resource* section, double factor);
std::string damageFormatRepairTime(double seconds);  // "---" for none, or for ever
