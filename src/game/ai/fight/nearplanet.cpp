#include "game/ai/fight/nearplanet.h"

#include "base/notyet.h"
#include "game/ai/core/plan.h"

Plan StickToTargetShipNearPlanetPlan(Ship*, Ship*) {
    NOT_YET();
    return std::make_shared<RPlan>("StickToTargetShipNearPlanetPlan");
}

Plan DiveAtTargetShipNearPlanetPlan(Ship*, Ship*) {
    NOT_YET();
    return std::make_shared<RPlan>("DiveAtTargetShipNearPlanetPlan");
}

Plan FlyAwayFromTargetShipNearPlanetPlan(Ship*, Ship*, double) {
    NOT_YET();
    return std::make_shared<RPlan>("FlyAwayFromTargetShipNearPlanetPlan");
}

Plan LookForEnemyNearPlanetPlan(Ship*) {
    NOT_YET();
    return std::make_shared<RPlan>("LookForEnemyNearPlanetPlan");
}
