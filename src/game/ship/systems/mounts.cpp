#include "game/ship/systems/mounts.h"

#include "game/ship/record.h"
#include "game/weapon/fire.h"

namespace {

constexpr size_t primary = 0, secondary = 1, special = 4;

template <class AnyShip>
auto* mountOf(AnyShip* ship, size_t group, int index) {
    auto* mounts = ship ? &ship->weaponGroups[group].mounts : nullptr;
    const auto place = static_cast<size_t>(index);
    return mounts && place < mounts->size() ? &(*mounts)[place] : nullptr;
}

Resource* systemOf(const WeaponMount* mount) { return mount ? mount->system : nullptr; }

void fireAhead(WeaponMount* mount) {
    if (!mount) return;
    mount->fireDirection = mount->direction;
    weaponMountFire(mount);
}

}  // namespace

Resource* shipGetPrimaryMountSystem(const Ship* ship, int mount) {
    return systemOf(mountOf(ship, primary, mount));
}

Resource* shipGetSecondaryMountSystem(const Ship* ship, int mount) {
    return systemOf(mountOf(ship, secondary, mount));
}

Resource* shipGetSpecialMountSystem(const Ship* ship, int mount) {
    return systemOf(mountOf(ship, special, mount));
}

void shipFirePrimaryMountAhead(Ship* ship, int mount) { fireAhead(mountOf(ship, primary, mount)); }

void shipFireSecondaryMountAhead(Ship* ship, int mount) {
    fireAhead(mountOf(ship, secondary, mount));
}

void shipFireSecondaryMountAt(Ship* ship, int mount, const Vector& direction, int shotTimeMs) {
    WeaponMount* const firing = mountOf(ship, secondary, mount);
    if (!firing) return;
    shipFireWeapon(ship, mount, secondary, &direction, nullptr);
    // The request has stored the group's time; the shot leaves only in the next power pass.
    firing->flightTime = shotTimeMs;
}

void shipFireGroupAt(Ship* ship, int group, const Vector& point, const Vector& direction) {
    if (ship) shipFireWeapon(ship, 0, group, &direction, &point);
}
