#include "game/ai/warp/destination.h"

#include "base/state.h"
#include "game/ai/motion/bodies.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/ai/process/piloting.h"
#include "game/ai/warp/warpstate.h"
#include "game/core/clock.h"
#include "game/ship/ship.h"
#include "game/weapon/effects/warpdrive.h"
#include "game/world/galaxy/locations.h"
#include "game/world/galaxy/starsystem.h"
#include "math/rotation.h"

#include <unordered_map>

namespace {

struct Arrivals {
    std::unordered_map<uint64_t, Vector> scripted;  // by the ship's serial
};
MissionState<Arrivals> arrivals;

bool staysInSystem(const Ship* ship) {
    return locationMasked(locationSplit(ship->warpDestination)) == ship->location;
}

DVector wayThroughGalaxy(const Ship* ship, const Vector& galaxyPosition) {
    return unitOr(DVector(galaxyPosition - locationCombine(ship->location)), shipAxisZ(ship));
}

// The flight looks for a free place near the point.
DVector setDestination(Ship* ship, Location location, int body, DVector point) {
    shipSetWarpDestination(ship, &location, body);
    const auto scripted = arrivals->scripted.find(ship->serial);
    if (!staysInSystem(ship) && scripted != arrivals->scripted.end())
        point = DVector(scripted->second);
    ship->warpArrival = vec3dToFloats(point);
    return point;
}

DVector setDestinationNear(Ship* ship, const Location& location, const DVector& point,
                           const DVector& offset) {
    const DVector way = location == ship->location
                            ? unitOr(point - shipPosition(ship), shipAxisZ(ship))
                            : wayThroughGalaxy(ship, locationCombine(location));
    const DVector up = vec3dPerpendicularToward(way, shipAxisY(ship));
    return setDestination(ship, location, -1,
                          point + vec3Cross(up, way) * offset.x + up * offset.y + way * offset.z);
}

DVector setDestinationAtShip(Ship* ship, const Ship* target, const DVector& offset) {
    return setDestinationNear(ship, target->location, shipPosition(target), offset);
}

ProcessPtr setupByTarget(const char* name, ShipCell target, VectorCell offset,
                         VectorCell destination,
                         DVector (*set)(Ship*, const Ship*, const DVector&)) {
    return shipProcess(name, {target, offset}, {destination}, [=](const ShipStep& step) {
        if (!target.get()) return Status::failed;
        destination.set(set(step.ship, target.get(), offset.get()));
        return Status::succeeded;
    });
}

bool isSolidBody(const StarSystem* system, int index) {
    return system && system->body(index) && system->body(index)->isShipBacked();
}

}  // namespace

DVector SetWarpDestinationNearTargetShip(Ship* ship, const Ship* target, const DVector& offset) {
    if (!ShipIsWarpingWithDrive(target)) return setDestinationAtShip(ship, target, offset);
    return setDestinationNear(ship, shipLocationAfterWarp(target), DVector(target->warpArrival),
                              offset);
}

ProcessPtr SetupWarpWhereTargetShipWarpingTo(ShipCell target, VectorCell offset,
                                             VectorCell destination) {
    return setupByTarget("SetupWarpWhereTargetShipWarpingTo", target, offset, destination,
                         SetWarpDestinationNearTargetShip);
}

ProcessPtr SetupWarpWhereTargetShipAt(ShipCell target, VectorCell offset, VectorCell destination) {
    return setupByTarget("SetupWarpWhereTargetShipAt", target, offset, destination,
                         setDestinationAtShip);
}

ProcessPtr SetupWarpToPoint(std::optional<Location> location, DVector point,
                            VectorCell destination) {
    return shipProcess("SetupWarpToPoint", {}, {destination}, [=](const ShipStep& step) {
        destination.set(
            setDestination(step.ship, location.value_or(step.ship->location), -1, point));
        return Status::succeeded;
    });
}

ProcessPtr SetupWarpToPlanet(std::optional<Location> location, int planet, DVector offset,
                             VectorCell destination) {
    return shipProcess("SetupWarpToPlanet", {}, {destination}, [=](const ShipStep& step) {
        const Location there = location.value_or(step.ship->location);
        const StarSystem* system = systemRecordAt(locationMasked(there));
        int body = planet;
        if (!isSolidBody(system, body)) {
            if (!location) return Status::failed;
            body = GetNumberOfOutermostPlanetInSystem(locationMasked(there));
        }
        const auto place = systemBodyPositionAndSpin(system, body, clockGetExactStarDate());
        destination.set(setDestination(step.ship, there, body,
                                       place ? place->position + place->spin * offset : offset));
        return Status::succeeded;
    });
}

ProcessPtr SucceedIfDestinationInSameSystem_ElseFail() {
    return shipProcess(
        "SucceedIfDestinationInSameSystem_ElseFail", {}, {},
        [](const ShipStep& step) { return succeedElseFail(staysInSystem(step.ship)); });
}

DVector shipWarpGoal(const Ship* ship, const DVector& destination) {
    constexpr double farOut = 1e7;
    if (staysInSystem(ship)) return destination;
    return shipPosition(ship) + wayThroughGalaxy(ship, ship->warpDestination) * farOut;
}

Ship* shipWarpDestinationBody(const Ship* ship) {
    const StarSystem* system = shipWarpDestinationSystem(ship);
    const SystemBody* body = system ? system->body(ship->destination->body) : nullptr;
    return body ? body->ship.get() : nullptr;
}

void shipSetWarpArrival(Ship* ship, const Vector& point) {
    arrivals->scripted[ship->serial] = ship->warpArrival = point;
}

std::optional<DVector> shipTakeScriptedWarpArrival(const Ship* ship) {
    const auto taken = arrivals->scripted.extract(ship->serial);
    return taken ? std::optional(DVector(taken.mapped())) : std::nullopt;
}
