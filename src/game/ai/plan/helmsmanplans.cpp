#include "game/ai/plan/helmsmanplans.h"

#include "base/notyet.h"
#include "game/ai/core/plan.h"

Plan HelmsmanEvasiveManeuversPlan() {
    NOT_YET();
    return std::make_shared<RPlan>("HelmsmanEvasiveManeuversPlan");
}

Plan HelmsmanMaintainCoursePlan() {
    NOT_YET();
    return std::make_shared<RPlan>("HelmsmanMaintainCoursePlan");
}

Plan HelmsmanFollowTargetPlan(Ship*) {
    NOT_YET();
    return std::make_shared<RPlan>("HelmsmanFollowTargetPlan");
}

Plan HelmsmanOrbitEnemyPlan(Ship*) {
    NOT_YET();
    return std::make_shared<RPlan>("HelmsmanOrbitEnemyPlan");
}
