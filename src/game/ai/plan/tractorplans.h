// Plans with which a ship holds another in its tractor beam or its web, and fights when it is held.
#pragma once

#include "game/ai/core/plan.h"

class RShipAI;

// --- Orders. They go on until the other ship is gone, and take hold again when it breaks free.
Plan TractorPlan(Ship* other);
Plan TractorAndGoToPointPlan(Ship* other, DVector point);  // there the AI goes off
Plan TractorAndPummelPlan(Ship* other);
Plan WebShipPlan(Ship* other);
// Keeps its best side to the other ship, whoever holds whom, and loiters afterwards.
Plan TractorFightPlan(Ship* other);

// --- Choices in a fight. The first two are for a battered target, and let go when they end.
Plan TractorAndPummelSubPlan(Ship* target);   // keeps the nose on the captive
Plan TractorAndPummelSubPlanB(Ship* target);  // shows it the best side
Plan WebCannonAndPummelPlan(Ship* target);
Plan TractorChooseTargetPlan(Ship* target);  // mandated while an enemy holds the ship

// A mandate while an enemy's beam holds the ship, else a veto.
Verdict AttackedByEnemyVetoMandate(const RShipAI& agent);
