#include "game/ai/plan/attackplans.h"

#include "base/notyet.h"
#include "game/ai/core/plan.h"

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

Plan TractorPlan(Ship*) {
    NOT_YET();
    return std::make_shared<RPlan>("TractorPlan");
}

Plan TractorAndPummelPlan(Ship*) {
    NOT_YET();
    return std::make_shared<RPlan>("TractorAndPummelPlan");
}

Plan TractorAndGoToPointPlan(Ship*, DVector) {
    NOT_YET();
    return std::make_shared<RPlan>("TractorAndGoToPointPlan");
}

Plan TractorFightPlan(Ship*) {
    NOT_YET();
    return std::make_shared<RPlan>("TractorFightPlan");
}

Plan WebShipPlan(Ship*) {
    NOT_YET();
    return std::make_shared<RPlan>("WebShipPlan");
}

Plan BoardShipThenLoiterPlan(Ship*, Ship*, int) {
    NOT_YET();
    return std::make_shared<RPlan>("BoardShipThenLoiterPlan");
}

Plan CaptureShipPlan(Ship*, Ship*) {
    NOT_YET();
    return std::make_shared<RPlan>("CaptureShipPlan");
}

Plan RetrieveBoardingPartyPlan(Ship*) {
    NOT_YET();
    return std::make_shared<RPlan>("RetrieveBoardingPartyPlan");
}

Plan TransportToShipPlan(Ship*) {
    NOT_YET();
    return std::make_shared<RPlan>("TransportToShipPlan");
}
