#include "game/ai/gunnery/trigger.h"

#include "game/ai/gunnery/bearing.h"
#include "game/ai/gunnery/ranges.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/core/options.h"
#include "game/ship/flight/target.h"
#include "game/ship/ship.h"
#include "game/weapon/aim.h"
#include "game/weapon/arcs.h"
#include "game/weapon/effects/gdds.h"
#include "game/weapon/fire.h"
#include "game/weapon/readiness.h"

namespace {

Ship* aimedAt(Ship* ship, const WeaponMount& mount) {
    Ship* target = shipTargetShip(ship);
    // An aimed shot would end the ship's own field.
    const bool aims = target && shipsInSamePlace(ship, target) && !shipGetGdds(ship) &&
                      !mount.group->flags.hasAny({WeaponFlag::boreSight, WeaponFlag::gdds});
    return aims ? target : nullptr;
}

bool fireAt(Ship* ship, WeaponMount* mount, Ship* target) {
    const DVector point = shipAttackPointOn(ship, target);
    return mountCanAimAt(ship, point, mount) &&
           shipTryFire(ship, mount, target, point, false, false);
}

// Whoever sits in the gunnery chair looks at his target, and doesn't see where the guns' own axis
// leads, unless he aims by hand. The devices tell what keeps them from firing.
bool mayFireAlongAxis(const Ship& ship, const WeaponGroup& group) {
    return !ship.flags2.has(ShipState2::gunnery) || !optionsPadlock() ||
           &group == &ship.weaponGroups[specialGroup];
}

void fireGroup(Ship* ship, WeaponGroup& group, ShootFlags arcs) {
    if (const GddsField* field = shipGetGdds(ship); field && group.flags.has(WeaponFlag::gdds)) {
        if (gddsIsOn(field)) weaponMountFire(field->mount);
        return;
    }
    // A shot may run a script, and that may delete the ship.
    for (size_t i = 0; shipIsValid(ship) && i < group.mounts.size(); ++i) {
        WeaponMount* mount = &group.mounts[i];
        if (!weaponMountMatchesShootFlags(mount, arcs) || !weaponGetReadyTime(mount->system) ||
            mount->system->has(ResourceFlag2::engageWanted))
            continue;
        Ship* const target = aimedAt(ship, *mount);
        if (target && (fireAt(ship, mount, target) || !mayFireAlongAxis(*ship, group))) continue;
        weaponMountFire(mount);
    }
}

}  // namespace

void shipFireWeaponsAtTarget(Ship* ship, ShootFlags flags) {
    for (int group = 0; group < weaponGroupCount && shipIsValid(ship); ++group)
        if (flags.hasAny(shootGroup(group)))
            fireGroup(ship, ship->weaponGroups[static_cast<size_t>(group)], flags & shootAllArcs);
}
