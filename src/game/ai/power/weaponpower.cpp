#include "game/ai/power/weaponpower.h"

#include "game/ai/agent/enemies.h"
#include "game/ai/core/random.h"
#include "game/ai/gunnery/bearing.h"
#include "game/ai/gunnery/ranges.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/ship/flight/commands.h"
#include "game/ship/ship.h"
#include "game/weapon/arcs.h"

#include <algorithm>

namespace {

constexpr size_t groupOrder[] = {1, 2, 3, 0, 4};
constexpr size_t noArc = weaponArcCount;
constexpr float soundEfficiency = 0.95f;

size_t arcOf(const WeaponMount& mount) {
    if (!mount.system || !mount.system->parent) return noArc;
    const auto& banks = mount.group->arcSystems;
    return size_t(std::ranges::find(banks, mount.system->parent) - banks.begin());
}

// The arc in which the other ship lies, and then the rest.
std::array<size_t, weaponArcCount> arcOrder(const Ship* ship, const Ship* other) {
    std::array<size_t, weaponArcCount> arcs{0, 1, 2, 3};
    const auto first = arcs.begin() + (shipIsValid(other) ? shipGetQuadrant(ship, other) : 0);
    std::rotate(arcs.begin(), first, first + 1);
    return arcs;
}

bool isOpponent(const Ship* ship, const Ship* other) {
    return other != ship && other != shipGetCameraShip() &&
           !other->flags2.hasAny({ShipState2::celestialBody, ShipState2::hulk}) &&
           shipsInSamePlace(ship, other) && shipAIIsEnemy(ship, other);
}

// What the ship can do while a group charges.
struct Leeway {
    double range = 0, angle = 0;
};

void markBanksBearingOn(const DVector& point, const WeaponGroup& group, double angle,
                        std::array<bool, weaponArcCount>& arcs) {
    for (const WeaponMount& mount : group.mounts)
        if (const size_t arc = arcOf(mount); arc != noArc && !arcs[arc])
            arcs[arc] = mountCanHitPointWithin(group.ship, point, &mount, angle);
}

bool isFiring(const WeaponGroup& group, size_t arc) {
    return std::ranges::any_of(group.mounts, [arc](const WeaponMount& mount) {
        return arcOf(mount) == arc && mount.system->efficiency >= soundEfficiency &&
               mount.system->flags2.hasAny(
                   {ResourceFlag2::engageRequested, ResourceFlag2::engaged});
    });
}

void overcharge(Resource* bank, PowerBudget& budget) {
    if (bank->efficiency < soundEfficiency) return;
    const bool daring = bank->efficiency >= 1 && RandomUniform() < 0.5;
    powerGrantExtra(bank, budget, (daring ? 1.5 : 1.25) * resourceLeastPower(bank));
}

}  // namespace

BearingBanks shipFindBearingBanks(const Ship* ship) {
    const double speed = shipGetFullPowerImpulseSpeed(ship);
    const double turnRate = std::max(ship->MaxAngularVelocity.x, ship->MaxAngularVelocity.y);
    std::array<Leeway, weaponGroupCount> leeways;
    for (size_t i = 0; i < leeways.size(); ++i) {
        const double seconds = weaponFamilyChargeFraction(&ship->weaponGroups[i]);
        leeways[i] = {ship->weaponGroups[i].range + ship->radius + seconds * speed,
                      seconds * turnRate};
    }

    BearingBanks bearing{};
    for (const Ship& other : ships()) {
        if (!isOpponent(ship, &other)) continue;
        const double distance = shipDistance(ship, &other) - other.radius;
        for (size_t i = 0; i < leeways.size(); ++i)
            if (ship->weaponGroups[i].ammunition > 0 && distance <= leeways[i].range)
                markBanksBearingOn(shipPosition(&other), ship->weaponGroups[i], leeways[i].angle,
                                   bearing[i]);
    }
    return bearing;
}

void shipGrantWeaponsThatBear(Ship* ship, const Ship* other, const BearingBanks& bearing,
                              PowerBudget& budget) {
    for (const size_t arc : arcOrder(ship, other))
        for (const size_t index : groupOrder) {
            if (!bearing[index][arc]) continue;
            const WeaponGroup& group = ship->weaponGroups[index];
            powerGrantMinimum(group.arcSystems[arc], budget);
            if (group.flags.has(WeaponFlag::tractor)) powerGrantMinimum(ship->tractorBeam, budget);
        }
    shipOverchargeWeapons(ship, other, budget);
}

void shipOverchargeWeapons(Ship* ship, const Ship* other, PowerBudget& budget) {
    if (!budget.enforce || !shipIsValid(ship) || !shipIsValid(other)) return;
    const double gap = shipGapDistance(ship, other);
    for (const WeaponGroup& group : std::span(ship->weaponGroups).subspan(1)) {
        if (group.range / 2 < gap) continue;
        for (size_t arc = 0; arc < weaponArcCount; ++arc)
            if (isFiring(group, arc)) overcharge(group.arcSystems[arc], budget);
    }
}

double shipLeastPowerToFire(const Ship* ship, const Ship* other, const BearingBanks& bearing) {
    for (const size_t arc : arcOrder(ship, other))
        for (const size_t index : groupOrder) {
            const Resource* bank = ship->weaponGroups[index].arcSystems[arc];
            if (bearing[index][arc] && bank &&
                (!bank->has(ResourceFlag::destroyed) || !bank->children.empty()))
                return resourceLeastPower(bank);
        }
    return 0;
}

double shipLeastPowerToFire(const Ship* ship, const Ship* other) {
    return shipLeastPowerToFire(ship, other, shipFindBearingBanks(ship));
}
