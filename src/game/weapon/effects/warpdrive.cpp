#include "game/weapon/effects/warpdrive.h"

#include "game/ai/order/warporders.h"
#include "game/core/netstate.h"
#include "game/core/peers.h"
#include "game/ship/flight/commands.h"
#include "game/ship/flight/place.h"
#include "game/ship/ship.h"
#include "game/ship/systems/curves.h"
#include "game/world/galaxy/locations.h"
#include "math/dvector.h"

#include <algorithm>
#include <cmath>
#include <optional>

namespace {

// Days for one galaxy unit: at the factors 0 to 8, then from 9.0 to 10 in tenths.
constexpr double warpSpeedTable[] = {365,  365,  3.63, 2.59, 2.16, 1.8,  1.5,  1.2,  0.96, 0.77,
                                     0.73, 0.69, 0.66, 0.63, 0.60, 0.57, 0.54, 0.51, 0.41, 0.01};
constexpr double secondsPerDay = 24 * 60 * 60;
constexpr double pursuitSeconds = 3 * 60 * 60;
constexpr int quadrantSize = 10000, sectorSize = 100, lastSector = 3, lastSystem = 31;

double daysPerUnit(double factor) {
    if (!(factor > -1 && factor < 10)) return std::end(warpSpeedTable)[-1];
    if (factor < 2)
        return warpSpeedTable[2] + (warpSpeedTable[0] - warpSpeedTable[2]) * (2 - factor) / 2;
    const double place = factor < 9 ? factor : std::min(10 * factor - 81, 18.999999999);
    const int row = static_cast<int>(place);
    return std::lerp(warpSpeedTable[row], warpSpeedTable[row + 1], place - row);
}

// Most of the way between two sectors lies outside both.
Location nearestRealCell(const Vector& position) {
    Location cell = locationSplit(position);
    for (size_t axis = 0; axis < 3; ++axis) {
        if (cell.system[axis] <= lastSystem) continue;
        const bool nextIsNearer =
            cell.sector[axis] < lastSector && 2 * cell.system[axis] > lastSystem + sectorSize;
        cell.sector[axis] += nextIsNearer;
        cell.system[axis] = nextIsNearer ? 0 : lastSystem;
    }
    return cell;
}

// Notes that a warping ship is pursued, and ends its flight where it will be in three hours.
// Nothing when it arrives before that.
std::optional<Location> cutFlightShort(Ship* prey) {
    shipSetFlags(prey, true, {}, ShipState2::pursuedInWarp);
    const double reach = warpFactorToSpeed(shipGetWarpSpeed(prey)) * pursuitSeconds;
    DVector way = DVector(prey->warpDestination) - DVector(prey->galaxyPosition);
    if (dvectorNormalize(way) < reach) return {};
    const Location meeting =
        nearestRealCell(vec3dToFloats(DVector(prey->galaxyPosition) + way * reach));
    shipSetWarpDestination(prey, &meeting, 0);
    return meeting;
}

void setCourse(Ship* ship, const Location& location) {
    shipSetWarpDestination(ship, &location, 0);
    shipSetWarpSpeed(ship, warpFactorForDistance(shipGetMoveDistance(ship), pursuitSeconds));
}

bool isWarping(const Ship* ship) { return ship->flags.has(ShipState::warping); }

}  // namespace

double warpFactorToSpeed(double factor) { return 1 / daysPerUnit(factor) / secondsPerDay; }

float warpFactorForDistance(double distance, double seconds) {
    double low = 0, high = 10;
    for (int halving = 0; halving < 8; ++halving) {
        const double middle = (low + high) / 2;
        (warpFactorToSpeed(middle) * seconds > distance ? high : low) = middle;
    }
    return static_cast<float>((low + high) / 2);
}

Vector locationCombine(const Location& location) {
    Vector position;
    for (size_t axis = 0; axis < 3; ++axis)
        position[static_cast<int>(axis)] =
            static_cast<float>(double(quadrantSize) * location.quadrant[axis] +
                               double(sectorSize) * location.sector[axis] + location.system[axis]);
    return position;
}

Location locationSplit(const Vector& position) {
    Location location;
    for (size_t axis = 0; axis < 3; ++axis) {
        double rest = position[static_cast<int>(axis)];
        const auto take = [&rest](int unit) {
            const double count = std::floor(rest / unit);
            rest -= count * unit;
            return std::abs(count) < 1e9 ? static_cast<int>(count) : 0;
        };
        location.quadrant[axis] = take(quadrantSize);
        location.sector[axis] = take(sectorSize);
        location.system[axis] = take(1);
    }
    return location;
}

void shipSetWarpDestination(Ship* ship, const Location* location, int body) {
    if (!location) return ship->destination.reset();
    // The location may be that of the very destination that is replaced.
    ship->warpDestination = locationCombine(*location);
    ship->destination =
        std::make_shared<WarpDestination>(WarpDestination{locationMasked(*location), body});
}

void shipSetWarpDestinationAt(Ship* ship, const Vector& position) {
    const Location location = locationSplit(position);
    shipSetWarpDestination(ship, &location, 0);
}

double shipWarpPowerFor(const Ship* ship, float factor) {
    return ship->warp ? resourcePowerForOutput(ship->warp, factor) : 0;
}

Resource* shipSetWarpSpeed(Ship* ship, float factor) {
    if (ship->warp) ship->warp->warpFactor = factor;
    return ship->warp;
}

float shipMaxWarpFactor(const Ship* ship) { return ship->warp ? 9.9f : 0; }

bool shipWarpTo(Ship* ship, Ship* target) {
    if (!shipIsValid(ship) || !shipIsValid(target)) return false;
    if (isWarping(target)) {
        setCourse(ship, cutFlightShort(target).value_or(target->location));
        return shipWarpToWhereTargetShipIsWarpingTo(ship, target);
    }
    if (spaceIsCurrentLocation(target->location)) return true;
    setCourse(ship, target->location);
    return orderWarpToShip(ship, target);
}

void warpToTarget() {
    if (netGameActive())
        warpToShipNetwork(shipGetPlayer(), shipGetLastWarpedShip());
    else
        shipWarpTo(shipGetPlayer(), shipGetLastWarpedShip());
}

void warpToShipNetwork(Ship* ship, Ship* target) {
    if (shipIsValid(target) && isWarping(target))
        warpToShipRequest(ship, target);
    else
        shipWarpTo(ship, target);
}

void warpToShipRequest(Ship* ship, Ship* target) {
    if (shipIsValid(ship) && shipIsValid(target) && isWarping(target))
        peers().netSendWarpTo(ship, target);
}

void warpFromNetwork(Ship* pursuer, Ship* ship) {
    if (!shipIsValid(ship)) return;
    if (!isWarping(ship) && spaceIsCurrentLocation(ship->location)) return;
    const std::optional<Location> meeting = isWarping(ship) ? cutFlightShort(ship) : std::nullopt;
    peers().netSendWarpDestination(pursuer, meeting.value_or(ship->location));
}

void warpToMeeting(Ship* pursuer, const Location& meeting) {
    setCourse(pursuer, meeting);
    shipWarpToStoredDestination(pursuer);
}
