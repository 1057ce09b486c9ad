#include "game/ai/order/motionorders.h"

#include "base/text.h"
#include "game/ai/fight/terrainplans.h"
#include "game/ai/motion/bodies.h"
#include "game/ai/motion/emergency.h"
#include "game/ai/motion/limits.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/ai/order/contract.h"
#include "game/ai/plan/followplans.h"
#include "game/ai/plan/orbitplans.h"
#include "game/ai/plan/stopplans.h"
#include "game/ai/plan/travelplans.h"
#include "game/ai/warp/wingmanwarp.h"
#include "game/core/debug.h"
#include "game/ship/flight/commands.h"
#include "game/ship/flight/target.h"
#include "game/ship/ship.h"
#include "game/world/galaxy/starsystem.h"

#include <algorithm>

namespace {

constexpr double emergencyDelay = 0.01, orderedBreakdownTime = 20;
constexpr double orderedOrbitPeriod = 5000, orderedSpinPeriod = 2000;

// In the leader's frame, in units of twice the two radii.
struct FormationSlot {
    std::string_view word;
    DVector offset;
};
constexpr FormationSlot formation[] = {
    {"tl", {-1, 1, 0}},  {"tlf", {-0.7, 0.7, 2}},  {"tla", {-1, 1, -2}},
    {"t", {0, 1, 0}},    {"tf", {0, 1, 2}},        {"ta", {0, 1, -2}},
    {"tr", {1, 1, 0}},   {"trf", {0.7, 0.7, 2}},   {"tra", {1, 1, -2}},
    {"l", {-1, 0, 0}},   {"lf", {-1, 0, 2}},       {"la", {-1, 0, -2}},
    {"r", {1, 0, 0}},    {"rf", {1, 0, 2}},        {"ra", {1, 0, -2}},
    {"bl", {-1, -1, 0}}, {"blf", {-0.7, -0.7, 2}}, {"bla", {-1, -1, -2}},
    {"b", {0, -1, 0}},   {"bf", {0, -1, 2}},       {"ba", {0, -1, -2}},
    {"br", {1, -1, 0}},  {"brf", {0.7, -0.7, 2}},  {"bra", {1, -1, -2}},
};

double bothRadii(const RShipAI* agent, const Ship* other) {
    return double(agent->ship->radius) + other->radius;
}

Orbit flatCircle(double radius) {
    return {{1, 0, 0}, {0, 0, 1}, radius, radius, 0, orderedOrbitPeriod};
}

Orbit orbitFromAngles(double majorAngle, double minorAngle, double major, double minor,
                      double startAngle, double period) {
    return {{-std::sin(majorAngle), 0, std::cos(majorAngle)},
            {std::cos(minorAngle), -std::sin(minorAngle), 0},
            major,
            minor,
            startAngle,
            period};
}

}  // namespace

bool shipGoTo(Ship* ship, Vector point) {
    RShipAI* agent = agentForOrder(ship);
    if (!admitOrder(agent)) return false;
    debugPrint("%s ordered to goto (%10.1f %10.1f %10.1f)\n", nameOf(agent), point.x, point.y,
               point.z);
    return giveOrder(agent, GoToPlan(DVector(point)));
}

bool orderGoTo(RShipAI* agent, DVector point) {
    return admitOrder(agent) && shipGoTo(agent->ship, vec3dToFloats(point));
}

bool orderGoToAvoidingEnemies(RShipAI* agent, DVector point) {
    if (!admitOrder(agent)) return false;
    debugPrint("%s ordered to goto (%10.1f %10.1f %10.1f) while avoiding enemies\n", nameOf(agent),
               point.x, point.y, point.z);
    return giveOrder(agent, GoToPtAvoidingEnemiesPlan(point));
}

bool orderFlyInDirection(RShipAI* agent, DVector direction, double speed) {
    if (!admitOrder(agent)) return false;
    debugPrint("%s ordered to fly in direction (%7.3f %7.3f %7.3f) at speed %7.1f\n", nameOf(agent),
               direction.x, direction.y, direction.z, speed);
    agent->mode.clear(AgentMode::attackOrder);
    return giveOrder(agent, FlyInDirectionPlan(direction, speed));
}

bool shipOrderFlyInDirection(Ship* ship, Vector direction, float speed) {
    RShipAI* agent = agentForOrder(ship);
    const DVector way(direction);
    return agent && orderFlyInDirection(
                        agent, vec3Normalized(way == DVector() ? shipAxisZ(ship) : way), speed);
}

bool orderFlyToShipThenAIOff(RShipAI* agent, Ship* other) {
    if (!admitOrderAbout(agent, other, "%s ordered to fly to %s then turn AI off\n", Self::allowed))
        return false;
    agent->mode.clear(AgentMode::attackOrder);
    return giveOrder(agent, FlyToShipThenAIOffPlan(other));
}

bool orderLeaveTerrain(RShipAI* agent, std::string_view terrain) {
    if (!admitOrder(agent)) return false;
    const std::string name(terrain);
    debugPrint("%s ordered to leave terrain %s.\n", nameOf(agent), name.c_str());
    const SystemBody* body = systemFindBodyByName(shipStarSystemRecord(agent->ship), name);
    if (!body) {
        debugPrint("Terrain %s not found - LeaveTerrain command for %s ignored.\n", name.c_str(),
                   nameOf(agent));
        return false;
    }
    if (body->type == BodyType::belt || body->type == BodyType::shell)
        return giveOrder(agent, LeaveTerrainPlan(body));
    debugPrint("Terrain %s type not supported - LeaveTerrain command for %s ignored.\n",
               name.c_str(), nameOf(agent));
    agent->switchOn();
    return true;
}

bool orderBuzzAroundPoint(RShipAI* agent, DVector point) {
    if (!admitOrder(agent)) return false;
    debugPrint("%s ordered to buzz around point (%8.1f %8.1f %8.1f)\n", nameOf(agent), point.x,
               point.y, point.z);
    agent->mode.clear(AgentMode::attackOrder);
    return giveOrder(agent, BuzzAroundPointPlan(point));
}

bool orderBuzzAroundCurrentLocation(RShipAI* agent) {
    if (!admitOrder(agent)) return false;
    const DVector here = shipPosition(agent->ship);
    debugPrint("%s ordered to buzz around current location (%8.1f %8.1f %8.1f)\n", nameOf(agent),
               here.x, here.y, here.z);
    agent->mode.clear(AgentMode::attackOrder);
    return giveOrder(agent, BuzzAroundPointPlan(here));
}

bool orderBuzzAroundShip(RShipAI* agent, Ship* other) {
    if (!admitOrderAbout(agent, other, "%s ordered to buzz around %s\n")) return false;
    agent->mode.clear(AgentMode::attackOrder);
    return giveOrder(agent, BuzzAroundShipThenPointPlan(other));
}

bool orderFollow(RShipAI* agent, Ship* other) {
    if (!admitOrderAbout(agent, other, "%s ordered to follow %s\n")) return false;
    agent->mode.clear(AgentMode::attackOrder);
    const double radii = bothRadii(agent, other);
    return giveOrder(agent, FollowShipEvenIntoWarpPlan(other, radii + 1000, radii + 2000));
}

bool shipOrderFollow(Ship* ship, Ship* other) {
    return shipIsValid(other) && orderFollow(agentForOrder(ship), other);
}

bool orderFollowAtOffset(RShipAI* agent, Ship* leader, DVector offset) {
    if (!admitOrderAbout(agent, leader)) return false;
    debugPrint("%s ordered to follow %s at location (%8.1f %8.1f %8.1f)\n", nameOf(agent),
               nameOf(leader), offset.x, offset.y, offset.z);
    return giveOrder(agent, FollowShipPlan2(leader, offset));
}

std::optional<DVector> formationOffset(std::string_view position) {
    for (const FormationSlot& slot : formation)
        if (textEqualNoCase(slot.word, position)) return slot.offset;
    return {};
}

bool orderFollowAtFormationPosition(RShipAI* agent, Ship* leader, std::string_view position) {
    const auto offset = formationOffset(position);
    if (!admitOrderAbout(agent, leader) || !offset) return false;
    debugPrint("%s ordered to follow %s at location %.*s\n", nameOf(agent), nameOf(leader),
               int(position.size()), position.data());
    return giveOrder(agent, FollowShipPlan2(leader, *offset * (2 * bothRadii(agent, leader))));
}

bool orderProbeFollowShip(RShipAI* agent, Ship* other, double speed) {
    if (!admitOrderAbout(agent, other, "%s ordered to follow %s\n")) return false;
    return giveOrder(agent, ProbeFollowShipPlan(other, speed));
}

bool shipOrderProbeFollowShip(Ship* probe, Ship* other, double speed) {
    return shipIsValid(other) && orderProbeFollowShip(agentForOrder(probe), other, speed);
}

bool orderXFollow(RShipAI* agent, Ship* other, double behind, double side) {
    const char* text = behind == 0 && side == 0 ? "%s ordered to be at same place as %s\n"
                                                : "%s ordered to xfollow %s\n";
    if (!admitOrderAbout(agent, other, text)) return false;
    agent->mode.clear(AgentMode::attackOrder);
    return giveOrder(agent, XFollowPlan(other, behind, side));
}

bool orderOrbit(RShipAI* agent, Ship* centre) {
    if (!admitOrderAbout(agent, centre, "%s ordered to orbit %s\n")) return false;
    return giveOrder(agent, OrbitPlan(centre));
}

bool orderShipOrbitShip(RShipAI* agent, Ship* centre) {
    if (!admitOrderAbout(agent, centre, "%s ordered to orbit %s\n")) return false;
    const Orbit orbit = flatCircle(SafeDistanceFromShip(agent->ship, centre));
    return giveOrder(agent, ShipOrbitShipPlan(centre, orbit, {{0, 1, 0}, orderedSpinPeriod}));
}

bool orderShipOrbitAndFaceShip(RShipAI* agent, Ship* centre) {
    if (agent && !centre) centre = shipTargetShip(agent->ship);
    if (!admitOrderAbout(agent, centre, "%s ordered to orbit %s\n")) return false;
    const Orbit orbit = flatCircle(2 * SafeDistanceFromShip(agent->ship, centre));
    return giveOrder(agent, ShipOrbitAndFaceShipPlan(centre, orbit));
}

bool shipOrderShipOrbitShip(Ship* ship, Ship* centre, double majorAngle, double minorAngle,
                            double major, double minor, double startAngle, double period,
                            double spinAngle, double spinPeriod) {
    RShipAI* agent = shipIsValid(centre) ? agentForOrder(ship) : nullptr;
    if (!admitOrderAbout(agent, centre)) return false;
    const Orbit orbit = orbitFromAngles(majorAngle, minorAngle, major, minor, startAngle, period);
    const Spin spin{{0, std::cos(spinAngle), std::sin(spinAngle)}, spinPeriod};
    return giveOrder(agent, ShipOrbitShipPlan(centre, orbit, spin));
}

bool shipOrderShipOrbitAndFaceShip(Ship* ship, Ship* centre, double majorAngle, double minorAngle,
                                   double major, double minor, double startAngle, double period) {
    RShipAI* agent = shipIsValid(centre) ? agentForOrder(ship) : nullptr;
    if (!admitOrderAbout(agent, centre)) return false;
    const Orbit orbit = orbitFromAngles(majorAngle, minorAngle, major, minor, startAngle, period);
    return giveOrder(agent, ShipOrbitAndFaceShipPlan(centre, orbit));
}

bool orderStop(RShipAI* agent) {
    if (!admitOrder(agent, "%s ordered to stop\n")) return false;
    return giveOrder(agent, StopPlan());
}

bool orderStopThenAIOff(RShipAI* agent) {
    if (!admitOrder(agent, "%s ordered to stop then turn AI off\n")) return false;
    return giveOrder(agent, StopThenAIOffPlan());
}

bool orderStopAndFace(RShipAI* agent, Ship* other) {
    if (!admitOrderAbout(agent, other, "%s ordered to stop and face %s\n")) return false;
    return giveOrder(agent, StopAndFacePlan(other));
}

bool orderCoastThenStop(RShipAI* agent) {
    if (!admitOrder(agent, "%s ordered to coast and then stop\n")) return false;
    agent->mode.clear(AgentMode::attackOrder);
    return giveOrder(agent, CoastThenStopPlan(3));
}

bool orderXStop(RShipAI* agent) {
    if (!admitOrder(agent, "%s ordered to immediate stop\n")) return false;
    agent->mode.clear(AgentMode::attackOrder);
    return giveOrder(agent, XStopPlan());
}

bool orderBreakdown(RShipAI* agent) {
    if (!admitOrder(agent, "%s ordered to breakdown \n")) return false;
    shipBreakdownFor(agent->ship, orderedBreakdownTime);
    return true;
}

RShipAI* shipSetEmergencyStop(Ship* ship, double seconds) {
    RShipAI* agent = agentForOrder(ship);
    if (agent) agent->emergencyStopCountdown = seconds;
    return agent;
}

bool orderEmergencyStop(RShipAI* agent) {
    return admitOrder(agent, "%s ordered to attempt emergency stop\n") &&
           shipSetEmergencyStop(agent->ship, emergencyDelay);
}

bool shipEmergencyReverse(Ship* ship) {
    RShipAI* agent = agentForOrder(ship);
    if (!agent) return false;
    agent->emergencyReverseCountdown = emergencyDelay;
    const double reversed = std::max(-shipVelocityInShipFrame(ship).z, shipMaxReverseSpeed(ship));
    agent->reverseSpeed = std::min<double>(reversed, shipGetMaxImpulseSpeed(ship));
    return true;
}

bool orderEmergencyReverse(RShipAI* agent) {
    return admitOrder(agent, "%s ordered to attempt emergency reverse \n") &&
           shipEmergencyReverse(agent->ship);
}
