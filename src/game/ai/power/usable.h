// Whether the AI can count on a system, and on a ship's generators.
#pragma once

#include "game/names.h"

// It exists, and is neither destroyed nor too damaged to give anything.
bool resourceBelowLimit(const Resource* resource);
bool resourceBelowLimitAndOn(const Resource* resource);
bool resourceActivationPendingOrOn(const Resource* resource);
// Output, charge and efficiency, each 0 to 1, added up.
double resourceCombinedLevel(const Resource* resource);

double shipPowerFraction(const Ship* ship);  // of what its generators give when they are intact
