#include "game/ai/fight/potshots.h"

#include "base/notyet.h"
#include "game/ai/core/plan.h"

Plan HighSpeedPotShotsFromDistancePlan(Ship*) {
    NOT_YET();
    return std::make_shared<RPlan>("HighSpeedPotShotsFromDistancePlan");
}
