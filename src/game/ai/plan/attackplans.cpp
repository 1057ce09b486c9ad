#include "game/ai/plan/attackplans.h"

#include "base/notyet.h"
#include "game/ai/plan/builders.h"

Plan DumbAttackPlan(Ship*) {
    NOT_YET();
    return std::make_shared<RPlan>("DumbAttackPlan");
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

Plan BlowUpNearEnemyPlan(Ship*) {
    NOT_YET();
    return std::make_shared<RPlan>("BlowUpNearEnemyPlan");
}

Plan RamAttackPlan(Ship*) {
    NOT_YET();
    return std::make_shared<RPlan>("RamAttackPlan");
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

Plan FaceAndShootPlan2(Ship*, ShootFlags) {
    NOT_YET();
    return learningPlan("FaceAndShootPlan2", {}, [](RShipAI&, Ship*) { return Verdict::veto; }, {});
}

Plan LastStandPlan(Ship*) {
    NOT_YET();
    return learningPlan("LastStandPlan", {}, [](RShipAI&, Ship*) { return Verdict::veto; }, {});
}
