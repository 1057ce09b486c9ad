#include "game/weapon/readiness.h"

#include "game/ai/motion/emergency.h"
#include "game/ai/warp/warpstate.h"
#include "game/ship/ship.h"
#include "game/ship/systems/curves.h"
#include "game/weapon/arcs.h"

#include <algorithm>

namespace {

bool isUsable(const Resource* system) {
    return resourceIsOnline(system) && !system->has(ResourceFlag::destroyed);
}

}  // namespace

bool shipCloakStopsFire(const Ship* ship) {
    return ship->flags.hasAny(shipCloakStates) &&
           !ship->flags2.has(ShipState2::canShootWhileCloaked);
}

bool weaponIsUsable(const Resource* weapon) { return isUsable(weapon) && isUsable(weapon->parent); }

WeaponReadiness weaponGetReadyTime(const Resource* weapon) {
    if (!weaponIsUsable(weapon)) return {};
    const Ship* ship = weapon->ship;
    if (ShipIsWarpingWithDrive(ship) || shipCloakStopsFire(ship) || shipIsBrokenDown(ship))
        return {};
    WeaponReadiness readiness;
    for (const Resource* system : {weapon, static_cast<const Resource*>(weapon->parent)})
        if (system->has(ResourceFlag::charging))
            readiness.time = std::max<double>({readiness.time, 0, resourceGetTimeToCharge(system)});
    if (readiness.time >= 0 || weapon->has(ResourceFlag2::engaged)) return readiness;
    return {true, 0};
}

double shipPhaserReadyTime(const Ship* ship, ShootFlags arcs) {
    return shipWeaponReadyTime(ship, (arcs & shootAllArcs) | Shoot::primary);
}

double shipWeaponReadyTime(const Ship* ship, ShootFlags flags) {
    const int group = shootFirstGroup(flags);
    if (!ship || group < 0) return weaponNeverReady;
    double soonest = weaponNeverReady;
    for (const WeaponMount& mount : ship->weaponGroups[static_cast<size_t>(group)].mounts) {
        if (!weaponMountMatchesShootFlags(&mount, flags & shootAllArcs)) continue;
        const WeaponReadiness readiness = weaponGetReadyTime(mount.system);
        if (readiness) return 0;
        if (readiness.time > 0) soonest = std::min(soonest, readiness.time);
    }
    return soonest;
}

double shipSpecialReadyTime(const Ship* ship, ShootFlags arcs) {
    return shipWeaponReadyTime(ship, (arcs & shootAllArcs) | Shoot::special);
}
