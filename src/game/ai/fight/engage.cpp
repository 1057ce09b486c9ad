#include "game/ai/fight/engage.h"

#include "base/notyet.h"
#include "game/ai/core/plan.h"

Plan FightInPlacePlan(Ship*) {
    NOT_YET();
    return std::make_shared<RPlan>("FightInPlacePlan");
}

Plan FaceAndFollowPlan(Ship*) {
    NOT_YET();
    return std::make_shared<RPlan>("FaceAndFollowPlan");
}

Plan FaceAndFollowEnemyPlan(Ship*) {
    NOT_YET();
    return std::make_shared<RPlan>("FaceAndFollowEnemyPlan");
}

Plan CircleBehindEnemyPlan(Ship*, double, Ship*) {
    NOT_YET();
    return std::make_shared<RPlan>("CircleBehindEnemyPlan");
}

Plan AttackFleeingEnemyPlan(Ship*) {
    NOT_YET();
    return std::make_shared<RPlan>("AttackFleeingEnemyPlan");
}

Plan FlyToDistantShipPlan(Ship*, double) {
    NOT_YET();
    return std::make_shared<RPlan>("FlyToDistantShipPlan");
}
