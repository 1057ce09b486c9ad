// The manoeuvres of a fight, as the children of a choice. Their order matters: the first that is
// mandated wins.
#pragma once

#include "game/ai/core/process.h"

#include <vector>

std::vector<Plan> fightManeuvers(Ship* target);  // fewer at difficulty 0
// For a guard: none that would follow the target far, or search for it.
std::vector<Plan> defenceManeuvers(Ship* target);

// It learns which of the target's systems to prefer, and then chooses among the plain manoeuvres.
Plan MainFightPlan(Ship* target);
// Mandated once the target is gone: the ship loiters until it gets another plan.
Plan DelayUntilNewPlanLoadedPlan(Ship* target);
