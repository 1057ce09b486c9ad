#include "game/ai/plan/followplans.h"

#include "base/notyet.h"
#include "game/ai/core/plan.h"

Plan FollowShipPlan(Ship*, double, double) {
    NOT_YET();
    return std::make_shared<RPlan>("FollowShipPlan");
}

Plan FollowShipEvenIntoWarpPlan(Ship*, double, double) {
    NOT_YET();
    return std::make_shared<RPlan>("FollowShipEvenIntoWarpPlan");
}

Plan FollowShipPlan2(Ship*, DVector) {
    NOT_YET();
    return std::make_shared<RPlan>("FollowShipPlan2");
}

Plan ProbeFollowShipPlan(Ship*, double) {
    NOT_YET();
    return std::make_shared<RPlan>("ProbeFollowShipPlan");
}

Plan XFollowPlan(Ship*, double, double) {
    NOT_YET();
    return std::make_shared<RPlan>("XFollowPlan");
}

Plan DefendTargetEscortPlan(Ship*, double, double) {
    NOT_YET();
    return std::make_shared<RPlan>("DefendTargetEscortPlan");
}
