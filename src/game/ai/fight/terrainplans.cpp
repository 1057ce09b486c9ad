#include "game/ai/fight/terrainplans.h"

#include "base/notyet.h"
#include "game/ai/core/plan.h"

Plan LoiterInAsteroidBeltPlan(const SystemBody*, DVector) {
    NOT_YET();
    return std::make_shared<RPlan>("LoiterInAsteroidBeltPlan");
}

Plan DefendAsteroidBeltLoiterPlan(const SystemBody*, double, double, DVector) {
    NOT_YET();
    return std::make_shared<RPlan>("DefendAsteroidBeltLoiterPlan");
}

Plan DefendAtmosphereLoiterPlan(const SystemBody*, double, double, DVector) {
    NOT_YET();
    return std::make_shared<RPlan>("DefendAtmosphereLoiterPlan");
}

Plan LeaveTerrainPlan(const SystemBody*) {
    NOT_YET();
    return std::make_shared<RPlan>("LeaveTerrainPlan");
}
