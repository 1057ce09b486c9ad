#include "game/ai/plan/stopplans.h"

#include "base/notyet.h"
#include "game/ai/core/plan.h"

Plan StopPlan() {
    NOT_YET();
    return std::make_shared<RPlan>("Stop");
}

Plan StopThenAIOffPlan() {
    NOT_YET();
    return std::make_shared<RPlan>("StopThenAIOff");
}

Plan XStopPlan() {
    NOT_YET();
    return std::make_shared<RPlan>("XStop");
}

Plan CoastThenStopPlan(double) {
    NOT_YET();
    return std::make_shared<RPlan>("CoastThenStopPlan");
}

Plan StopAndFacePlan(Ship*) {
    NOT_YET();
    return std::make_shared<RPlan>("StopAndFacePlan");
}

Plan WaitPlan(double) {
    NOT_YET();
    return std::make_shared<RPlan>("WaitPlan");
}
