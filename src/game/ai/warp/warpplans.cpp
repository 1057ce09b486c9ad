#include "game/ai/warp/warpplans.h"

#include "base/notyet.h"
#include "game/ai/core/plan.h"

Plan WarpToLocationInSameSystemPlan(DVector) {
    NOT_YET();
    return std::make_shared<RPlan>("WarpToLocationInSameSystemPlan");
}

Plan WarpToPlanetInSameSystemPlan(int, DVector) {
    NOT_YET();
    return std::make_shared<RPlan>("WarpToPlanetInSameSystemPlan");
}

Plan WarpToLocationInAnotherSystemPlan(Location, DVector, DVector) {
    NOT_YET();
    return std::make_shared<RPlan>("WarpToLocationInAnotherSystemPlan");
}

Plan WarpToPlanetInAnotherSystemPlan(Location, int, DVector, DVector) {
    NOT_YET();
    return std::make_shared<RPlan>("WarpToPlanetInAnotherSystemPlan");
}

Plan WarpToWhereTargetShipIsWarpingToPlan(Ship*, DVector) {
    NOT_YET();
    return std::make_shared<RPlan>("WarpToWhereTargetShipIsWarpingToPlan");
}

Plan WarpToWhereTargetShipIsAtPlan(Ship*, DVector) {
    NOT_YET();
    return std::make_shared<RPlan>("WarpToWhereTargetShipIsAtPlan");
}
