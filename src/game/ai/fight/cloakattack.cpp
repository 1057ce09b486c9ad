#include "game/ai/fight/cloakattack.h"

#include "base/notyet.h"
#include "game/ai/core/plan.h"

Plan CloakFlyToSideDecloakUnloadHeaviesPlan(Ship*) {
    NOT_YET();
    return std::make_shared<RPlan>("CloakFlyToSideDecloakUnloadHeaviesPlan");
}

Plan CloakFlyToShipDecloakUnloadWeaponsPlan(Ship*) {
    NOT_YET();
    return std::make_shared<RPlan>("CloakFlyToShipDecloakUnloadWeaponsPlan");
}

Plan GDDSRamAttackPlan(Ship*) {
    NOT_YET();
    return std::make_shared<RPlan>("GDDSRamAttackPlan");
}
