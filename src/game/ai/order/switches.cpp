#include "game/ai/order/switches.h"

#include "engine3d/objectplace.h"
#include "game/ai/core/memory.h"
#include "game/ai/order/contract.h"
#include "game/core/debug.h"
#include "game/core/teams.h"
#include "game/resource/crew.h"
#include "game/resource/marines.h"
#include "game/ship/flight/cloak.h"
#include "game/ship/flight/target.h"
#include "game/ship/ship.h"

namespace {

using enum AgentMode;

bool setMode(RShipAI* agent, Flags<AgentMode> bits, bool on, const char* text = "") {
    if (!admitOrder(agent, text)) return false;
    agent->mode.set(bits, on);
    return true;
}

// A ship without a cloak takes these orders and does nothing.
bool setCloakHabit(RShipAI* agent, Flags<AgentMode> habit, void (*act)(Ship*), const char* text) {
    if (!admitOrder(agent, text)) return false;
    if (!agent->ship->cloak) return true;
    agent->mode.clear({stayCloaked, stayUncloaked});
    agent->mode.set(habit);
    if (act) act(agent->ship);
    return true;
}

void printRelation(int team, int toward) {
    const int relation = teamGetRelationship(team, toward);
    debugPrint("Team %d views team %d as %s\n", team, toward,
               relation == teamFriend    ? "FRIEND"
               : relation == teamNeutral ? "NEUTRAL"
               : relation == teamEnemy   ? "ENEMY  "
                                         : "??????");
}

void printPeople(const PeopleGroup* group, const char* indent, const char* name) {
    constexpr const char* states[] = {"Healthy ", "Wounded ", "Critical", "Dead    "};
    if (!group) debugPrint("No %s.\n", name);
    for (size_t i = 0; group && i < std::size(states); ++i)
        debugPrint("%s%s %s: %d\n", indent, states[i], name, group->count[i]);
}

}  // namespace

bool orderAIOn(RShipAI* agent) {
    if (!admitOrder(agent)) return false;
    agent->switchOn();
    return true;
}

bool orderAIOff(RShipAI* agent) {
    if (!admitOrder(agent)) return false;
    agent->ship->object->localAcceleration = {};
    objectStopSpin(agent->ship->object);
    agent->switchOff();
    return true;
}

bool orderCollisionAvoidanceOff(RShipAI* agent) {
    return setMode(agent, collisionAvoidanceOff, true, "%s's collision avoidance turned off\n");
}

bool orderCollisionAvoidanceOn(RShipAI* agent) {
    return setMode(agent, {collisionAvoidanceOff, shotAvoidanceOff}, false,
                   "%s's collision avoidance turned on\n");
}

bool orderShotCollisionAvoidanceOff(RShipAI* agent) {
    return setMode(agent, shotAvoidanceOff, true, "%s's shot collision avoidance turned off\n");
}

bool orderShotCollisionAvoidanceOn(RShipAI* agent) {
    return setMode(agent, shotAvoidanceOff, false, "%s's shot collision avoidance turned on\n");
}

bool orderExclusiveTargetOn(RShipAI* agent) {
    return setMode(agent, exclusiveTarget, true, "Exclusive target mode for %s turned ON\n");
}

bool orderExclusiveTargetOff(RShipAI* agent) {
    return setMode(agent, exclusiveTarget, false, "Exclusive target mode for %s turned OFF\n");
}

bool orderImmovable(RShipAI* agent) {
    return setMode(agent, immovable, true, "%s made immovable\n");
}

bool orderMovable(RShipAI* agent) { return setMode(agent, immovable, false); }

bool orderRealPhysics(RShipAI* agent) {
    return setMode(agent, realPhysics, true, "%s ordered to use real physics\n");
}

bool orderPhonyPhysics(RShipAI* agent) {
    return setMode(agent, realPhysics, false, "%s ordered to use phony physics\n");
}

bool orderUnaffectedByGravity(RShipAI* agent) {
    return setMode(agent, noGravity, true, "%s NOT susceptable to gravity\n");
}

bool orderAffectedByGravity(RShipAI* agent) {
    return setMode(agent, noGravity, false, "%s affected by gravity\n");
}

bool orderUnaffectedByTractoring(RShipAI* agent) {
    return setMode(agent, tractorImmune, true, "%s NOT affected by tractoring \n");
}

bool orderAffectedByTractoring(RShipAI* agent) {
    return setMode(agent, tractorImmune, false, "%s affected by tractoring \n");
}

bool orderFollowEnemyIntoInSystemWarp(RShipAI* agent) {
    setMode(agent, followInSystemWarps, true);
    return true;
}

bool orderDontFollowEnemyIntoInSystemWarp(RShipAI* agent) {
    setMode(agent, followInSystemWarps, false);
    return true;
}

bool orderShieldsDownWhileWaiting(RShipAI* agent) {
    return setMode(agent, shieldsDownWhileWaiting, true);
}

bool orderShieldsUpWhileWaiting(RShipAI* agent) {
    return setMode(agent, shieldsDownWhileWaiting, false);
}

bool orderFollowEnemiesOutOfSystem(RShipAI* agent, bool follow) {
    return setMode(agent, followToOtherSystems, follow,
                   follow ? "AI for %s ordered to follow enemies to other systems\n"
                          : "AI for %s ordered NOT to follow enemies to other systems\n");
}

bool orderWarpingAllowed(RShipAI* agent, bool allowed) {
    return setMode(agent, noWarpFollowing, !allowed,
                   allowed ? "Warping ALLOWED for %s\n" : "Warping NOT ALLOWED for %s\n");
}

bool orderIgnoreCollisionsWith(RShipAI* agent, Ship* other) {
    if (!admitOrder(agent)) return false;
    debugPrint("%s ignoring collisions with %s\n", nameOf(agent), nameOf(other));
    agent->ignoredShip = shipIsValid(other) ? other : nullptr;
    return true;
}

bool orderClearIgnoreCollisions(RShipAI* agent) {
    if (!admitOrder(agent, "%s clearing '''ignore collisions''' ship\n")) return false;
    agent->ignoredShip.reset();
    return true;
}

bool orderCloak(RShipAI* agent) {
    if (!admitOrder(agent, "%s ordered to cloak\n")) return false;
    if (agent->ship->cloak) shipCloakOn(agent->ship);
    return true;
}

bool orderUncloak(RShipAI* agent) {
    if (!admitOrder(agent, "%s ordered to uncloak\n")) return false;
    if (agent->ship->cloak) shipCloakOff(agent->ship);
    return true;
}

bool orderStayCloaked(RShipAI* agent) {
    return setCloakHabit(agent, stayCloaked, shipCloakOn, "%s ordered to stay cloaked\n");
}

bool orderStayUncloaked(RShipAI* agent) {
    return setCloakHabit(agent, stayUncloaked, shipCloakOff, "%s ordered to stay uncloaked\n");
}

bool orderCloakAtWill(RShipAI* agent) { return setCloakHabit(agent, {}, nullptr, ""); }

bool orderLearn(RShipAI* agent, bool learn) {
    if (!admitOrder(agent, learn ? "AI for %s will learn (and be saved).\n"
                                 : "AI for %s will NOT learn.\n"))
        return false;
    agent->learns = learn;
    if (learn && agent->memoryFile) agent->memoryFile->saveRequested = true;
    return true;
}

bool orderSaveAI(RShipAI* agent, bool save) {
    if (!admitOrder(agent, save ? "AI for %s will be saved.\n" : "AI for %s will NOT be saved.\n"))
        return false;
    if (agent->memoryFile) agent->memoryFile->saveRequested = save;
    return true;
}

bool orderRewardAI(RShipAI* agent, double amount) {
    if (!admitOrder(agent, amount > 0   ? "AI for %s rewarded.\n"
                           : amount < 0 ? "AI for %s spanked.\n"
                                        : ""))
        return false;
    agent->externalReward += amount;
    return true;
}

void printCurrentPlan(const Ship* ship) {
    debugPrint("The current plan on %s (AI_ON %d AI_FLYS_SHIP %d S_STATBAT %d) is\n", nameOf(ship),
               ship->aiFlags.has(AiFlag::AI_ON), ship->aiFlags.has(AiFlag::AI_FLYS_SHIP),
               ship->flags2.has(ShipState2::inStatisticalBattle));
    if (ship->ai && ship->ai->planner.root()) ship->ai->planner.root()->PrintActivePart();
}

bool orderPrintCurrentPlan(RShipAI* agent) {
    const Ship* target = admitOrder(agent) ? shipTargetShip(agent->ship) : nullptr;
    if (target) printCurrentPlan(target);
    return target != nullptr;
}

bool orderJamTeam(RShipAI* agent) {
    if (!admitOrder(agent)) return false;
    const Ship *ship = agent->ship, *target = shipTargetShip(ship);
    debugPrint("%s on jam team %d\n", nameOf(ship), ship->team);
    if (!target) return false;
    debugPrint("target %s on jam team %d\n", nameOf(target), target->team);
    printRelation(ship->team, target->team);
    printRelation(target->team, ship->team);
    return true;
}

bool orderJamTeamMyTarget(RShipAI* agent) {
    const Ship* target = admitOrder(agent) ? shipTargetShip(agent->ship) : nullptr;
    if (target) debugPrint("%s on jam team %d\n", nameOf(target), target->team);
    return target != nullptr;
}

bool orderCrewInfo(RShipAI* agent, Ship* ship) {
    if (!admitOrderAbout(agent, ship, "", Self::allowed)) return false;
    debugPrint("=========================================\nCREW INFO FOR %s \n", nameOf(ship));
    printPeople(ship->crew.get(), "", "crew");
    printPeople(ship->militia.get(), "", "militia");
    printPeople(shipGetMarines(ship), "", "marines");
    for (const auto& party : ship->boardingParties) {
        debugPrint("Boarding party from %s\n", nameOf(party->home.get()));
        printPeople(&party->people, "  ", "");
        for (size_t i = 0; i < party->targets.size(); ++i)
            debugPrint("  Target %zu: %s\n", i, party->targets[i].c_str());
    }
    if (ship->boardingParties.empty()) debugPrint("No boarding parties infecting ship.\n");
    debugPrint("=========================================\n");
    return true;
}
