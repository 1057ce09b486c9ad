#include "game/ship/systems/facings.h"

#include "game/ship/flight/target.h"
#include "game/ship/ship.h"
#include "game/ship/systems/curves.h"

bool shipTargetFacingShieldDown(const Ship* ship, const Ship* target) {
    const Resource* const facing = shipGetShieldFacing(ship, target);
    return resourceGetAvailableCharge(facing) <= 0 || facing->has(ResourceFlag::destroyed) ||
           resourceGetCondition(facing) >= facing->outputParams.dhigh;
}
