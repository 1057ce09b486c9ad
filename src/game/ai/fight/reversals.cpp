#include "game/ai/fight/reversals.h"

#include "base/notyet.h"
#include "game/ai/core/plan.h"

Plan EmergencyReverseManeuverPlan1(Ship*) {
    NOT_YET();
    return std::make_shared<RPlan>("EmergencyReverseManeuverPlan1");
}

Plan EmergencyReverseManeuverPlan2(Ship*) {
    NOT_YET();
    return std::make_shared<RPlan>("EmergencyReverseManeuverPlan2");
}

Plan EmergencyStopManeuverPlan1(Ship*) {
    NOT_YET();
    return std::make_shared<RPlan>("EmergencyStopManeuverPlan1");
}
