// Plans that take a ship somewhere, keep it about a place, or get it away.
#pragma once

#include "game/ai/core/process.h"

struct SystemBody;

Plan GoToPlan(DVector point);
Plan GoToPtAvoidingEnemiesPlan(DVector point);
Plan FlyInDirectionPlan(DVector direction, double speed);
Plan FlyToShipThenAIOffPlan(Ship* other);

Plan BuzzAroundPointPlan(DVector point);
Plan BuzzAroundShipPlan(Ship* other);
Plan BuzzAroundShipThenPointPlan(Ship* other);
Plan LoiterAroundCurrentLocationPlan();
Plan OrbitPlan(Ship* centre);
Plan WaitInOrbitPlan(Ship* centre);
Plan WaitInOrbitForEnemyToGetClosePlan(Ship* centre, double distance);

Plan FleeShipPlan(Ship* other, double clearance);
Plan FleeEnemiesPlan();
Plan HideBehindPlanetPlan(Ship* other);
