#include "game/ai/warp/wingmanwarp.h"

#include "game/ai/gunnery/placing.h"
#include "game/ai/motion/queries.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/ai/order/creworders.h"
#include "game/ai/plan/followplans.h"
#include "game/ai/process/behavior.h"
#include "game/ai/process/leaveterrain.h"
#include "game/ai/warp/sequence.h"
#include "game/ai/warp/warpstate.h"
#include "game/core/clock.h"
#include "game/ship/ship.h"
#include "game/world/galaxy/wingmen.h"

namespace {

// The warp that takes a ship back to the one that it follows.
enum class CatchUp { none, inSystem, whereItWarps, otherSystem };

CatchUp catchUpWith(const Ship* ship, const Ship* leader) {
    if (shipIsGoneOrHulked(leader) || !ship->ai || !shipMayWarp(ship) || ShipIsWarping(ship))
        return CatchUp::none;
    const double last = ship->ai->lastWarpTime;
    if (last > 0 && clockGetMissionTime() - last <= secondsBetweenWarps) return CatchUp::none;

    if (ShipIsWarpingWithDrive(leader)) {
        const bool comesNear = shipWarpsTo(leader, ship->location) &&
                               DistanceToShipsWarpArrival(ship, leader) <= distanceWorthAWarp / 2;
        return comesNear ? CatchUp::none : CatchUp::whereItWarps;
    }
    if (ShipIsWarping(leader)) return CatchUp::none;  // it is about to leave
    if (!shipsInSamePlace(ship, leader)) return CatchUp::otherSystem;
    return shipDistance(ship, leader) > distanceWorthAWarp ? CatchUp::inSystem : CatchUp::none;
}

CatchUp wingmansCatchUp(const Ship* ship) { return catchUpWith(ship, shipGetLeader(ship)); }

// Far enough behind its place for the last of the way to be flown.
DVector shortOf(const DVector& place, const Ship* ship, const Ship* leader) {
    constexpr double margin = 2000;
    return place - DVector(0, 0, ship->radius + (leader ? leader->radius : 0) + margin);
}

class RuledNode final : public RPlan {
public:
    RuledNode(std::string_view name, std::function<Verdict(Ship*)> rule,
              std::function<ProcessPtr(RShipAI&)> build, std::vector<Plan> choices = {})
        : RPlan(name, choices.empty() ? PlanType::leaf : PlanType::choice, choices),
          rule_(std::move(rule)),
          build_(std::move(build)) {}

    Verdict VetoMandateOrChooseStatus() override { return rule_(shipAgentOf(*this).ship); }
    ProcessPtr BuildProcessTree() override { return build_(shipAgentOf(*this)); }

private:
    std::function<Verdict(Ship*)> rule_;
    std::function<ProcessPtr(RShipAI&)> build_;
};

ProcessPtr ReturnToFormation() {
    return shipProcess("ReturnToFormation", {}, {}, [](const ShipStep& step) {
        // A script may have had an order for it on its arrival.
        if (!step.agent.planner.hasQueuedPlan()) shipOrderWingmanRemainInFormation(step.ship);
        return Status::succeeded;
    });
}

Plan wingmanWarpPlan(std::string_view name, CatchUp kind) {
    const auto rule = [=](Ship* ship) { return mandateIf(wingmansCatchUp(ship) == kind); };
    const auto build = [=](RShipAI& agent) {
        Ship* const leader = shipGetLeader(agent.ship);
        const DVector place = leader ? DVector(agent.ship->attachNode->offset) : DVector();
        const auto warp = kind == CatchUp::whereItWarps ? warpAfterTarget : warpWhereTargetIs;
        return RSequential(RTurnAIOn(),
                           warp(PlanKit(agent, ShipCell(leader)),
                                shortOf(place, agent.ship, leader), AfterWarp::goOn),
                           ReturnToFormation());
    };
    return std::make_shared<RuledNode>(name, rule, build);
}

ProcessPtr SucceedWhenOutOfTerrain() {
    return shipProcess("SucceedWhenOutOfTerrain", {}, {}, [](const ShipStep& step) {
        return succeedWhen(!shipFindEnclosingTerrain(step.ship));
    });
}

// It lets the first step pass, in which a warp that was just chosen has yet to open.
ProcessPtr RestartWhenWarpDue(ShipCell leader) {
    return shipProcess("RestartWhenWarpDue", {leader}, {}, [=](const ShipStep& step) {
        if (!step.first && catchUpWith(step.ship, leader.get()) != CatchUp::none)
            step.agent.SendPlannerMessage(PM_RESTART);
        return Status::running;
    });
}

}  // namespace

Plan WingmanLeaveTerrainBeforeWarpingPlan() {
    constexpr double longestTry = 20;
    const auto rule = [](Ship* ship) {
        return mandateIf(wingmanWarpDue(ship) && shipFindEnclosingTerrain(ship));
    };
    const auto build = [](RShipAI& agent) {
        const PlanKit kit(agent);
        return RSequential(SetLeavingTerrainToWarpFlagProcess(),
                           RDisabling(SucceedWhenOutOfTerrain(), waitSeconds(longestTry),
                                      LeaveTerrainProcess(shipFindEnclosingTerrain(agent.ship),
                                                          kit.point, kit.up, kit.heading),
                                      kit.flyU(), kit.power(PowerMode::goingTowardsEnemy)),
                           ReturnToFormation());
    };
    return std::make_shared<RuledNode>("WingmanLeaveTerrainBeforeWarpingPlan", rule, build);
}

Plan WingmanInSystemWarpToBossPlan() {
    return wingmanWarpPlan("WingmanInSystemWarpToBossPlan", CatchUp::inSystem);
}

Plan WingmanWarpToWhereBossIsWarpingToPlan() {
    return wingmanWarpPlan("WingmanWarpToWhereBossIsWarpingToPlan", CatchUp::whereItWarps);
}

Plan WingmanWarpToMotherShipInAnotherSystem() {
    return wingmanWarpPlan("WingmanWarpToMotherShipInAnotherSystem", CatchUp::otherSystem);
}

bool wingmanWarpDue(Ship* wingman) { return wingmansCatchUp(wingman) != CatchUp::none; }

ProcessPtr SucceedWhenWingmanWarpDue() {
    return shipProcess("SucceedWhenWingmanWarpDue", {}, {},
                       [](const ShipStep& step) { return succeedWhen(wingmanWarpDue(step.ship)); });
}

ProcessPtr WatchForWingmanBossDoingOutOfSystemWarp() {
    return shipProcess("WatchForWingmanBossDoingOutOfSystemWarp", {}, {}, [](const ShipStep& step) {
        Ship* const ship = step.ship;
        if (ShipWarpingOutOfOurSystem(ship, shipGetLeader(ship)) && shipMayWarp(ship) &&
            !ShipIsWarpingWithDrive(ship))
            shipOrderWingmanRemainInFormation(ship);
        return Status::running;
    });
}

Plan FollowShipEvenIntoWarpPlan(Ship* other, double behind, double side) {
    const ShipCell leader(other);
    const auto rule = [=](Ship* ship) {
        return mandateIf(catchUpWith(ship, leader.get()) != CatchUp::none);
    };
    const auto warp = [=](RShipAI& agent) {
        return warpAfterTarget(PlanKit(agent, leader),
                               shortOf({side, 0, -behind}, agent.ship, leader.get()),
                               AfterWarp::goOn);
    };
    return std::make_shared<RuledNode>(
        "FollowShipEvenIntoWarpPlan", [](Ship*) { return Verdict::choose; },
        [=](RShipAI&) { return RestartWhenWarpDue(leader); },
        std::vector<Plan>{std::make_shared<RuledNode>("WarpAfterFollowedShipPlan", rule, warp),
                          FollowShipPlan(other, behind, side)});
}
