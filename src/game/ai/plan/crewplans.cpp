#include "game/ai/plan/crewplans.h"

#include "base/notyet.h"
#include "game/ai/core/plan.h"

Plan AIGunnerPlan(ShootFlags) {
    NOT_YET();
    return std::make_shared<RPlan>("AIGunnerPlan");
}

Plan ShootAtWhatUserTargetedPlan(ShootFlags) {
    NOT_YET();
    return std::make_shared<RPlan>("ShootAtWhatUserTargetedPlan");
}

Plan BlindlyShootPlan(ShootFlags) {
    NOT_YET();
    return std::make_shared<RPlan>("BlindlyShootPlan");
}

Plan JustShootPlan() {
    NOT_YET();
    return std::make_shared<RPlan>("JustShootPlan");
}

Plan ShootPhaser1xPlan(Ship*, ShootFlags) {
    NOT_YET();
    return std::make_shared<RPlan>("ShootPhaser1xPlan");
}

Plan ShootPhoton1xPlan(Ship*, ShootFlags) {
    NOT_YET();
    return std::make_shared<RPlan>("ShootPhoton1xPlan");
}
