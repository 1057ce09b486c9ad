// A ship's three generators. Each is bound to a system, and is as healthy as that is.
//
// A missing generator gives no power.
#pragma once

#include "game/names.h"

struct Generator;

float generatorGetCondition(const Generator* generator);  // 1 is intact, and for an unbound one
double generatorCurrentOutput(const Generator* generator);
double generatorMaxOutput(const Generator* generator);
void generatorTakeDamage(const Generator* generator, float amount);

double shipTotalPowerOutput(const Ship* ship);  // what the power pass hands out
double shipTotalMaxPower(const Ship* ship);
