#include "game/ai/power/management.h"

#include "game/ai/agent/shipprocess.h"
#include "game/ai/gunnery/bearing.h"
#include "game/ai/power/allocation.h"

namespace {

// By PowerMode.
constexpr const char* names[] = {"PowerManagement",
                                 "PowerManagementWhileFlyingAwayFrom",
                                 "PowerManagementWhileFightingInPlace",
                                 "PowerManagementWhileGoingTowardsEnemy",
                                 "PowerManagementWhileBoarding",
                                 "PowerManagementWhileTractoring",
                                 "PowerManagementWhileSearchingForCloakedShip",
                                 "PowerManagementWhileFightingTractoring",
                                 "PowerManagementWhileUsingGDDS",
                                 "PowerManagementWhileWarping"};

}  // namespace

ProcessPtr powerManagement(PowerMode mode, ShipCell other) {
    return shipProcess(names[size_t(mode)], {other}, {}, [=](const ShipStep& step) {
        const bool shieldInTheWay = mode == PowerMode::boarding && other.get() &&
                                    shipFacingShieldIsFirst(step.ship, other.get());
        powerAllocate(step.ship, other.get(), shieldInTheWay ? PowerMode::fightingInPlace : mode);
        return Status::running;
    });
}

ProcessPtr PowerManagementWhileFlyingAwayFrom(ShipCell other) {
    return powerManagement(PowerMode::flyingAway, other);
}

ProcessPtr PowerManagementWhileFightingInPlace(ShipCell other) {
    return powerManagement(PowerMode::fightingInPlace, other);
}

ProcessPtr PowerManagementWhileGoingTowardsEnemy(ShipCell other) {
    return powerManagement(PowerMode::goingTowardsEnemy, other);
}

ProcessPtr PowerManagementWhileBoarding(ShipCell other) {
    return powerManagement(PowerMode::boarding, other);
}

ProcessPtr PowerManagementWhileTractoring(ShipCell other) {
    return powerManagement(PowerMode::tractoring, other);
}

ProcessPtr PowerManagementWhileSearchingForCloakedShip(ShipCell other) {
    return powerManagement(PowerMode::searchingForCloaked, other);
}

ProcessPtr PowerManagementWhileFightingTractoring(ShipCell other) {
    return powerManagement(PowerMode::fightingWhileTractoring, other);
}

ProcessPtr PowerManagementWhileUsingGDDS(ShipCell other) {
    return powerManagement(PowerMode::usingGdds, other);
}

ProcessPtr PowerManagementWhileWarping() { return powerManagement(PowerMode::warping); }

ProcessPtr PowerManagementWhileWaiting() {
    return shipProcess("PowerManagementWhileWaiting", {}, {}, [](const ShipStep& step) {
        const bool down = step.agent.mode.has(AgentMode::shieldsDownWhileWaiting);
        powerAllocate(step.ship, nullptr, PowerMode::flyingAway,
                      down ? ShieldOrder::down : ShieldOrder::up);
        return Status::running;
    });
}

ProcessPtr MonitorPowerForNonPlayerOnly(IntCell isPlayer) {
    return shipProcess("MonitorPowerForNonPlayerOnly", {isPlayer}, {}, [=](const ShipStep& step) {
        if (isPlayer.get() == 0) powerAllocate(step.ship, nullptr, PowerMode::warping);
        return Status::running;
    });
}
