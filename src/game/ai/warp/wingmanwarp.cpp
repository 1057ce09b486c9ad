#include "game/ai/warp/wingmanwarp.h"

#include "base/notyet.h"
#include "game/ai/core/plan.h"

Plan WingmanLeaveTerrainBeforeWarpingPlan() {
    NOT_YET();
    return std::make_shared<RPlan>("WingmanLeaveTerrainBeforeWarpingPlan");
}

Plan WingmanInSystemWarpToBossPlan() {
    NOT_YET();
    return std::make_shared<RPlan>("WingmanInSystemWarpToBossPlan");
}

Plan WingmanWarpToWhereBossIsWarpingToPlan() {
    NOT_YET();
    return std::make_shared<RPlan>("WingmanWarpToWhereBossIsWarpingToPlan");
}

Plan WingmanWarpToMotherShipInAnotherSystem() {
    NOT_YET();
    return std::make_shared<RPlan>("WingmanWarpToMotherShipInAnotherSystem");
}

bool wingmanWarpDue(Ship*) {
    NOT_YET();
    return {};
}

ProcessPtr SucceedWhenWingmanWarpDue() {
    NOT_YET();
    return std::make_unique<RProcess>("SucceedWhenWingmanWarpDue");
}

ProcessPtr WatchForWingmanBossDoingOutOfSystemWarp() {
    NOT_YET();
    return std::make_unique<RProcess>("WatchForWingmanBossDoingOutOfSystemWarp");
}
