#include "game/ai/warp/warpstate.h"

#include "game/ship/ship.h"

bool ShipIsWarping(const Ship* ship) { return ship && ship->flags.hasAny(shipWarpStates); }

bool ShipIsWarpingWithDrive(const Ship* ship) {
    return ShipIsWarping(ship) && resourceIsOnline(ship->warp);
}

bool ShipIsWarpingWithDriveNarrow(const Ship* ship) {
    return ShipIsWarpingWithDrive(ship) &&
           ship->flags.hasAny({ShipState::warping, ShipState::warpLeaving});
}
