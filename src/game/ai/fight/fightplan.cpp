#include "game/ai/fight/fightplan.h"

#include "game/ai/combat/cloaking.h"
#include "game/ai/combat/threats.h"
#include "game/ai/core/difficulty.h"
#include "game/ai/fight/repertoire.h"
#include "game/ai/fight/retreats.h"
#include "game/ai/fight/search.h"
#include "game/ai/motion/queries.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/ai/plan/builders.h"
#include "game/ai/plan/stopplans.h"
#include "game/ai/plan/tractorplans.h"
#include "game/ai/plan/wingmanplans.h"
#include "game/ai/warp/chaseplans.h"
#include "game/ai/warp/warpstate.h"
#include "game/ai/warp/wingmanwarp.h"
#include "game/core/debug.h"
#include "game/core/gamestate.h"
#include "game/core/teams.h"
#include "game/ship/ship.h"
#include "game/world/galaxy/wingmen.h"

namespace {

constexpr size_t longestSystemName = 15;

bool replacePlan(RShipAI& agent, Plan plan) {
    agent.SendPlannerMessage(PM_SET_PLAN, 0, std::move(plan));
    return true;
}

bool restart(RShipAI& agent) {
    agent.SendPlannerMessage(PM_RESTART);
    return true;
}

// The wait takes on the next enemy that comes in sight. A wingman does so from its place in the
// formation, or its leader would warp away without it.
bool waitAfterwards(RShipAI& agent, Plan (*wait)()) {
    return replacePlan(
        agent, shipGetLeader(agent.ship) ? WingmanWaitInFormationForEnemyToAttackPlan() : wait());
}

bool giveUp(RShipAI& agent) { return waitAfterwards(agent, makeWaitPlanForever); }

// Restarts once while a reason lasts. Another mandate may win the new choice, and would otherwise
// be restarted every other frame.
bool restartOnce(RShipAI& agent, bool reason, bool& known) {
    return !std::exchange(known, reason) && reason && restart(agent);
}

class Fight final : public RPlan {
public:
    Fight(Ship* target, std::string_view preferredSystem)
        : RPlan("FightPlan", PlanType::choice, fightManeuvers(target)),
          target_(target),
          preferredSystem_(preferredSystem.substr(0, longestSystemName)) {
        // A beginner's opponents have it among their manoeuvres.
        if (GetAIDifficulty() > 0) AddChildren({EvadePlan(target)});
    }

    // One that never ran has told nobody to attack.
    ~Fight() override {
        if (uses() > 0) shipAgentOf(*this).toldToAttack.reset();
    }

    ProcessPtr BuildProcessTree() override {
        RShipAI& own = shipAgentOf(*this);
        if (target_.get() && target_.get() == shipGetCameraShip())
            debugPrint("%s told to fight external camera!\n", own.GetName());
        own.SetPlanet(nullptr);
        own.SetTargetOnly(target_.get());
        own.mode.set(AgentMode::preferredTarget, !preferredSystem_.empty());
        own.SetPreferredTarget(preferredSystem_);
        own.SelectMemoryFile(target_.get());
        return RConcurrent(SetShipToldToAttack(target_), MonitorFightPlanTarget(),
                           MonitorCloaking(), WatchForWingmanBossDoingOutOfSystemWarp());
    }

private:
    ProcessPtr MonitorFightPlanTarget() {
        return shipProcess("MonitorFightPlanTarget", {}, {}, [this](const ShipStep& step) {
            RShipAI& own = step.agent;
            Ship* target = own.target();
            own.RefreshNearestPlanet();
            // The new manoeuvre has yet to make its first step, in which it sets its own bit.
            const bool newChoice = noteNewChoice();
            if (newChoice || step.first) own.mode.clear(agentPlanFamilies);
            if (step.first) {
                if (target) targetTeam_ = target->team;
            } else if (!ShipIsWarpingWithDriveNarrow(step.ship)) {
                // Against a wreck each frame brings a new choice, so this question can't wait.
                newChoice ? endIfOver(own, target) : watch(own, target);
            }
            return Status::running;
        });
    }

    bool noteNewChoice() {
        const Choice now{currentChild(), currentChild() ? currentChild()->uses() : 0};
        return std::exchange(choice_, now) != now;
    }

    // Each of these says whether it has sent the planner a message.
    bool watch(RShipAI& own, Ship* target) {
        return endIfOver(own, target) || turnOnHolder(own, target) || followWarp(own, target) ||
               leaveIfLost(own, target) || startSearch(own, target);
    }

    bool endIfOver(RShipAI& own, const Ship* target) const {
        if (shipIsGoneOrHulked(target)) return giveUp(own);
        if (target->team != targetTeam_ && own.IsFriend(target)) {
            debugPrint("%s stopped attacking %s because %s changed to friendly jam team\n",
                       own.GetName(), target->name.c_str(), target->name.c_str());
            own.toldToAttack.reset();
            return waitAfterwards(own, makeWaitPlan100000);
        }
        return !shipsInSamePlace(own.ship, target) &&
               !own.mode.has(AgentMode::followToOtherSystems) && giveUp(own);
    }

    bool turnOnHolder(RShipAI& own, const Ship* target) {
        Ship* holder = own.ship->tractorHolder.get();
        const bool fightsHolder = own.mode.has(AgentMode::fightingTractoring);
        if (fightsHolder && shipIsGoneOrHulked(holder)) {
            // The wait would never take up again a fight that was only ordered.
            const bool hostile = teamGetRelationship(own.ship->team, target->team) == teamEnemy;
            return hostile ? giveUp(own) : restart(own);
        }
        const bool held = fightsHolder || AttackedByEnemyVetoMandate(own) == Verdict::mandate;
        if (held && holder != target) return replacePlan(own, FightPlan(holder));
        return restartOnce(own, held && !fightsHolder, knownHeld_);
    }

    bool followWarp(RShipAI& own, Ship* target) {
        const bool due =
            !own.mode.hasAny({AgentMode::leavingTerrainToWarp, AgentMode::retrievingFighters}) &&
            (shouldFollowTargetIntoInSystemWarp(own.ship, target) ||
             shouldFollowTargetIntoOutOfSystemWarp(own.ship, target) ||
             shouldWarpToTargetDuringCombat(own.ship, target));
        return restartOnce(own, due, knownWarp_);
    }

    static bool leaveIfLost(RShipAI& own, const Ship* target) {
        constexpr double longestHunt = 60, longestSearchAmongOthers = 10, nearby = 30000;
        const double unseen = own.TimeSinceGlimpse(target);
        if (target->flags.has(ShipState::cloaked) && unseen > longestHunt &&
            own.FindEnemyInSystem())
            return giveUp(own);
        if (!own.mode.has(AgentMode::searchingForCloaked) || own.CanSee(target) ||
            unseen <= longestSearchAmongOthers)
            return false;
        const NearestEnemy other = shipNearestEnemyToFight(own.ship);
        if (!other.ship || other.distance >= nearby) return false;
        debugPrint("%s switching from fighting %s to %s since %s not seen for some time.\n",
                   own.GetName(), target->name.c_str(), other.ship->name.c_str(),
                   target->name.c_str());
        return giveUp(own);
    }

    bool startSearch(RShipAI& own, const Ship* target) {
        const bool due =
            !own.mode.has(AgentMode::loitering) && shipShouldSearchForCloakedShip(&own, target);
        if (!restartOnce(own, due, knownCloaked_)) return false;
        debugPrint(
            "RESTARTing since MandateSearchForCloakedShipWhileFighting true for %s vs %s frame "
            "%d\n",
            own.GetName(), target->name.c_str(), mainGetFrameCount());
        return true;
    }

    using Choice = std::pair<const RPlan*, int>;  // the child, and how often it has run

    ShipCell target_;
    std::string preferredSystem_;
    // The monitor's, which is built anew at each restart.
    Choice choice_;
    int targetTeam_ = 0;
    bool knownHeld_ = false, knownWarp_ = false, knownCloaked_ = false;
};

}  // namespace

Plan FightPlan(Ship* target, std::string_view preferredSystem) {
    return std::make_shared<Fight>(target, preferredSystem);
}
