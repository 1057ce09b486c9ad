#include "game/ai/plan/crewplans.h"

#include "game/ai/gunnery/firecontrol.h"
#include "game/ai/plan/builders.h"
#include "game/ai/plan/stopplans.h"
#include "game/ai/power/allocation.h"
#include "game/ai/process/flyto.h"
#include "game/ship/ship.h"

#include <algorithm>

namespace {

IntCell cellOf(ShootFlags flags) { return IntCell(int(flags.word())); }

ProcessPtr idle() { return waitSeconds(-1); }

ProcessPtr ShootAtAgentsTarget() {
    return shipProcess("ShootAtAgentsTarget", {}, {}, [](const ShipStep& step) {
        const bool exclusive = step.agent.mode.has(AgentMode::exclusiveTarget);
        shipAIFireWeapons(step.agent, step.agent.target(), shootUsualWeapons,
                          exclusive ? OtherEnemies::spared : OtherEnemies::firedAt);
        return Status::running;
    });
}

// The plan before may have left guns without power: then the captain shares it out again.
ProcessPtr KeepGunsPowered() {
    return shipProcess("KeepGunsPowered", {}, {}, [isNeeded = false](const ShipStep& step) mutable {
        const auto isDark = [](const Resource* bank) { return bank && !resourceIsOnline(bank); };
        isNeeded |= std::ranges::any_of(step.ship->weaponGroups[0].arcSystems, isDark);
        if (isNeeded) powerAllocate(step.ship, step.agent.target(), PowerMode::fightingInPlace);
        return Status::running;
    });
}

ProcessPtr withPower(const PlanKit& kit, ProcessPtr shoot) {
    const bool playerDecides = kit.ship == shipGetPlayer();
    return RDisabling(std::move(shoot), playerDecides ? idle() : KeepGunsPowered());
}

ProcessPtr IfAIFliesShip() {
    return shipProcess("IfAIFliesShip", {}, {}, [](const ShipStep& step) {
        return succeedElseFail(step.ship->aiFlags.has(AiFlag::AI_FLYS_SHIP));
    });
}

// A ship that nobody steers turns to the target if it has to, and then has to be stopped again.
Plan oneShotPlan(std::string_view name, Ship* target, ShootFlags flags) {
    return leafPlan(name, ShipCell(target), [=](const PlanKit& kit) {
        ProcessPtr turn = kit.ship == shipGetPlayer()
                              ? idle()
                              : RDisabling(RTurnToShip(kit.target, kit.point, kit.heading),
                                           helmFor(kit, kit.target));
        return RDisabling(
            RSequential(RDisabling(ShootOnce(kit.target, cellOf(flags)), std::move(turn)),
                        RIfThenElse(IfAIFliesShip(), slowDownGently(kit.ship), idle())),
            kit.power(PowerMode::fightingInPlace));
    });
}

}  // namespace

Plan AIGunnerPlan(ShootFlags flags) {
    return shipPlan("AIGunnerPlan", [=](RShipAI&) { return ShootByGunnerMode(cellOf(flags)); });
}

Plan ShootAtWhatUserTargetedPlan(ShootFlags flags) {
    return leafPlan("ShootAtWhatUserTargetedPlan", [=](const PlanKit& kit) {
        return withPower(kit, ShootAtWhatUserTargeted(cellOf(flags)));
    });
}

Plan BlindlyShootPlan(ShootFlags flags) {
    return leafPlan("BlindlyShootPlan", [=](const PlanKit& kit) {
        return RDisabling(ShootBlindly(cellOf(flags)), kit.power(PowerMode::fightingInPlace));
    });
}

Plan JustShootPlan() {
    return leafPlan("JustShootPlan",
                    [](const PlanKit& kit) { return withPower(kit, ShootAtAgentsTarget()); });
}

Plan ShootPhaser1xPlan(Ship* target, ShootFlags flags) {
    return oneShotPlan("ShootPhaser1xPlan", target, flags);
}

Plan ShootPhoton1xPlan(Ship* target, ShootFlags flags) {
    return oneShotPlan("ShootPhoton1xPlan", target, flags);
}
