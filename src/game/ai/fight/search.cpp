#include "game/ai/fight/search.h"

#include "game/ai/combat/cloaking.h"
#include "game/ai/fight/maneuver.h"
#include "game/ai/process/behavior.h"
#include "game/ai/process/orbit.h"
#include "game/ai/process/pursuit.h"
#include "game/ai/process/sensing.h"
#include "game/ai/warp/warpstate.h"
#include "game/ship/ship.h"

namespace {

ProcessPtr hunt(const PlanKit& kit) {
    constexpr double nearest = 1000, farthest = 3500;
    const VectorCell lastSeen(DVector{});
    const NumberCell standoff(randomBetween(1400, 1900));
    const NumberCell least(bothRadii(kit) + nearest), most(bothRadii(kit) + farthest);
    const NumberCell radius(most.get());
    ProcessPtr steer = RecurrentIfThenElse(
        IfSeesThenSucceedElseFail(kit.target),
        RConcurrent(RStickToTargetShip(kit.target, standoff, kit.point, kit.heading),
                    GetShipPosition(kit.target, lastSeen)),
        RConcurrent(AdjustLoiterRadius(lastSeen, least, most, radius),
                    RBuzzAroundPoint(lastSeen, radius, kit.point, kit.heading)));
    return RSequential(RDisabling(GetShipPosition(ShipCell(kit.ship), lastSeen), RSucceed()),
                       RDisabling(std::move(steer), helmFor(kit, kit.target)));
}

ProcessPtr clearSearchFlagOnRelease() {
    return shipProcess(
        "ClearSearchFlagOnRelease", {}, {}, [](const ShipStep&) { return Status::running; },
        [](RShipAI& agent) { agent.mode.clear(AgentMode::searchingForCloaked); });
}

ProcessPtr searchTree(const PlanKit& kit, ProcessPtr until) {
    constexpr double amfpGap = 2000;
    return RSequential(
        SetSearchingForCloakedShipFlagProcess(),
        RDisabling(clearSearchFlagOnRelease(), kit.gone(), kit.guns(amfpGap), hunt(kit),
                   kit.power(PowerMode::searchingForCloaked), std::move(until)));
}

Verdict searchRule(RShipAI& agent, Ship* target) {
    return mandateIf(!agent.NearestPlanet() && shipShouldSearchForCloakedShip(&agent, target));
}

}  // namespace

bool shipShouldSearchForCloakedShip(RShipAI* agent, const Ship* other) {
    constexpr double patience = 2.5;
    return shipIsValid(other) && !ShipIsWarping(agent->ship) &&
           other->flags.has(ShipState::cloaked) && agent->TimeSinceGlimpse(other) > patience &&
           !agent->mode.has(AgentMode::searchingForCloaked);
}

Plan SearchForCloakedShipWhileFightingPlan(Ship* target) {
    return maneuverPlan(
        "SearchForCloakedShipWhileFightingPlan", target, searchRule, [](const PlanKit& kit) {
            const NumberCell sightRange(15000);
            return searchTree(kit,
                              SucceedWhenWeCanSeeEnemyAndHeIsWithinRange(kit.target, sightRange));
        });
}

Plan SearchForCloakedShipPlan(Ship* target, ShootFlags flags) {
    return maneuverPlan("SearchForCloakedShipPlan", target, spaceRule, [flags](const PlanKit& kit) {
        kit.shoot.set(int(flags.word()));
        return searchTree(kit, MonitorCloaking());
    });
}
