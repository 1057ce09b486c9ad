// The branches that the plans of simple orders share. None of them ends, unless it says so.
#pragma once

#include "game/ai/plan/builders.h"

// Between any manoeuvre and its helm: overrules it where it would fly into a planet.
ProcessPtr keepClearOfPlanet(const PlanKit& kit);
// What follows a manoeuvre: the way around planets, the helm, the ship's standing order for its
// cloak, and its power. The second also shoots.
ProcessPtr underWay(const PlanKit& kit, PowerMode mode);
ProcessPtr underWayShooting(const PlanKit& kit, PowerMode mode);

// The tree until it ends or the target is gone; then the ship comes to rest.
ProcessPtr untilGoneThenStop(const PlanKit& kit, ProcessPtr tree);
// The ship comes to rest, and its AI goes off. The player gets his standard settings back.
ProcessPtr stopThenAIOff(const PlanKit& kit, PowerMode mode);

ProcessPtr stopAndFace(const PlanKit& kit);  // only the manoeuvre
// Straight away from the target. It ends beyond the distance, or when the target keeps up.
ProcessPtr evasiveRun(const PlanKit& kit, double distance);

// A plan is built before the AI has the helm, when the ship's limits are still those of a hand.
double classTurnRate(const Ship* ship);
double loiterRadius(const Ship* ship);  // of a circle that it can fly at full speed
ProcessPtr loiterHere(RShipAI& agent);  // around the place where the branch begins
