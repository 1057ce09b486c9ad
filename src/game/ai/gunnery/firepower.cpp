#include "game/ai/gunnery/firepower.h"

#include "game/ai/motion/agentmotion.h"
#include "game/ai/motion/emergency.h"
#include "game/ship/ship.h"
#include "game/weapon/arcs.h"
#include "game/weapon/readiness.h"

#include <algorithm>

namespace {

// Negative: never. A breakdown passes, so it only delays a weapon.
double secondsUntilReady(const Ship* ship, const WeaponMount& mount) {
    if (shipIsBrokenDown(ship) && weaponIsUsable(mount.system))
        return shipFindAgentMotion(ship)->breakdownCountdown;
    return weaponGetReadyTime(mount.system).time;
}

}  // namespace

double shipArcFamilyExpectedDamage(const Ship* ship, int arc, int index, double seconds) {
    const WeaponGroup& group = ship->weaponGroups[static_cast<size_t>(index)];
    double sum = 0;
    int shots = 0;
    for (const WeaponMount& mount : group.mounts) {
        if (shots >= group.ammunition) break;
        if (!weaponMountCoversQuadrant(&mount, arc)) continue;
        const double wait = secondsUntilReady(ship, mount);
        if (wait < 0) continue;
        sum += std::max(0.0, seconds - wait);
        ++shots;
    }
    return group.damage / seconds * sum;
}

double shipExpectedWeaponDamage(const Ship* ship, int arc) {
    double sum = 0;
    for (int group = weaponGroupCount - 1; group >= 0; --group)
        sum += shipArcFamilyExpectedDamage(ship, arc, group, expectedDamageSeconds);
    return sum;
}
