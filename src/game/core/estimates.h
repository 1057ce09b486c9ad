// Two formulas for those who tune the game.
#pragma once

#include "game/names.h"

#include <array>

// b / gamma(a + 1); -1 for an a of 0.
double gammaQuotient(double a, double b);

// Light years between two places in the galaxy, each given as quadrant, sector and system.
using GalaxyPlace = std::array<std::array<int, 3>, 3>;
float locationDistance(const GalaxyPlace& a, const GalaxyPlace& b);
