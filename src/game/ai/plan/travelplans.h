// Plans that take a ship somewhere, keep it about a place, or get it away.
#pragma once

#include "game/ai/core/process.h"

// --- Going. All but the flight in a direction switch the AI off on arrival.
Plan GoToPlan(DVector point);
Plan GoToPtAvoidingEnemiesPlan(DVector point);  // outside the range of those that it sees
Plan FlyInDirectionPlan(DVector direction, double speed);
Plan FlyToShipThenAIOffPlan(Ship* other);

// --- Loitering
Plan BuzzAroundPointPlan(DVector point);
Plan BuzzAroundShipPlan(Ship* other);  // ends when that is gone
Plan BuzzAroundShipThenPointPlan(Ship* other);
Plan LoiterAroundShipPlan(Ship* other);  // the same, farther out
Plan LoiterAroundCurrentLocationPlan();
Plan WaitToSeeEnemyPlan(Ship* enemy);  // ends when that is seen, or gone
Plan OrbitPlan(Ship* centre);
// Both fight the first enemy that comes near.
Plan WaitInOrbitPlan(Ship* centre);
Plan WaitInOrbitForEnemyToGetClosePlan(Ship* centre, double distance);

// --- Fleeing
Plan FleeShipPlan(Ship* other, double clearance);
Plan FleeEnemiesPlan();
Plan EvasiveRunPlan(Ship* other);        // ends when it has gained ground, or can't
Plan HideBehindPlanetPlan(Ship* other);  // null: from the agent's target
