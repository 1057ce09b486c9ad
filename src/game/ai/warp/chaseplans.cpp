#include "game/ai/warp/chaseplans.h"

#include "game/ai/core/random.h"
#include "game/ai/gunnery/placing.h"
#include "game/ai/motion/bodies.h"
#include "game/ai/motion/queries.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/ai/plan/flyawayplan.h"
#include "game/ai/process/behavior.h"
#include "game/ai/process/leaveterrain.h"
#include "game/ai/warp/sequence.h"
#include "game/ai/warp/warpstate.h"
#include "game/core/clock.h"
#include "game/core/debug.h"
#include "game/ship/ship.h"

#include <algorithm>

namespace {

bool mayChase(const Ship* ship, const Ship* target) {
    return shipIsValid(ship) && shipIsValid(target) && ship->ai && shipMayWarp(ship) &&
           !ShipIsWarping(ship) &&
           clockGetMissionTime() - ship->ai->lastWarpTime > secondsBetweenWarps;
}

// The free place nearest to the point is still a warp away, and not behind the ship.
bool isWorthAWarp(const Ship* ship, const Ship* target, const DVector& point) {
    DVector back = shipPosition(ship) - point;
    const double distance = dvectorNormalize(back);
    const DVector place = findUnoccupiedPointNear(ship, shipStarSystemRecord(target), point, back);
    return vec3dLength(place - point) <= distance &&
           vec3dLength(place - shipPosition(ship)) >= distanceWorthAWarp;
}

// The first draw is for z.
DVector drawUnitCube() {
    const double z = RandomUniform(), y = RandomUniform(), x = RandomUniform();
    return {x, y, z};
}

const char* nameOrNone(const Ship* ship) { return ship ? ship->name.c_str() : ""; }

class FollowIntoWarpPlan final : public ShipLearningPlan {
public:
    using Test = bool (*)(Ship*, const Ship*);
    FollowIntoWarpPlan(std::string_view name, Ship* target, Test test)
        : ShipLearningPlan(name), target_(target), test_(test) {}

    ~FollowIntoWarpPlan() override {
        if (agent()) debugPrint("Plan %s for %s deleted\n", name().c_str(), agent()->GetName());
    }

    Verdict VetoMandateOrChooseStatus() override {
        return mandateIf(test_(shipAgentOf(*this).ship, target_.get()));
    }

    ProcessPtr BuildProcessTree() override {
        debugPrint("Running %s: %s following %s into warp\n", name().c_str(), agent()->GetName(),
                   nameOrNone(target_.get()));
        const DVector r = drawUnitCube();
        return warpAfterTarget(PlanKit(shipAgentOf(*this), target_),
                               {10000 * r.x, 10000 * r.y, -15000 - 5000 * r.z}, AfterWarp::goOn);
    }

private:
    ShipCell target_;
    Test test_;
};

}  // namespace

bool shouldFollowTargetIntoInSystemWarp(Ship* ship, const Ship* target) {
    return mayChase(ship, target) && ShipInSameOrDestinationSystem(ship, target) &&
           shipHasMode(ship, AgentMode::followInSystemWarps) &&
           DistanceToShipsWarpArrival(ship, target) > distanceWorthAWarp &&
           isWorthAWarp(ship, target, DVector(target->warpArrival));
}

bool shouldFollowTargetIntoOutOfSystemWarp(Ship* ship, const Ship* target) {
    return mayChase(ship, target) && ShipWarpingOutOfOurSystem(ship, target) &&
           shipHasMode(ship, AgentMode::followToOtherSystems);
}

bool shouldWarpToTargetDuringCombat(Ship* ship, const Ship* target) {
    if (!mayChase(ship, target) || ShipIsWarping(target)) return false;
    const bool followsAnywhere = shipHasMode(ship, AgentMode::followToOtherSystems);
    if (!shipsInSamePlace(ship, target)) return followsAnywhere;
    return shipDistance(ship, target) >= distanceWorthAWarp &&
           (followsAnywhere || ship->ai->CanSee(target)) &&
           isWorthAWarp(ship, target, shipPosition(target));
}

bool shipWarpAfterTargetDue(Ship* ship, const Ship* target) {
    return shouldFollowTargetIntoInSystemWarp(ship, target) ||
           shouldFollowTargetIntoOutOfSystemWarp(ship, target) ||
           shouldWarpToTargetDuringCombat(ship, target);
}

bool shipFightersOutWhenWarpDue(Ship* ship, const Ship* target) {
    const auto isOut = [](const Ref<Ship>& fighter) {
        return !shipIsGoneOrHulked(fighter.get()) && !fighter->flags.has(ShipState::hidden);
    };
    return shipIsValid(ship) && std::ranges::any_of(ship->fighters, isOut) &&
           shipWarpAfterTargetDue(ship, target);
}

Plan FollowTargetShipDuringInSystemWarpPlan(Ship* target) {
    return std::make_shared<FollowIntoWarpPlan>("FollowTargetShipDuringInSystemWarpPlan", target,
                                                shouldFollowTargetIntoInSystemWarp);
}

Plan FollowTargetShipDuringOutSystemWarpPlan(Ship* target) {
    return std::make_shared<FollowIntoWarpPlan>("FollowTargetShipDuringOutSystemWarpPlan", target,
                                                shouldFollowTargetIntoOutOfSystemWarp);
}

Plan WarpToTargetShipDuringCombat(Ship* target) {
    const DVector r = drawUnitCube();
    return WarpToTargetShipDuringCombat(
        target, {15000 * r.x - 7500, 15000 * r.y - 7500, -10000 * (r.z + 1)});
}

Plan WarpToTargetShipDuringCombat(Ship* target, DVector offset) {
    const auto rule = [](RShipAI& agent, Ship* other) {
        return mandateIf(shouldWarpToTargetDuringCombat(agent.ship, other));
    };
    const auto build = [=](const PlanKit& kit) {
        debugPrint("Running WarpToTargetShipDuringCombat %s following %s \n", kit.agent.GetName(),
                   nameOrNone(kit.target.get()));
        return warpWhereTargetIs(kit, offset, AfterWarp::goOn);
    };
    return learningPlan("WarpToTargetShipDuringCombat", ShipCell(target), rule, build);
}

Plan LeaveTerrainBeforeWarpingPlan(Ship* target) {
    const PointerCell terrain(nullptr);  // as the rule has found it
    const auto rule = [=](RShipAI& agent, Ship* other) {
        terrain.set(shipFindEnclosingTerrain(agent.ship));
        return mandateIf(terrain.get() && shipWarpAfterTargetDue(agent.ship, other) &&
                         !shipFightersOutWhenWarpDue(agent.ship, other));
    };
    const auto build = [=](const PlanKit& kit) {
        const auto* body = static_cast<const SystemBody*>(terrain.get());
        return RSequential(
            SetLeavingTerrainToWarpFlagProcess(),
            withdrawalTree(kit, LeaveTerrainProcess(body, kit.point, kit.up, kit.heading)));
    };
    return learningPlan("LeaveTerrainBeforeWarpingPlan", ShipCell(target), rule, build);
}
