#include "game/ai/fight/dives.h"

#include "base/notyet.h"
#include "game/ai/core/plan.h"

Plan DiveFullVelPlan(Ship*) {
    NOT_YET();
    return std::make_shared<RPlan>("DiveFullVelPlan");
}

Plan DiveHalfVelPlan(Ship*) {
    NOT_YET();
    return std::make_shared<RPlan>("DiveHalfVelPlan");
}

Plan DiveQuarterVelPlan(Ship*) {
    NOT_YET();
    return std::make_shared<RPlan>("DiveQuarterVelPlan");
}
