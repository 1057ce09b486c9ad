#include "game/ai/warp/warpstate.h"

#include "game/ai/motion/shipgeometry.h"
#include "game/ship/flight/commands.h"
#include "game/ship/ship.h"
#include "game/weapon/effects/warpdrive.h"
#include "game/world/galaxy/locations.h"

namespace {

bool isUnderWay(const Ship* ship) {
    return shipIsValid(ship) && (ship->flags.hasAny({ShipState::warping, ShipState::warpLeaving}) ||
                                 ship->flags2.has(ShipState2::aiTickOnly));
}

}  // namespace

bool ShipIsWarping(const Ship* ship) {
    return isUnderWay(ship) || (shipIsValid(ship) && ship->flags.has(ShipState::warpEntering));
}

bool ShipIsWarpingWithDrive(const Ship* ship) {
    return isUnderWay(ship) && resourceIsOnline(ship->warp);
}

bool ShipIsWarpingWithDriveNarrow(const Ship* ship) {
    return ShipIsWarpingWithDrive(ship) && ship->flags.has(ShipState::warping);
}

Location shipLocationAfterWarp(const Ship* ship) {
    return isUnderWay(ship) ? locationMasked(locationSplit(ship->warpDestination)) : ship->location;
}

bool shipWarpsTo(const Ship* ship, const Location& location) {
    return isUnderWay(ship) && shipLocationAfterWarp(ship) == location;
}

bool ShipInSameOrDestinationSystem(const Ship* ship, const Ship* other) {
    return shipIsValid(ship) && shipIsValid(other) &&
           (ship->location == other->location || shipWarpsTo(other, ship->location));
}

bool ShipWarpingOutOfOurSystem(const Ship* ship, const Ship* other) {
    return isUnderWay(other) && other->location == ship->location &&
           !shipWarpsTo(other, ship->location);
}

double DistanceToShipsWarpArrival(const Ship* ship, const Ship* other) {
    if (!shipWarpsTo(other, ship->location)) return -1;
    return vec3dLength(DVector(other->warpArrival) - shipPosition(ship));
}

float InterSystemWarpTime(const Ship* ship, const Location& destination, float factor) {
    const DVector way(locationCombine(destination) - locationCombine(ship->location));
    return float(vec3dLength(way) / warpFactorToSpeed(factor));
}
