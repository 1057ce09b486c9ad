#include "game/ai/order/warporders.h"

#include "game/ai/motion/bodies.h"
#include "game/ai/motion/queries.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/ai/order/contract.h"
#include "game/ai/order/motionorders.h"
#include "game/ai/warp/clearpoint.h"
#include "game/ai/warp/warpplans.h"
#include "game/ai/warp/warpstate.h"
#include "game/core/debug.h"
#include "game/ship/flight/target.h"
#include "game/ship/ship.h"
#include "game/weapon/effects/warpdrive.h"
#include "game/world/galaxy/locations.h"
#include "game/world/galaxy/starsystem.h"
#include "game/world/gascloud.h"
#include "math/orbits.h"

#include <algorithm>

namespace {

constexpr double shortestWarp = 50000, nebulaMargin = 1e6;

// The text takes the arguments, and then the ship's name.
template <class... Arguments>
bool admitWarp(const RShipAI* agent, const char* whileWarping, Arguments... arguments) {
    if (!admitOrder(agent)) return false;
    if (!ShipIsWarpingWithDrive(agent->ship)) return true;
    debugPrint(whileWarping, arguments..., nameOf(agent));
    return false;
}

std::optional<Location> findSystem(const RShipAI* agent, const std::string& name) {
    const auto location = spaceGetPositionByName(name);
    if (!location)
        debugPrint("%s can't warp to system %s - system not found!\n", nameOf(agent), name.c_str());
    return location;
}

int orOutermost(const Location& location, int planet) {
    return planet < 0 ? GetNumberOfOutermostPlanetInSystem(location) : planet;
}

DVector arrivalOffset(const Ship* ship, const Location& location, int planet) {
    return {0, 0, -DistanceFromPlanetCenterToWarpTo(ship, location, planet)};
}

double arrivalDistance(const Ship* ship, const Ship* target) {
    return double(ship->radius) + target->radius + warpArrivalGap;
}

bool warpToBelt(RShipAI* agent, const SystemBody& belt) {
    const SystemBody* parent = belt.parent;
    if (!parent || !parent->isShipBacked() || !parent->ship) return false;
    const Ship* planet = parent->ship.get();
    return aiWarpToLocationInSameSystem(
        agent, PlanetApproachPoint(shipPosition(agent->ship), shipPosition(planet),
                                   shipAxisY(planet), belt.belt.innerRadius, belt.belt.outerRadius,
                                   belt.belt.height, warpArrivalGap));
}

// Only the cloud of the player's system is known.
bool warpToNebula(RShipAI* agent, const SystemBody& nebula) {
    const Object3D* cloud = atmosphereGetObject();
    if (!cloud || !spaceIsCurrentLocation(agent->ship->location)) return false;
    const double hollow = atmosphereDepthAtCamera();
    const double way = hollow + std::min(nebulaMargin, (cloud->radius - hollow) / 2);
    const DVector point = DVector(cloud->position) + DVector(cloud->orientation.column(2)) * way;
    debugPrint("Want to warp %s to location (%f %f %f) near nebula %s\n", nameOf(agent), point.x,
               point.y, point.z, nebula.name.c_str());
    return aiWarpToLocationInSameSystem(agent, point);
}

}  // namespace

bool orderWarpInDirection(RShipAI* agent, DVector direction) {
    if (!admitOrder(agent)) return false;
    debugPrint("%s given warpinDirection (%f %f %f)\n", nameOf(agent), direction.x, direction.y,
               direction.z);
    agent->SetWarpDirection(direction);
    return true;
}

DVector shipGetWarpDestination(const RShipAI* agent) {
    return agent ? agent->warpDirection : DVector();
}

// --- Within the system

bool aiWarpToLocationInSameSystem(RShipAI* agent, DVector point) {
    if (!admitWarp(agent,
                   "Warp to location (%8.0f %8.0f %8.0f) in current system ignored for %s since "
                   "already warping!\n",
                   point.x, point.y, point.z))
        return false;
    debugPrint("%s ordered to warp to (%8.0f %8.0f %8.0f) in current system!\n", nameOf(agent),
               point.x, point.y, point.z);
    return giveOrder(agent,
                     WarpToLocationInSameSystemPlan(FindClearWarpPoint(agent->ship, point, 0, 0)));
}

bool shipWarpToLocationInSameSystem(Ship* ship, Vector point) {
    return aiWarpToLocationInSameSystem(agentForOrder(ship), DVector(point));
}

bool orderWarpToPlanetInSameSystem(RShipAI* agent, int planet, DVector offset) {
    if (!admitWarp(agent, "In-system warp to planet %d ignored for %s since already warping!\n",
                   planet))
        return false;
    debugPrint("%s ordered to warp to planet %d in current system!\n", nameOf(agent), planet);
    return giveOrder(agent, WarpToPlanetInSameSystemPlan(planet, offset));
}

bool WarpToPlanetInSameSystem(Ship* ship, int index) {
    RShipAI* agent = agentForOrder(ship);
    if (!agent) return false;
    if (ShipIsWarpingWithDrive(ship)) {
        debugPrint("WarpToPlanetInSameSystem ignored for %s since its already warping\n",
                   nameOf(ship));
        return false;
    }
    index = orOutermost(ship->location, index);
    const StarSystem* system = shipCurrentStarSystem(ship);
    const SystemBody* body = system ? system->body(index) : nullptr;
    if (!body || body->type == BodyType::unknown) return false;
    if (body->isShipBacked())
        return orderWarpToPlanetInSameSystem(agent, index,
                                             arrivalOffset(ship, ship->location, index));
    if (body->type == BodyType::belt) return warpToBelt(agent, *body);
    return body->type == BodyType::nebula && warpToNebula(agent, *body);
}

bool orderWarpToDistanceFrom(Ship* ship) {
    RShipAI* agent = agentForOrder(ship);
    const Ship* target = agent ? shipTargetShip(ship) : nullptr;
    if (!target || ShipIsWarpingWithDrive(ship)) return false;
    if (target->flags2.has(ShipState2::celestialBody)) {
        const int index = bodyIndexInSystem(target);
        return index >= 0 && WarpToPlanetInSameSystem(ship, index);
    }
    const DVector place = shipPosition(target);
    const DVector point = FindClearWarpPoint(ship, place, arrivalDistance(ship, target), 0);
    debugPrint("%s to warp to distance %f from %s at (%f %f %f)\n", nameOf(ship),
               vec3dLength(point - place), nameOf(target), point.x, point.y, point.z);
    return aiWarpToLocationInSameSystem(agent, point);
}

// --- To another system

bool orderWarpToPlanetInSystem(RShipAI* agent, std::string_view system, int planet) {
    const auto location = admitOrder(agent) ? findSystem(agent, std::string(system)) : std::nullopt;
    if (!location) return false;
    planet = orOutermost(*location, planet);
    if (planet < 0) return shipWarpToLocationInSystem(agent->ship, *location, {});
    return orderWarpToPlanetInAnotherSystem(agent, system, planet,
                                            arrivalOffset(agent->ship, *location, planet));
}

bool shipWarpToPlanetInSystem(Ship* ship, Location location, int planet) {
    RShipAI* agent = agentForOrder(ship);
    if (!agent) return false;
    planet = orOutermost(location, planet);
    if (planet < 0) return shipWarpToLocationInSystem(ship, location, {});
    return aiWarpToPlanetInAnotherSystem(agent, location, planet,
                                         arrivalOffset(ship, location, planet));
}

bool orderWarpToPlanetInAnotherSystem(RShipAI* agent, std::string_view system, int planet,
                                      DVector offset) {
    const std::string name(system);
    const auto location = findSystem(agent, name);
    if (!location || !admitWarp(agent, "Warp to system %s ignored for %s since already warping!\n",
                                name.c_str()))
        return false;
    debugPrint("%s ordered to warp to planet %d in system %s!\n", nameOf(agent), planet,
               name.c_str());
    return giveOrder(
        agent, WarpToPlanetInAnotherSystemPlan(*location, planet, offset, agent->warpDirection));
}

bool orderWarpToPlanetInAnotherQSS(RShipAI* agent, Location location, int planet, DVector offset) {
    return aiWarpToPlanetInAnotherSystem(agent, location, planet, offset);
}

bool aiWarpToPlanetInAnotherSystem(RShipAI* agent, Location location, int planet, DVector offset) {
    if (!admitWarp(agent, "Warp to system ignored for %s since already warping!\n")) return false;
    debugPrint("%s ordered to warp to planet %d!\n", nameOf(agent), planet);
    return giveOrder(
        agent, WarpToPlanetInAnotherSystemPlan(location, planet, offset, agent->warpDirection));
}

bool orderWarpToLocationInAnotherSystem(RShipAI* agent, std::string_view system, DVector point,
                                        DVector direction) {
    const std::string name(system);
    const auto location = findSystem(agent, name);
    if (!location ||
        !admitWarp(agent, "Warp to location in system %s ignored for %s since already warping!\n",
                   name.c_str()))
        return false;
    debugPrint("%s ordered to warp to location (%8.1f %8.1f %8.1f) in system %s!\n", nameOf(agent),
               point.x, point.y, point.z, name.c_str());
    return giveOrder(agent, WarpToLocationInAnotherSystemPlan(*location, point, direction));
}

bool orderWarpToLocationInAnotherQSS(RShipAI* agent, Location location, DVector point,
                                     DVector direction) {
    return aiWarpToLocationInAnotherSystem(agent, location, point, direction);
}

bool aiWarpToLocationInAnotherSystem(RShipAI* agent, Location location, DVector point,
                                     DVector direction) {
    if (!admitWarp(agent, "Warp to system ignored for %s since already warping!\n")) return false;
    debugPrint("%s ordered to warp to location (%8.1f %8.1f %8.1f) in another system!\n",
               nameOf(agent), point.x, point.y, point.z);
    return giveOrder(agent, WarpToLocationInAnotherSystemPlan(location, point, direction));
}

bool shipWarpToLocationInSystem(Ship* ship, Location location, Vector point) {
    RShipAI* agent = agentForOrder(ship);
    return aiWarpToLocationInAnotherSystem(agent, location, DVector(point),
                                           shipGetWarpDestination(agent));
}

// --- Wherever that is

bool shipWarpToStoredDestination(Ship* ship) {
    if (!shipIsValid(ship) || !ship->destination) return false;
    const auto [location, body] = *ship->destination;
    if (locationsEqual(location, ship->location)) return WarpToPlanetInSameSystem(ship, body);
    return shipWarpToPlanetInSystem(ship, location, body);
}

bool orderWarpToShip(Ship* ship, Ship* target) {
    RShipAI* agent = agentForOrder(ship);
    if (!admitOrderAbout(agent, target)) return false;
    DVector way = shipPosition(target) - shipPosition(ship);
    const double distance = dvectorNormalize(way);
    if (distance == 0) way = shipAxisZ(ship);  // in two systems they may have the same coordinates
    const DVector point = shipPosition(target) - way * arrivalDistance(ship, target);
    if (!shipsInSamePlace(ship, target)) {
        debugPrint("%s ordered to warp to %s (in another system)\n", nameOf(ship), nameOf(target));
        return aiWarpToLocationInAnotherSystem(agent, target->location, point,
                                               agent->warpDirection);
    }
    if (distance > shortestWarp) {
        debugPrint("%s ordered to warp to %s (in same system)\n", nameOf(ship), nameOf(target));
        return aiWarpToLocationInSameSystem(agent, point);
    }
    debugPrint("%s ordered to warp to %s but distance (%f) too small.\n", nameOf(ship),
               nameOf(target), distance);
    return shipGoTo(ship, vec3dToFloats(point));
}

bool shipWarpToWhereTargetShipIsWarpingTo(Ship* ship, Ship* target) {
    if (shipIsGoneOrHulked(ship) || shipIsGoneOrHulked(target)) return false;
    RShipAI* agent = agentForOrder(ship);
    return admitOrderAbout(agent, target) &&
           giveOrder(agent, WarpToWhereTargetShipIsWarpingToPlan(
                                target, {0, 0, -arrivalDistance(ship, target)}));
}
