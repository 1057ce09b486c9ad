#include "game/ai/plan/boardingplans.h"

#include "base/notyet.h"
#include "game/ai/core/plan.h"

Plan BoardShipPlan(Ship*) {
    NOT_YET();
    return std::make_shared<RPlan>("BoardShipPlan");
}

Plan BoardShipThenLoiterPlan(Ship*, Ship*, int) {
    NOT_YET();
    return std::make_shared<RPlan>("BoardShipThenLoiterPlan");
}

Plan CaptureShipPlan(Ship*, Ship*) {
    NOT_YET();
    return std::make_shared<RPlan>("CaptureShipPlan");
}

Plan TransportToShipPlan(Ship*) {
    NOT_YET();
    return std::make_shared<RPlan>("TransportToShipPlan");
}

Plan RetrieveBoardingPartyPlan(Ship*) {
    NOT_YET();
    return std::make_shared<RPlan>("RetrieveBoardingPartyPlan");
}

Plan BoardingPartyAttackResourcePlan(Ship*) {
    NOT_YET();
    return std::make_shared<RPlan>("BoardingPartyAttackResourcePlan");
}
