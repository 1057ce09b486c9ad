#include "game/ship/systems/shading.h"

#include "engine3d/light.h"
#include "game/ship/ship.h"
#include "game/ship/systems/curves.h"
#include "game/ship/systems/generators.h"

#include <algorithm>

namespace {

enum Level : size_t { powerLevel = 1, warpLevel = 2, speedLevel = 3, sensorLevel = 7 };

struct WeaponLevels {
    size_t group, fore, aft;
};
constexpr WeaponLevels weaponLevels[] = {{1, 5, 9}, {4, 4, 8}, {2, 6, 10}};

float quotient(double part, double whole) {
    return whole == 0 ? 0 : static_cast<float>(part / whole);
}

float warpGlow(const Ship& ship) {
    constexpr float idle = 0.25f;
    const float efficiency = resourceGetEfficiency(ship.warp);
    if (ship.flags.hasAny({ShipState::warpLeaving, ShipState::warping})) return efficiency;
    if (!ship.flags.has(ShipState::warpEntering)) return efficiency * idle;
    if (!ship.warp) return 1;
    return efficiency * (static_cast<float>(ship.warpValue) / 8 * (1 - idle) + idle);
}

float firstWeaponCharge(const Resource* bank) {
    if (!bank || bank->children.empty()) return 0;
    const Resource* weapon = bank->children.front().get();
    return quotient(weapon->charge, resourceGetMaxChargeCapacity(weapon));
}

}  // namespace

void shipSetShadingLevels(const Ship* ship) {
    auto& levels = lightGetLevelTable();
    levels[powerLevel] = quotient(shipTotalPowerOutput(ship), shipTotalMaxPower(ship));
    levels[warpLevel] = std::min(warpGlow(*ship), 1.f);
    levels[speedLevel] = quotient(vectorLength(ship->velocity), ship->MaxVelocity);
    levels[sensorLevel] = resourceGetEfficiency(ship->sensors);
    for (const auto& [group, fore, aft] : weaponLevels) {
        levels[fore] = firstWeaponCharge(resourceGetForeChild(ship->weaponSystems[group]));
        levels[aft] = firstWeaponCharge(resourceGetAftChild(ship->weaponSystems[group]));
    }
}
