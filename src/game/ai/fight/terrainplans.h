// Plans about an asteroid belt or a shell of gas: to circle in it, to guard it, and to leave it.
//
// The direction, from the planet, picks the spot about which the ship circles. A guard attacks an
// enemy that comes within `startAttack` of that spot, until it is beyond `breakOff`.
#pragma once

#include "game/ai/core/process.h"

struct SystemBody;

Plan LoiterInAsteroidBeltPlan(const SystemBody* belt, DVector direction);
Plan DefendAsteroidBeltLoiterPlan(const SystemBody* belt, double startAttack, double breakOff,
                                  DVector direction);
Plan DefendAtmosphereLoiterPlan(const SystemBody* shell, double startAttack, double breakOff,
                                DVector direction);
Plan LeaveTerrainPlan(const SystemBody* terrain);  // outside it stops, and its AI goes off
