#include "game/ai/fight/retreats.h"

#include "base/notyet.h"
#include "game/ai/core/plan.h"

Plan SimpleRetreatPlan(Ship*) {
    NOT_YET();
    return std::make_shared<RPlan>("SimpleRetreatPlan");
}

Plan PolarRetreatPlan(Ship*) {
    NOT_YET();
    return std::make_shared<RPlan>("PolarRetreatPlan");
}

Plan EvadePlan(Ship*) {
    NOT_YET();
    return std::make_shared<RPlan>("EvadePlan");
}
