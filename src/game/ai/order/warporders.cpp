#include "game/ai/order/warporders.h"

#include "base/notyet.h"
#include "game/ai/order/contract.h"
#include "game/core/debug.h"

bool orderWarpInDirection(RShipAI* agent, DVector direction) {
    if (!admitOrder(agent)) return false;
    debugPrint("%s given warpinDirection (%f %f %f)\n", nameOf(agent), direction.x, direction.y,
               direction.z);
    agent->SetWarpDirection(direction);
    return true;
}

bool aiWarpToLocationInSameSystem(RShipAI*, DVector) {
    NOT_YET();
    return {};
}

bool orderWarpToPlanetInSameSystem(RShipAI*, int, DVector) {
    NOT_YET();
    return {};
}

bool orderWarpToPlanetInAnotherSystem(RShipAI*, std::string_view, int, DVector) {
    NOT_YET();
    return {};
}

bool orderWarpToPlanetInAnotherQSS(RShipAI*, Location, int, DVector) {
    NOT_YET();
    return {};
}

bool orderWarpToLocationInAnotherSystem(RShipAI*, std::string_view, DVector, DVector) {
    NOT_YET();
    return {};
}

bool orderWarpToLocationInAnotherQSS(RShipAI*, Location, DVector, DVector) {
    NOT_YET();
    return {};
}

bool orderWarpToShip(Ship*, Ship*) {
    NOT_YET();
    return {};
}

bool shipWarpToWhereTargetShipIsWarpingTo(Ship*, Ship*) {
    NOT_YET();
    return {};
}
