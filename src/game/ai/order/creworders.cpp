#include "game/ai/order/creworders.h"

#include "base/text.h"
#include "game/ai/agent/squadron.h"
#include "game/ai/fight/fightplan.h"
#include "game/ai/order/contract.h"
#include "game/ai/order/motionorders.h"
#include "game/ai/plan/attackplans.h"
#include "game/ai/plan/boardingplans.h"
#include "game/ai/plan/crewplans.h"
#include "game/ai/plan/escortplans.h"
#include "game/ai/plan/helmsmanplans.h"
#include "game/ai/plan/wingmanplans.h"
#include "game/ai/power/usable.h"
#include "game/ai/warp/warpstate.h"
#include "game/core/debug.h"
#include "game/resource/crew.h"
#include "game/resource/marines.h"
#include "game/ship/flight/target.h"
#include "game/ship/ship.h"
#include "game/world/galaxy/wingmen.h"

#include <algorithm>

namespace {

constexpr ShootFlags gunnersGroups = shootAllGroups.without(Shoot::heavy2);

// They have a gunner of their own, who reads the agent's mode.
constexpr std::string_view crewStationPlans[] = {
    "AIGunnerPlan", "HelmsmanMaintainCoursePlan", "HelmsmanEvasiveManeuversPlan",
    "HelmsmanFollowTargetPlan", "HelmsmanOrbitEnemyPlan"};

// Menu and weapons station show the order, whoever has given it.
bool orderGunner(RShipAI* agent, GunnerMode mode, const char* text) {
    if (!admitOrder(agent, text)) return false;
    agent->gunnerMode = agent->ship->gunnerMode = mode;
    if (!ShipIsWarpingWithDrive(agent->ship) && !shipCurrentPlanIsCrewStation(agent->ship))
        agent->givePlan(AIGunnerPlan(gunnersGroups), AiFlag::AI_ON);
    return true;
}

bool helmIsFree(const RShipAI* agent, const char* task) {
    if (!admitOrder(agent)) return false;
    if (!ShipIsWarpingWithDrive(agent->ship)) return true;
    debugPrint("Helmsman on %s order to %s ignored since we're warping.\n", nameOf(agent), task);
    return false;
}

// There may be no target yet: the order stands for the later ones too.
bool giveOrderAboutTarget(RShipAI* agent, Plan (*plan)(Ship*), const char* text) {
    Ship* const target = shipTargetShip(agent->ship);
    debugPrint(text, nameOf(agent), nameOf(target));
    return giveOrder(agent, plan(target));
}

struct WingmanTask {
    RShipAI* agent = nullptr;  // the wingman's; null: the order is refused
    Ship* target = nullptr;
};

WingmanTask taskOnLeadersTarget(const RShipAI* leader, Ship* wingman, const char* verb) {
    Ship* target = admitOrder(leader) ? shipTargetShip(leader->ship) : nullptr;
    RShipAI* agent = target ? agentForOrder(wingman) : nullptr;
    if (!admitOrderAbout(agent, target)) return {};
    debugPrint("%s's wingman %s ordered to %s %s\n", nameOf(leader), nameOf(wingman), verb,
               nameOf(target));
    return {agent, target};
}

// Null also for a wingman that another machine drives.
Ship* localLeaderOf(const Ship* wingman) {
    return shipIsValid(wingman) && !netIsRemoteObject(wingman) ? shipGetLeader(wingman) : nullptr;
}

bool orderIntoFormation(Ship* wingman, Plan (*plan)(), const char* text) {
    RShipAI* agent = agentForOrder(wingman);
    if (!admitOrder(agent)) return false;
    const Ship* leader = localLeaderOf(wingman);
    if (!leader) {
        debugPrint("Wingman %s ordered to remain in formation but its not a wingman!\n",
                   nameOf(agent));
        return false;
    }
    debugPrint(text, nameOf(agent), nameOf(leader));
    agent->mode.clear(AgentMode::attackOrder);
    return giveOrder(agent, plan());
}

}  // namespace

bool shipCurrentPlanIsCrewStation(const Ship* ship) {
    const std::string name = GetShipCurrentPlanName(ship);
    return std::ranges::any_of(
        crewStationPlans, [&name](std::string_view plan) { return textEqualNoCase(plan, name); });
}

bool orderGunnerFireOnTargetOnly(RShipAI* agent) {
    return orderGunner(agent, GunnerMode::targetOnly,
                       "Gunner on %s ordered to fire on target only\n");
}

bool orderGunnerFireAtAnyEnemy(RShipAI* agent) {
    return orderGunner(agent, GunnerMode::fireAtWill,
                       "Gunner on %s ordered to fire at any enemy\n");
}

bool orderGunnerCeaseFire(RShipAI* agent) {
    return orderGunner(agent, GunnerMode::ceaseFire, "Gunner on %s ordered to cease fire\n");
}

bool orderTailGunner(RShipAI* agent) { return orderGunnerFireAtAnyEnemy(agent); }

bool orderGunnerWithoutHelmsman(RShipAI* agent) {
    if (!admitOrder(agent, "Gunner without helmsman set up on %s\n")) return false;
    return ShipIsWarpingWithDrive(agent->ship) ||
           giveShootingOrder(agent, AIGunnerPlan(gunnersGroups));
}

bool shipOrderGunnerFireOnTargetOnly(Ship* ship) {
    return orderGunnerFireOnTargetOnly(agentForOrder(ship));
}

bool shipOrderGunnerFireAtAnyEnemy(Ship* ship) {
    return orderGunnerFireAtAnyEnemy(agentForOrder(ship));
}

bool shipOrderGunnerCeaseFire(Ship* ship) { return orderGunnerCeaseFire(agentForOrder(ship)); }

bool shipOrderGunnerWithoutHelmsman(Ship* ship) {
    return orderGunnerWithoutHelmsman(agentForOrder(ship));
}

bool orderHelmsmanEvasiveManeuvers(RShipAI* agent) {
    if (!helmIsFree(agent, "do evasive maneuvers")) return false;
    return admitOrder(agent, "Helmsman on %s ordered to do evasive maneuvers\n") &&
           giveOrder(agent, HelmsmanEvasiveManeuversPlan());
}

bool orderHelmsmanMaintainCourse(RShipAI* agent) {
    if (!helmIsFree(agent, "do maintain course")) return false;
    return admitOrder(agent, "Helmsman on %s ordered to maintain course\n") &&
           giveOrder(agent, HelmsmanMaintainCoursePlan());
}

bool orderHelmsmanFollowTarget(RShipAI* agent) {
    if (!helmIsFree(agent, "do follow target")) return false;
    return giveOrderAboutTarget(agent, HelmsmanFollowTargetPlan,
                                "Helmsman on %s ordered to follow target %s\n");
}

bool orderHelmsmanOrbitTarget(RShipAI* agent) {
    if (!helmIsFree(agent, "orbit target")) return false;
    return giveOrderAboutTarget(agent, HelmsmanOrbitEnemyPlan,
                                "Helmsman on %s ordered to orbit %s\n");
}

bool shipOrderHelmsmanEvasiveManeuvers(Ship* ship) {
    return orderHelmsmanEvasiveManeuvers(agentForOrder(ship));
}

bool shipOrderHelmsmanMaintainCourse(Ship* ship) {
    return orderHelmsmanMaintainCourse(agentForOrder(ship));
}

bool shipOrderHelmsmanFollowTarget(Ship* ship) {
    return orderHelmsmanFollowTarget(agentForOrder(ship));
}

bool shipOrderHelmsmanOrbitTarget(Ship* ship) {
    return orderHelmsmanOrbitTarget(agentForOrder(ship));
}

bool orderAddWingman(RShipAI* leader, Ship* wingman) {
    if (!admitOrder(leader)) return false;
    if (!shipIsValid(wingman)) return true;
    debugPrint("Adding wingman %s to %s\n", nameOf(wingman), nameOf(leader));
    shipAttachToLeader(leader->ship, wingman);
    shipOrderWingmanRemainInFormation(wingman);
    return true;
}

bool orderDeleteWingman(RShipAI* agent) {
    if (!admitOrder(agent)) return false;
    if (!agent->ship->attachNode) return true;
    debugPrint("Deleting wingman %s of %s\n", nameOf(agent), nameOf(shipGetLeader(agent->ship)));
    shipDetachFromLeader(agent->ship, false);
    return true;
}

bool orderRemainInFormation(RShipAI* agent, Ship* leader, DVector offset) {
    if (!admitOrder(agent) || leader == agent->ship) return false;
    debugPrint("%s ordered to RemainInFormation with %s at location (%8.1f %8.1f %8.1f)\n",
               nameOf(agent), nameOf(leader), offset.x, offset.y, offset.z);
    // FollowAsWingmanPlan only loiters without a leader, and scripts give this order to any ship.
    if (!shipGetLeader(agent->ship)) return orderFollowAtOffset(agent, leader, offset);
    return giveOrder(agent, FollowAsWingmanPlan());
}

bool shipOrderWingmanRemainInFormation(Ship* wingman) {
    return orderIntoFormation(wingman, FollowAsWingmanPlan,
                              "Wingman %s ordered to remain in formation with %s \n");
}

bool shipOrderWingmanCeasefire(Ship* wingman) {
    return orderIntoFormation(wingman, CeasefireWingmanPlan,
                              "Wingman %s ordered to ceasefire and remain in formation with %s \n");
}

bool orderWingmanBreakAndAttack(RShipAI* wingman) {
    const Ship* leader = admitOrder(wingman) ? shipGetLeader(wingman->ship) : nullptr;
    if (!leader) return false;
    debugPrint("%s's wingman %s ordered to break and attack\n", nameOf(leader), nameOf(wingman));
    return giveOrder(wingman, WingmanWaitInFormationForEnemyToAttackPlan());
}

bool shipOrderWingmanBreakAndAttack(Ship* wingman) {
    return localLeaderOf(wingman) && orderWingmanBreakAndAttack(agentForOrder(wingman));
}

bool orderWingmanAttack(RShipAI* leader, Ship* wingman) {
    const auto [agent, target] = taskOnLeadersTarget(leader, wingman, "attack");
    if (!agent) return false;
    agent->mode.set(AgentMode::attackOrder);
    agent->SetTarget(target);
    return giveOrder(agent, FightPlan(target));
}

bool orderWingmanCapture(RShipAI* leader, Ship* wingman) {
    const auto [agent, target] = taskOnLeadersTarget(leader, wingman, "capture");
    if (!agent) return false;
    agent->mode.set(AgentMode::attackOrder);
    agent->SetTarget(target);
    return giveOrder(agent, CaptureShipPlan(target, leader->ship));
}

bool orderWingmanDefend(RShipAI* leader, Ship* wingman) {
    const auto [agent, target] = taskOnLeadersTarget(leader, wingman, "defend");
    return agent &&
           giveOrder(agent, DefendTargetEscortPlan(target, escortStartAttack, escortBreakOff));
}

bool shipOrderWingmanAttackLeaderTarget(Ship* wingman) {
    Ship* leader = localLeaderOf(wingman);
    if (!leader) return false;
    debugPrint("Wingman %s ordered to attack target of %s", nameOf(wingman), nameOf(leader));
    return orderWingmanAttack(agentForOrder(leader), wingman);
}

bool shipWingmanCanCapture(const Ship* wingman, const Ship* target) {
    if (!shipIsValid(wingman)) return false;
    const BoardingParty* const aboard = FindBoardingParty(wingman, target);
    return (aboard && PeopleGetQuantity(&aboard->people, PeopleKind::healthy) > 0) ||
           (shipGetPeople(wingman, ShipPeople::marines, PeopleKind::healthy) > 0 &&
            resourceBelowLimit(wingman->transporter));
}

bool shipOrderWingmanCaptureLeaderTarget(Ship* wingman) {
    Ship* leader = localLeaderOf(wingman);
    return leader && shipWingmanCanCapture(wingman, shipTargetShip(leader)) &&
           orderWingmanCapture(agentForOrder(leader), wingman);
}

bool shipOrderWingmanDefendLeaderTarget(Ship* wingman) {
    Ship* leader = localLeaderOf(wingman);
    if (!leader) return false;
    debugPrint("Wingman %s ordered to defend target of leader %s\n", nameOf(wingman),
               nameOf(leader));
    return orderWingmanDefend(agentForOrder(leader), wingman);
}

bool createSquadron(Ship* leader, std::span<Ship* const> members) {
    if (!shipIsValid(leader)) return false;
    RSquadronAI* squadron = squadronCreate(leader);
    for (Ship* member : members) squadron->AddMember(member);
    debugPrint("Squadron created : leader %s\n", nameOf(leader));
    return true;
}
