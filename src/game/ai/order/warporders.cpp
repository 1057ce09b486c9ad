#include "game/ai/order/warporders.h"

#include "base/notyet.h"

bool orderWarpToShip(Ship*, Ship*) {
    NOT_YET();
    return {};
}

bool shipWarpToWhereTargetShipIsWarpingTo(Ship*, Ship*) {
    NOT_YET();
    return {};
}
