// Two formulas for those who tune the game. The game itself asks for neither.
#pragma once

#include "game/names.h"
#include "math/location.h"

#include <array>

// b / gamma(a + 1); -1 for an a of 0.
double gammaQuotient(double a, double b);

// Light years between two places in the galaxy, each given as quadrant, sector and system.
float locationDistance(const Location& a, const Location& b);
