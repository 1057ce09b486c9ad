#include "game/ai/plan/travelplans.h"

#include "base/notyet.h"
#include "game/ai/core/plan.h"

Plan GoToPlan(DVector) {
    NOT_YET();
    return std::make_shared<RPlan>("GoToPlan");
}

Plan GoToPtAvoidingEnemiesPlan(DVector) {
    NOT_YET();
    return std::make_shared<RPlan>("GoToPtAvoidingEnemiesPlan");
}

Plan FlyInDirectionPlan(DVector, double) {
    NOT_YET();
    return std::make_shared<RPlan>("FlyInDirectionPlan");
}

Plan FlyToShipThenAIOffPlan(Ship*) {
    NOT_YET();
    return std::make_shared<RPlan>("FlyToShipThenAIOffPlan");
}

Plan LeaveTerrainPlan(const SystemBody*) {
    NOT_YET();
    return std::make_shared<RPlan>("LeaveTerrainPlan");
}

Plan BuzzAroundPointPlan(DVector) {
    NOT_YET();
    return std::make_shared<RPlan>("BuzzAroundPointPlan");
}

Plan BuzzAroundShipPlan(Ship*) {
    NOT_YET();
    return std::make_shared<RPlan>("BuzzAroundShipPlan");
}

Plan BuzzAroundShipThenPointPlan(Ship*) {
    NOT_YET();
    return std::make_shared<RPlan>("BuzzAroundShipThenPointPlan");
}

Plan LoiterAroundCurrentLocationPlan() {
    NOT_YET();
    return std::make_shared<RPlan>("LoiterAroundCurrentLocationPlan");
}

Plan OrbitPlan(Ship*) {
    NOT_YET();
    return std::make_shared<RPlan>("Orbit");
}

Plan WaitInOrbitPlan(Ship*) {
    NOT_YET();
    return std::make_shared<RPlan>("WaitInOrbitPlan");
}

Plan WaitInOrbitForEnemyToGetClosePlan(Ship*, double) {
    NOT_YET();
    return std::make_shared<RPlan>("WaitInOrbitForEnemyToGetClosePlan");
}

Plan FleeShipPlan(Ship*, double) {
    NOT_YET();
    return std::make_shared<RPlan>("FleeShipPlan");
}

Plan FleeEnemiesPlan() {
    NOT_YET();
    return std::make_shared<RPlan>("FleeEnemiesPlan");
}

Plan HideBehindPlanetPlan(Ship*) {
    NOT_YET();
    return std::make_shared<RPlan>("HideBehindPlanetPlan");
}

Plan PolarRetreatPlan(Ship*) {
    NOT_YET();
    return std::make_shared<RPlan>("PolarRetreatPlan");
}
