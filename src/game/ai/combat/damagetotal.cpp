#include "game/ai/combat/damagetotal.h"

#include "game/ai/gunnery/targetvalue.h"
#include "game/ship/ship.h"

namespace {

double sumOverSystems(const Ship* ship, double (*measure)(const Resource*)) {
    if (!ship) return 0;
    double sum = 0;
    for (const Resource* facing : shipShieldFacings(ship)) sum += measure(facing);
    for (const Resource* group : ship->weaponSystems) {
        if (!group) continue;
        for (const auto& bank : group->children) sum += measure(bank.get());
    }
    for (const Resource* system :
         {ship->impulse, ship->auxiliary, ship->warp, ship->scanners, ship->ecm, ship->comm,
          ship->jamming, ship->lifeSupport, ship->hull, ship->transporter, ship->tractorBeam,
          ship->probe, ship->security, ship->damageControl, ship->medical, ship->shuttle,
          ship->bridge})
        sum += measure(system);
    return sum;
}

bool isLost(const Ship* ship) {
    return ship->flags.hasAny({ShipState::destroyed, ShipState::disabled, ShipState::exploding}) ||
           ship->flags2.hasAny({ShipState2::aiTickOnly, ShipState2::warpAiTick});
}

}  // namespace

double resourceDamageValue(const Resource* system) {
    return system ? resourceTargetValue(system) * (1 - system->efficiency) : 0;
}

double shipTotalDamage(const Ship* ship) {
    return ship && isLost(ship) ? shipTotalValue(ship) : sumOverSystems(ship, resourceDamageValue);
}

double shipTotalValue(const Ship* ship) { return sumOverSystems(ship, resourceTargetValue); }
