#include "game/ai/plan/flyawayplan.h"

#include "base/notyet.h"
#include "game/ai/core/plan.h"

ProcessPtr FlyAwayFromTargetShipProcess(ShipCell, NumberCell, VectorCell, VectorCell, VectorCell) {
    NOT_YET();
    return std::make_unique<RProcess>("FlyAwayFromTargetShipProcess");
}

Plan FlyAwayFromTargetShipPlan(std::string_view, Ship*, double) {
    NOT_YET();
    return std::make_shared<RPlan>("FlyAwayFromTargetShipPlan");
}
