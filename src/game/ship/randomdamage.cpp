#include "base/random.h"
#include "game/ship/ship.h"
#include "game/ship/systems/damage.h"

void shipDamageRandomSystem(Ship* ship, float amount) {
    Resource* damaged = nullptr;
    if (!ship->hullDamageReceivers.empty()) {
        const float count = static_cast<float>(ship->hullDamageReceivers.size());
        damaged = ship->hullDamageReceivers[static_cast<size_t>(randFloat(count))];
    }
    if (!damaged) damaged = ship->hull;
    resourceDamage(damaged, DamageKind::impact, amount);
}
