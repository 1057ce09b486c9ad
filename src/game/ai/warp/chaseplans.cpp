#include "game/ai/warp/chaseplans.h"

#include "base/notyet.h"
#include "game/ai/core/plan.h"

bool shouldFollowTargetIntoInSystemWarp(Ship*, const Ship*) {
    NOT_YET();
    return {};
}

bool shouldFollowTargetIntoOutOfSystemWarp(Ship*, const Ship*) {
    NOT_YET();
    return {};
}

bool shouldWarpToTargetDuringCombat(Ship*, const Ship*) {
    NOT_YET();
    return {};
}

bool shipWarpAfterTargetDue(Ship*, const Ship*) {
    NOT_YET();
    return {};
}

bool shipFightersOutWhenWarpDue(Ship*, const Ship*) {
    NOT_YET();
    return {};
}

Plan FollowTargetShipDuringInSystemWarpPlan(Ship*) {
    NOT_YET();
    return std::make_shared<RPlan>("FollowTargetShipDuringInSystemWarpPlan");
}

Plan FollowTargetShipDuringOutSystemWarpPlan(Ship*) {
    NOT_YET();
    return std::make_shared<RPlan>("FollowTargetShipDuringOutSystemWarpPlan");
}

Plan WarpToTargetShipDuringCombat(Ship*) {
    NOT_YET();
    return std::make_shared<RPlan>("WarpToTargetShipDuringCombat");
}

Plan WarpToTargetShipDuringCombat(Ship*, DVector) {
    NOT_YET();
    return std::make_shared<RPlan>("WarpToTargetShipDuringCombat");
}

Plan LeaveTerrainBeforeWarpingPlan(Ship*) {
    NOT_YET();
    return std::make_shared<RPlan>("LeaveTerrainBeforeWarpingPlan");
}
