#include "game/shell/console/procedures.h"

#include "base/text.h"
#include "game/ai/fight/cloakattack.h"
#include "game/ai/fight/terrainplans.h"
#include "game/ai/gunnery/placing.h"
#include "game/ai/motion/bodies.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/ai/order/cameraorders.h"
#include "game/ai/order/combatorders.h"
#include "game/ai/order/contract.h"
#include "game/ai/order/lookup.h"
#include "game/ai/order/motionorders.h"
#include "game/ai/order/placement.h"
#include "game/ai/order/warporders.h"
#include "game/ai/plan/boardingplans.h"
#include "game/ai/plan/flyawayplan.h"
#include "game/core/debug.h"
#include "game/core/teams.h"
#include "game/shell/design/painttool.h"
#include "game/ship/flight/target.h"
#include "game/ship/life/crewreport.h"
#include "game/ship/life/player.h"
#include "game/ship/life/services.h"
#include "game/ship/ship.h"
#include "game/ship/shipload.h"
#include "game/weapon/attackinfo.h"
#include "game/world/galaxy/starsystem.h"

#include <algorithm>
#include <numbers>

namespace {

using enum LineIs;

constexpr double subtargetStandOff = 3000;
constexpr std::string_view trialClass = "vcru", trialSystem = "Kelmarr";

// The status lines are numbered through, station by station.
struct StationLines {
    const char* prefix;
    int count;
    CrewRole speaker = crewHelm;
};
constexpr StationLines stationLines[] = {
    {"eng", 5, crewEngineer},
    {"helm", 7},
    {"comm", 1},
    {"secu", 15},
    {"med", 5},
    {"sci", 3},
    {"weap", 4},
    {"comp", 4},
};

std::optional<DVector> pointOfSystem(const Ship* ship, const Resource* system) {
    for (const AttackInfo& from : shipGetAttackInfo(ship))
        for (const RTargetInfo& spot : from.targets) {
            if (spot.IsGone(ship) || !spot.Contains(ship, system)) continue;
            if (const auto point = spot.FindWorldCoords(ship)) return point;
        }
    return {};
}

LineIs attackTargetBy(RShipAI* agent, Plan (*makePlan)(Ship*)) {
    Ship* target = shipTargetShip(agent->ship);
    if (!target) return left;
    agent->SetTarget(target);
    giveOrderAgainst(agent, target, makePlan(target));
    return taken;
}

// The work gets the belt or shell, and the ship of the body that it surrounds.
template <class Work>
LineIs withTerrain(const RShipAI* agent, std::string_view name, Work work) {
    const SystemBody* body = systemFindBodyByName(shipStarSystemRecord(agent->ship), name);
    if (!body) return taken;
    const Ship* centre = body->parent ? body->parent->ship.get() : nullptr;
    if (!centre || !shipsInSamePlace(agent->ship, centre)) return left;
    return work(*body, centre);
}

LineIs relateTeams(const ConsoleLine& line, const std::string& name,
                   const std::string& abbreviation, TeamRelation relation, int lowestTeam) {
    const std::string_view word = line.commandWord();
    if (!textStartsNoCase(word, name) && !textStartsNoCase(word, abbreviation)) return left;
    const auto relate = [&](int team, int other) {
        if (team == other || std::min(team, other) < lowestTeam) return false;
        teamSetRelationship(team, other, relation);
        teamSetRelationship(other, team, relation);
        return true;
    };

    TypedValues named(line.text, " " + abbreviation + " %d ");
    if (!named.isComplete()) named = TypedValues(line.text, " " + abbreviation + " %s ");
    Ship* other = nullptr;
    named.read(other);
    if (other && relate(line.ship->team, other->team)) return taken;

    for (const std::string& spelling : {name, abbreviation}) {
        TypedValues pair(line.text, " " + spelling + " %d %d ");
        int first = 0, second = 0;
        pair.read(first);
        pair.read(second);
        if (pair.isComplete()) relate(first, second);
    }
    return taken;
}

void sendOnTrial(Ship* ship, double x, double headingX) {
    shipSetPositionAndStop(ship, {x, 0, 0});
    shipPointAxis2Toward(ship, {headingX, 0, 2});
    orderWarpToPlanetInSystem(agentForOrder(ship), trialSystem, -1);
}

}  // namespace

// --- Questions

void consolePrintLocation(Ship* ship) {
    const DVector at = shipPosition(ship);
    debugPrint("%s at (%10.1f %10.1f %10.1f)\n", nameOf(ship), at.x, at.y, at.z);
}

void consolePrintRadius(Ship* ship) {
    debugPrint("%s has radius %10.1f\n", nameOf(ship), ship->radius);
}

LineIs consolePrintNumber(Ship* ship) {
    int number = 0;
    for (const Ship& each : ships()) {
        ++number;
        if (&each != ship) continue;
        debugPrint("%s's number is %d\n", nameOf(ship), number);
        return taken;
    }
    return left;
}

void consolePrintVelocity(Ship* ship) {
    const DVector own = shipVelocityInShipFrame(ship), world = shipWorldVelocity(ship);
    debugPrint("%s vm_l (%8.1f %8.1f %8.1f) vm (%8.1f %8.1f %8.1f) speed %8.1f\n", nameOf(ship),
               own.x, own.y, own.z, world.x, world.y, world.z, vec3dLength(own));
}

void consolePrintDirection(Ship* ship) {
    const DVector ahead = shipAxisZ(ship);
    debugPrint("%s points in direction (%7.3f, %7.3f %7.3f)\n", nameOf(ship), ahead.x, ahead.y,
               ahead.z);
}

void consolePrintReactor(RShipAI* agent) {
    for (const ProcessPtr& process : agent->reactor.processes()) process->Print(0);
}

void consoleNodeUsage(RShipAI* agent, std::string_view when) {
    if (textEqualNoCase(when, "now") && agent->planner.root())
        PrintNodeUsage(*agent->planner.root());
    if (textEqualNoCase(when, "on")) agent->mode.set(AgentMode::reportNodeUsage);
    if (textEqualNoCase(when, "off")) agent->mode.clear(AgentMode::reportNodeUsage);
}

// --- Placement

void consoleJumpBy(Ship* ship, DVector offset) {
    shipSetPositionAndStop(ship, shipPosition(ship) + shipOrientation(ship) * offset);
}

LineIs consolePointAt(Ship* ship, std::string_view name) {
    const Ship* other = shipListFindByText(ship, name);
    if (!other) return left;
    shipPointAxis2Toward(ship, shipPosition(other) - shipPosition(ship));
    return taken;
}

void consoleJumpToSubtarget(Ship* ship) {
    const Ship* target = shipTargetShip(ship);
    const Resource* system = shipGetSubtargetResource(ship);
    const auto point = target && system ? pointOfSystem(target, system) : std::nullopt;
    if (!point) return;
    const DVector outward = vec3Normalized(*point - shipPosition(target));
    const double distance = double(target->radius) + ship->radius + subtargetStandOff;
    shipSetPositionAndStop(ship, shipPosition(target) + outward * distance);
    shipPointAxis2Toward(ship, -outward);
}

void consoleJumpToAsteroid(Ship* ship) {
    if (const NearbyRock* rock = shipNearestAsteroid(ship))
        shipJumpToPointAtDistance(ship, DVector(rock->position), rock->radius);
}

LineIs consoleTakeOverTarget(Ship* ship) {
    Ship* target = shipTargetShip(ship);
    if (!target) return left;
    shipSwitchPlayer(target);
    return taken;
}

LineIs consoleCameraFollow(Ship* ship, DVector offset) {
    Ship* camera = shipListFindByName("external camera");
    if (!camera) {
        debugPrint("Camera not found in MakeCameraFollow2!\n");
        return left;
    }
    orderCameraFollow2(agentForOrder(camera), ship, offset);
    return taken;
}

// --- Manoeuvres

LineIs consoleCloakedSideAttack(RShipAI* agent) {
    return attackTargetBy(agent, CloakFlyToSideDecloakUnloadHeaviesPlan);
}

LineIs consoleBoardAndSabotage(RShipAI* agent) {
    return attackTargetBy(agent, BoardingPartyAttackResourcePlan);
}

LineIs consoleFlyAway(RShipAI* agent) {
    Ship* target = shipTargetShip(agent->ship);
    if (!target) return left;
    agent->SetTarget(target);
    giveOrder(agent,
              FlyAwayFromTargetShipPlan("FlyAwayFromTargetShipPlan", target, std::numbers::pi / 3));
    return taken;
}

LineIs consoleNearPlanet(RShipAI* agent, bool (*order)(RShipAI*, Ship*, Ship*)) {
    Ship* target = shipTargetShip(agent->ship);
    Ship* planet = target ? shipNearestTerrainObject(target) : nullptr;
    return planet ? takenWith(order(agent, target, planet)) : left;
}

LineIs consoleLookNearPlanet(RShipAI* agent) {
    if (!shipNearestTerrainObject(agent->ship)) return left;
    return takenWith(orderLookForEnemyNearPlanet(agent));
}

// --- Terrain

LineIs consoleDefendTerrain(RShipAI* agent, std::string name, double startAttack, double breakOff,
                            DVector point) {
    return withTerrain(agent, name, [&](const SystemBody&, const Ship*) {
        return takenWith(orderDefendTerrain(agent, name, startAttack, breakOff, point));
    });
}

LineIs consoleLeaveTerrain(RShipAI* agent, std::string name) {
    return withTerrain(agent, name, [&](const SystemBody&, const Ship*) {
        return takenWith(orderLeaveTerrain(agent, name));
    });
}

LineIs consoleLoiterInBelt(RShipAI* agent, std::string name) {
    return withTerrain(agent, name, [&](const SystemBody& belt, const Ship* centre) {
        if (belt.type != BodyType::belt) return left;
        giveOrder(agent, LoiterInAsteroidBeltPlan(&belt, shipVectorTo(centre, agent->ship)));
        return taken;
    });
}

// --- Teams

LineIs consoleMakeTeamsEnemies(const ConsoleLine& line) {
    return relateTeams(line, "MakeJamTeamsEnemies", "mjte", teamEnemy, 0);
}

LineIs consoleMakeTeamsFriends(const ConsoleLine& line) {
    return relateTeams(line, "MakeJamTeamsFriends", "mjtf", teamFriend, 1);
}

// --- Trials

void consoleStatusMessage(Ship*, int number) {
    if (number < 0) return;
    for (const StationLines& station : stationLines) {
        if (number >= station.count) {
            number -= station.count;
            continue;
        }
        return crewReport(station.speaker, textFormat("%s%02d", station.prefix, number));
    }
}

LineIs consoleWarpCollision(Ship*, double distance) {
    Ship* camera = shipGetCameraShip();
    Ship* first = camera ? shipGetNext(camera) : nullptr;
    if (!first) return left;
    Ship* second = shipGetNext(first);
    if (!second) {
        second = loadShipSystems(trialClass, false, 0, 0, 5000);
        if (!second) return refused;
        shipSetTeam(second, 1);
        mainSetEditShip(second);
    }
    shipSwitchPlayer(camera);
    sendOnTrial(first, -distance / 2, 1);
    sendOnTrial(second, distance / 2, -1);
    shipSetPositionAndStop(camera, {0, 12000, 5000});
    shipPointAxis2Toward(camera, {0, -1, 0});
    shipPointAxis0Toward(camera, {0, 0, -1});
    return taken;
}
