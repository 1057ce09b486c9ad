#include "game/ship/systems/facings.h"

#include "game/ship/ship.h"
#include "game/ship/systems/curves.h"

#include <numbers>

namespace {

bool isUp(const Resource* facing) {
    return resourceGetAvailableCharge(facing) > 0 && !facing->has(ResourceFlag::destroyed) &&
           resourceGetCondition(facing) < facing->outputParams.dhigh;
}

}  // namespace

bool shipTargetFacingShieldDown(const Ship* ship, const Ship* target) {
    constexpr double cos45 = std::numbers::sqrt2 / 2;
    const Vector toShip = vectorNormalized(ship->object->position - target->object->position);
    const auto along = [&](int axis) {
        return vectorDot(toShip, target->object->orientation.column(axis));
    };
    const std::array towardShip{along(2), -along(2), along(0), -along(0), along(1), -along(1)};
    const auto facings = shipShieldFacings(target);
    for (size_t i = 0; i < facings.size(); ++i)
        if (towardShip[i] >= -cos45 && !isUp(facings[i])) return true;
    return false;
}
