// Plans that bring a ship to rest.
#pragma once

#include "game/ai/core/process.h"

Plan StopPlan();
Plan StopThenAIOffPlan();
Plan XStopPlan();
Plan CoastThenStopPlan(double seconds);
Plan StopAndFacePlan(Ship* other);
// It fights the first enemy that it sees within the distance.
Plan WaitPlan(double distance);
inline Plan makeWaitPlan100000() { return WaitPlan(1e5); }
inline Plan makeWaitPlanForever() { return WaitPlan(1e50); }

// A tree with its own helm, for a plan that has done its work. It never ends.
ProcessPtr slowDownGently(const Ship* ship);
// Replaces the whole plan by a fight once an enemy is seen within the distance. It never ends.
ProcessPtr FightFirstEnemyWithin(NumberCell distance);
