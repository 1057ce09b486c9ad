#include "game/ai/gunnery/firecontrol.h"

#include "base/text.h"
#include "game/ai/agent/shipai.h"
#include "game/ai/gunnery/bearing.h"
#include "game/ai/gunnery/guns.h"
#include "game/ai/gunnery/ranges.h"
#include "game/ai/motion/queries.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/resource/marines.h"
#include "game/resource/transporter.h"
#include "game/ship/flight/target.h"
#include "game/ship/ship.h"
#include "game/ship/systems/facings.h"
#include "game/weapon/aim.h"
#include "game/weapon/arcs.h"
#include "game/weapon/effects/gdds.h"
#include "game/weapon/fire.h"
#include "game/weapon/readiness.h"
#include "game/world/galaxy/wingmen.h"

#include <algorithm>

namespace {

constexpr decltype(&shipShootPhasersAt) shootByGroup[weaponGroupCount] = {
    shipShootPhasersAt, shipShootPhotonsAt, shipShootPhotonsAt, shipShootPhotonsAt,
    shipShootSpecialAt};

// The devices have processes of their own.
bool isReadyGun(const Ship* ship, int index, ShootFlags flags) {
    const WeaponGroup& group = ship->weaponGroups[size_t(index)];
    return flags.hasAny(shootGroup(index)) && group.ammunition != 0 &&
           group.flags.hasAny({WeaponFlag::beam, WeaponFlag::projectile}) &&
           shipWeaponReadyTime(ship, shootGroup(index) | (flags & shootAllArcs)) == 0;
}

// These go for the ship's own target, wherever they were aimed.
bool needsLock(const WeaponGroup& group) {
    return group.flags.hasAny({WeaponFlag::seeking, WeaponFlag::tractor});
}

// Null while the ship has no marines there, nor any who only wait for the beam or a shield.
const BoardingParty* marinesSentTo(Ship* ship, Ship* other) {
    if (const BoardingParty* aboard = FindBoardingParty(ship, other)) return aboard;
    const BoardingParty* const marines = shipGetMarinesParty(ship);
    if (MarinesGetTransitShip(marines) != other) return nullptr;
    const Transportable beam = IsTransportable(other, ship).result;
    const bool isTooFar = beam == Transportable::outOfRange || beam == Transportable::beamTooWeak;
    return isTooFar ? nullptr : marines;
}

double hullOf(const Ship* ship) { return ship->hull ? double{ship->hull->efficiency} : 0; }

// Raiders wreck a system, and don't want the ship. Whoever is about to lose his own can't wait for
// another.
bool wantsShip(Ship* ship, Ship* other) {
    constexpr double hullToWait = 0.25;
    const BoardingParty* const marines = marinesSentTo(ship, other);
    return marines && hullOf(ship) >= hullToWait &&
           (marines->targets.empty() || textEqualNoCase(marines->targets.front(), "Bridge"));
}

bool friendsWantShip(const RShipAI& agent, Ship* other) {
    for (Ship& ship : ships())
        if (&ship != agent.ship && wantsShip(&ship, other) && agent.IsFriend(&ship)) return true;
    return false;
}

// Escorts hold that enemy in check, and there is no other. Fighters don't count.
bool canHoldFire(const RShipAI& agent, const Ship* enemy) {
    constexpr Flags<ShipState2> others{ShipState2::carriedFighter, ShipState2::celestialBody};
    bool isEscorted = false;
    for (const Ship& ship : ships()) {
        if (&ship == enemy || shipIsGoneOrHulked(&ship) || ship.flags2.hasAny(others) ||
            !shipsInSamePlace(agent.ship, &ship))
            continue;
        if (agent.IsEnemy(&ship)) return false;
        isEscorted |= shipGetLeader(&ship) == agent.ship;
    }
    return isEscorted;
}

// It might burst under marines. Over his own, the player's gunner fires on until his ship has twice
// as much of its hull left: who holds his fire earlier loses the fight outside. With escorts he can
// do so for the last enemy, unless that one is sound and better off than he.
bool sparesHull(const RShipAI& agent, Ship* other) {
    constexpr double soundHull = 0.5;
    if (friendsWantShip(agent, other)) return true;
    const bool wantsIt = wantsShip(agent.ship, other);
    if (agent.ship != shipGetPlayer()) return wantsIt;
    if (!marinesSentTo(agent.ship, other)) return false;
    const double hull = hullOf(agent.ship), otherHull = hullOf(other);
    if (wantsIt && canHoldFire(agent, other)) return otherHull < soundHull || otherHull <= hull;
    return otherHull <= hull / 2;
}

// The next beam that breaks through might end a brittle ship. While marines fight aboard, and none
// of them is on his way home, its shield needn't come down. A player alone can't wait for them.
bool sparesShield(const RShipAI& agent, const Ship* other) {
    constexpr double brittleHull = 0.2;
    const auto comesHome = [](const auto& party) { return party->transport != nullptr; };
    return hullOf(other) < brittleHull && !other->boardingParties.empty() &&
           std::ranges::none_of(other->boardingParties, comesHome) &&
           (agent.ship != shipGetPlayer() || canHoldFire(agent, other));
}

Ship* nearestOtherEnemy(RShipAI& agent, const Ship* target, int group) {
    Ship* nearest = nullptr;
    double least = shipMaxWeaponRange(agent.ship);
    for (Ship& other : ships()) {
        if (&other == target || !agent.IsEnemy(&other) || shipIsGoneOrHulked(&other) ||
            other.flags2.has(ShipState2::celestialBody))
            continue;
        const double gap = shipGapDistance(agent.ship, &other);
        if (gap > least || !shipAICanShootAt(agent, &other) ||
            shipAIWouldHitMarines(agent, group, &other))
            continue;
        nearest = &other;
        least = gap;
    }
    return nearest;
}

}  // namespace

ShootFlags shootFlagsCompleted(ShootFlags flags) {
    if (!flags.hasAny(shootAllArcs)) flags.set(shootAllArcs);
    if (!flags.hasAny(shootAllGroups)) flags.set(shootUsualWeapons & shootAllGroups);
    return flags;
}

bool shipAIWouldHitMarines(const RShipAI& agent, int group, Ship* other) {
    return other &&
           (group > 0 || shipTargetFacingShieldDown(agent.ship, other) ||
            sparesShield(agent, other)) &&
           sparesHull(agent, other);
}

bool shipAICanShootAt(RShipAI& agent, const Ship* other) {
    constexpr Flags<ShipState> outOfPlay{ShipState::hidden, ShipState::absent,
                                         ShipState::exploding};
    return shipIsValid(other) && other != agent.ship && other != shipGetCameraShip() &&
           !other->flags.hasAny(outOfPlay) && !other->flags2.has(ShipState2::inStatisticalBattle) &&
           shipsInSamePlace(agent.ship, other) && agent.CanSee(other);
}

bool shipAIFireGroupAt(Ship* ship, int group, ShootFlags arcs, Ship* other) {
    if (!shipIsValid(ship) || !shipIsValid(other)) return false;
    const ShootFlags flags = shootGroup(group) | (arcs & shootAllArcs);
    const WeaponGroup& weapons = ship->weaponGroups[size_t(group)];
    if (weapons.ammunition == 0 || shipGapDistance(ship, other) > *GetWeaponRange(ship, flags))
        return false;
    // Far cheaper than the choice of a point on its hull.
    if (!shipFindFiringMount(ship, flags, shipPosition(other))) return false;

    const DVector point = shipFrameFromWorld(other, shipAttackPointOn(ship, other));
    if (!shootByGroup[group](ship, other, point, true, flags)) return false;
    // The weapon itself fires in the power pass, later in this frame.
    if (needsLock(weapons) && shipIsValid(other) && shipTargetShip(ship) != other)
        shipSetTargetObject(ship, other);
    return true;
}

void shipAIFireWeapons(RShipAI& agent, Ship* target, ShootFlags flags, OtherEnemies others) {
    Ship* ship = agent.ship;
    if (shipGetGdds(ship)) return;
    flags = shootFlagsCompleted(flags);
    if (!shipAICanShootAt(agent, target)) target = nullptr;

    for (int group = 0; group < weaponGroupCount && shipIsValid(ship); ++group) {
        if (!isReadyGun(ship, group, flags)) continue;
        if (!shipAIWouldHitMarines(agent, group, target) &&
            shipAIFireGroupAt(ship, group, flags, target))
            continue;
        // The lock stays on a target that is in sight, and where the player has put it.
        const bool keepsLock = target || ship == shipGetPlayer();
        if (others == OtherEnemies::spared ||
            (keepsLock && needsLock(ship->weaponGroups[size_t(group)])))
            continue;
        shipAIFireGroupAt(ship, group, flags, nearestOtherEnemy(agent, target, group));
    }
}

void shipAIFireBlindly(Ship* ship, ShootFlags flags) {
    flags = shootFlagsCompleted(flags);
    for (int group = 0; group < weaponGroupCount; ++group) {
        if (!isReadyGun(ship, group, flags)) continue;
        // A deleted ship has no mounts left.
        auto& mounts = ship->weaponGroups[size_t(group)].mounts;
        for (size_t i = 0; i < mounts.size(); ++i)
            if (weaponMountMatchesShootFlags(&mounts[i], flags & shootAllArcs) &&
                weaponGetReadyTime(mounts[i].system))
                weaponMountFire(&mounts[i]);
    }
}
