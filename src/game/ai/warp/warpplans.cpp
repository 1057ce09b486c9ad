#include "game/ai/warp/warpplans.h"

#include "game/ai/warp/destination.h"
#include "game/ai/warp/sequence.h"

namespace {

Plan toPoint(std::string_view name, std::optional<Location> location, DVector point,
             DVector direction) {
    return leafPlan(name, [=](const PlanKit& kit) {
        const WarpCells cells{.direction = VectorCell(direction)};
        return warpTree(kit, cells, SetupWarpToPoint(location, point, cells.destination),
                        AfterWarp::stop);
    });
}

Plan toPlanet(std::string_view name, std::optional<Location> location, int planet, DVector offset,
              DVector direction) {
    return leafPlan(name, [=](const PlanKit& kit) {
        const WarpCells cells{.direction = VectorCell(direction)};
        return warpTree(kit, cells, SetupWarpToPlanet(location, planet, offset, cells.destination),
                        AfterWarp::stop);
    });
}

}  // namespace

Plan WarpToLocationInSameSystemPlan(DVector point) {
    return toPoint("WarpToLocationInSameSystemPlan", {}, point, {});
}

Plan WarpToPlanetInSameSystemPlan(int planet, DVector offset) {
    return toPlanet("WarpToPlanetInSameSystemPlan", {}, planet, offset, {});
}

Plan WarpToLocationInAnotherSystemPlan(Location location, DVector point, DVector direction) {
    return toPoint("WarpToLocationInAnotherSystemPlan", location, point, direction);
}

Plan WarpToPlanetInAnotherSystemPlan(Location location, int planet, DVector offset,
                                     DVector direction) {
    return toPlanet("WarpToPlanetInAnotherSystemPlan", location, planet, offset, direction);
}

Plan WarpToWhereTargetShipIsWarpingToPlan(Ship* target, DVector offset) {
    return leafPlan(
        "WarpToWhereTargetShipIsWarpingToPlan", ShipCell(target),
        [=](const PlanKit& kit) { return warpAfterTarget(kit, offset, AfterWarp::stop); });
}

Plan WarpToWhereTargetShipIsAtPlan(Ship* target, DVector offset) {
    return leafPlan("WarpToWhereTargetShipIsAtPlan", ShipCell(target), [=](const PlanKit& kit) {
        return warpWhereTargetIs(kit, offset, AfterWarp::stop);
    });
}
