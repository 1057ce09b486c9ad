#include "game/ai/fight/turningwar.h"

#include "base/notyet.h"
#include "game/ai/core/plan.h"

Plan TurningWarManeuverPlan(Ship*) {
    NOT_YET();
    return std::make_shared<RPlan>("TurningWarManeuverPlan");
}
