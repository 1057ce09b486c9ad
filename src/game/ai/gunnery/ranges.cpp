#include "game/ai/gunnery/ranges.h"

#include "game/ai/motion/queries.h"
#include "game/ai/power/usable.h"
#include "game/core/frametime.h"
#include "game/ship/ship.h"
#include "game/ship/systems/curves.h"
#include "game/weapon/arcs.h"
#include "game/weapon/readiness.h"

#include <algorithm>
#include <span>

namespace {

constexpr double longestShortRange = 30000;
constexpr double slowChargeSeconds = 10, poorWeaponFactor = 0.75;

bool hasMounts(const WeaponGroup& group) { return !group.mounts.empty(); }

bool hasWeapons(const WeaponGroup& group) {
    return std::ranges::any_of(group.mounts,
                               [](const auto& mount) { return mount.system != nullptr; });
}

double largestRange(std::span<const WeaponGroup> groups, bool (*counts)(const WeaponGroup&)) {
    double largest = 0;
    for (const WeaponGroup& group : groups)
        if (counts(group)) largest = std::max<double>(largest, group.range);
    return largest;
}

const Resource* firstChargedWeapon(const WeaponGroup& group) {
    for (const WeaponMount& mount : group.mounts)
        if (resourceGetMaxCharge(mount.system) > 0) return mount.system;
    return nullptr;
}

bool chargesSlowly(const WeaponGroup& group) {
    const Resource* weapon = firstChargedWeapon(group);
    const double rate =
        std::max(resourceGetChargeRate(weapon), resourceGetChargeRateOutputLow(weapon));
    return resourceGetMaxCharge(weapon) > slowChargeSeconds * rate;
}

// Whether the group has a forward weapon that could fire, but none that is ready.
bool foreIsCharging(const Ship* ship, int index) {
    const WeaponGroup& group = ship->weaponGroups[static_cast<size_t>(index)];
    const bool could = std::ranges::any_of(group.mounts, [](const WeaponMount& mount) {
        return weaponMountIsUsable(&mount) && weaponMountCoversQuadrant(&mount, 0);
    });
    return could && shipWeaponReadyTime(ship, shootGroup(index) | Shoot::fore) != 0;
}

}  // namespace

bool weaponMountIsUsable(const WeaponMount* mount) {
    return mount->system && resourceBelowLimit(mount->system) &&
           resourceBelowLimit(mount->system->parent);
}

double shipMaxWeaponRange(const Ship* ship) { return largestRange(ship->weaponGroups, hasMounts); }

double shipMaxMountedWeaponRange(const Ship* ship) {
    return shipIsGoneOrHulked(ship) ? 0 : largestRange(ship->weaponGroups, hasWeapons);
}

double shipMaxLauncherRange(const Ship* ship) {
    return largestRange(std::span(ship->weaponGroups).subspan(1), hasWeapons);
}

double shipShortestWeaponRange(const Ship* ship) {
    double shortest = longestShortRange;
    for (const WeaponGroup& group : ship->weaponGroups) {
        if (!hasMounts(group)) continue;
        const bool poor = group.flags.has(WeaponFlag::dissipating) || chargesSlowly(group);
        shortest = std::min(shortest, group.range * (poor ? poorWeaponFactor : 1));
    }
    return shortest;
}

bool weaponGroupRangeExceeds(const Ship* ship, int group, double distance) {
    return group >= 0 && group < weaponGroupCount &&
           ship->weaponGroups[static_cast<size_t>(group)].range > distance;
}

double weaponFamilyChargeFraction(const WeaponGroup* group) {
    const Resource* weapon = firstChargedWeapon(*group);
    const double rate = resourceGetMaxChargeRate(weapon);
    return rate > 0 ? resourceGetMaxCharge(weapon) / rate : 0;
}

bool shipWeaponsReadyToFire(const Ship* ship, ShootFlags flags) {
    for (int group = 0; group < weaponGroupCount; ++group)
        if (flags.hasAny(shootGroup(group)) &&
            shipWeaponReadyTime(ship, shootGroup(group) | (flags & shootAllArcs)) <=
                2 * mainGetFrameTime())
            return true;
    return false;
}

bool shipForeHeavyVolleyTest(const Ship* ship) {
    return !foreIsCharging(ship, 1) && !foreIsCharging(ship, 2) &&
           !foreIsCharging(ship, specialGroup);
}

bool shipPotShotWeaponsReady(const Ship* ship) {
    for (const WeaponGroup& group : ship->weaponGroups) {
        if (group.ammunition == 0) continue;
        for (const WeaponMount& mount : group.mounts)
            if (weaponMountCoversQuadrant(&mount, 0) && weaponGetReadyTime(mount.system).time > 0)
                return false;
    }
    return true;
}

WeaponMount* shipActiveSpecialMount(Ship* ship) {
    WeaponGroup& group = ship->weaponGroups[specialGroup];
    if (!ship->weaponSystems[specialGroup] || group.ammunition <= 0) return nullptr;
    for (WeaponMount& mount : group.mounts)
        if (mount.system && !mount.system->has(ResourceFlag::destroyed)) return &mount;
    return nullptr;
}

bool shipSpecialWeaponFlagged(const Ship* ship) {
    const WeaponGroup& group = ship->weaponGroups[specialGroup];
    return ship->weaponSystems[specialGroup] && group.ammunition > 0 &&
           std::ranges::any_of(group.mounts, [](const WeaponMount& mount) {
               return mount.system && mount.system->has(ResourceFlag2::engageWanted);
           });
}
