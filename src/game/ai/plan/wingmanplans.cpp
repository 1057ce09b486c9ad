#include "game/ai/plan/wingmanplans.h"

#include "base/notyet.h"
#include "game/ai/core/plan.h"

Plan FollowAsWingmanPlan() {
    NOT_YET();
    return std::make_shared<RPlan>("FollowAsWingmanPlan");
}

Plan CeasefireWingmanPlan() {
    NOT_YET();
    return std::make_shared<RPlan>("CeasefireWingmanPlan");
}

Plan WingmanWaitInFormationForEnemyToAttackPlan(double) {
    NOT_YET();
    return std::make_shared<RPlan>("WingmanWaitInFormationForEnemyToAttackPlan");
}

Plan FollowAsWingmanAfterShipCapturedPlan(Ship*) {
    NOT_YET();
    return std::make_shared<RPlan>("FollowAsWingmanAfterShipCapturedPlan");
}
