#include "game/ai/fight/search.h"

#include "base/notyet.h"
#include "game/ai/core/plan.h"

bool shipShouldSearchForCloakedShip(RShipAI*, const Ship*) {
    NOT_YET();
    return {};
}

Plan SearchForCloakedShipWhileFightingPlan(Ship*) {
    NOT_YET();
    return std::make_shared<RPlan>("SearchForCloakedShipWhileFightingPlan");
}

Plan SearchForCloakedShipPlan(Ship*, ShootFlags) {
    NOT_YET();
    return std::make_shared<RPlan>("SearchForCloakedShipPlan");
}
