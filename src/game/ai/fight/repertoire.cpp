#include "game/ai/fight/repertoire.h"

#include "base/notyet.h"
#include "game/ai/core/plan.h"

std::vector<Plan> fightManeuvers(Ship*) {
    NOT_YET();
    return {};
}

std::vector<Plan> defenceManeuvers(Ship*) {
    NOT_YET();
    return {};
}

Plan MainFightPlan(Ship*) {
    NOT_YET();
    return std::make_shared<RPlan>("MainFightPlan");
}

Plan DelayUntilNewPlanLoadedPlan(Ship*) {
    NOT_YET();
    return std::make_shared<RPlan>("DelayUntilNewPlanLoadedPlan");
}
