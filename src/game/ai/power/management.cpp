#include "game/ai/power/management.h"

#include "base/notyet.h"

ProcessPtr powerManagement(PowerMode, ShipCell) {
    NOT_YET();
    return std::make_unique<RProcess>("PowerManagement");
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

ProcessPtr MonitorPowerForNonPlayerOnly(IntCell) { return powerManagement(PowerMode::warping); }
