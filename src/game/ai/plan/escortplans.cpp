#include "game/ai/plan/escortplans.h"

#include "base/notyet.h"
#include "game/ai/core/plan.h"

Plan DefendTargetEscortPlan(Ship*, double, double) {
    NOT_YET();
    return std::make_shared<RPlan>("DefendTargetEscortPlan");
}

Plan DefendTargetAttackPlan(Ship*, Ship*, double, double) {
    NOT_YET();
    return std::make_shared<RPlan>("DefendTargetAttackPlan");
}
