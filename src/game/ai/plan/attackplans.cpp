#include "game/ai/plan/attackplans.h"

#include "base/notyet.h"
#include "game/ai/core/plan.h"

Plan FightPlan(Ship*, std::string_view) {
    NOT_YET();
    return std::make_shared<RPlan>("FightPlan");
}

Plan CloakFlyToShipDecloakUnloadWeaponsPlan(Ship*) {
    NOT_YET();
    return std::make_shared<RPlan>("CloakFlyToShipDecloakUnloadWeaponsPlan");
}

Plan DumbAttackPlan(Ship*) {
    NOT_YET();
    return std::make_shared<RPlan>("DumbAttackPlan");
}

Plan FaceAndFollowEnemyPlan(Ship*) {
    NOT_YET();
    return std::make_shared<RPlan>("FaceAndFollowEnemyPlan");
}

Plan FaceAndShootPlan(ShootFlags, Ship*) {
    NOT_YET();
    return std::make_shared<RPlan>("FaceAndShootPlan");
}

Plan FollowAndShootPlan(Ship*) {
    NOT_YET();
    return std::make_shared<RPlan>("FollowAndShootPlan");
}

Plan JustStickToTargetShipPlan(Ship*) {
    NOT_YET();
    return std::make_shared<RPlan>("JustStickToTargetShipPlan");
}

Plan SearchForCloakedShipPlan(Ship*, ShootFlags) {
    NOT_YET();
    return std::make_shared<RPlan>("SearchForCloakedShipPlan");
}

Plan BlowUpNearEnemyPlan(Ship*) {
    NOT_YET();
    return std::make_shared<RPlan>("BlowUpNearEnemyPlan");
}

Plan RamAttackPlan(Ship*) {
    NOT_YET();
    return std::make_shared<RPlan>("RamAttackPlan");
}

Plan GDDSRamAttackPlan(Ship*) {
    NOT_YET();
    return std::make_shared<RPlan>("GDDSRamAttackPlan");
}

Plan SpinAndShootPlan(Ship*, double) {
    NOT_YET();
    return std::make_shared<RPlan>("SpinAndShootPlan");
}

Plan SpinInPlaceAndShootPlan(double) {
    NOT_YET();
    return std::make_shared<RPlan>("SpinInPlaceAndShootPlan");
}

Plan SpinAndShootAndBlowUpPlan(Ship*, double, double) {
    NOT_YET();
    return std::make_shared<RPlan>("SpinAndShootAndBlowUpPlan");
}

Plan DefendAsteroidBeltLoiterPlan(const SystemBody*, double, double, DVector) {
    NOT_YET();
    return std::make_shared<RPlan>("DefendAsteroidBeltLoiterPlan");
}

Plan DefendAtmosphereLoiterPlan(const SystemBody*, double, double, DVector) {
    NOT_YET();
    return std::make_shared<RPlan>("DefendAtmosphereLoiterPlan");
}
