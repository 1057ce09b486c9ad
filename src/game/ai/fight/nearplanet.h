// Fighting beside a sun, a planet or a moon, where every way has to clear the body and its gas.
//
// A null planet is the nearest one.
#pragma once

#include "game/ai/core/process.h"

Plan StickToTargetShipNearPlanetPlan(Ship* target, Ship* planet);
Plan DiveAtTargetShipNearPlanetPlan(Ship* target, Ship* planet);
Plan FlyAwayFromTargetShipNearPlanetPlan(Ship* target, Ship* planet, double angle);
// Circles the nearest body until it sees the target; without one, for ever.
Plan LookForEnemyNearPlanetPlan(Ship* target);
