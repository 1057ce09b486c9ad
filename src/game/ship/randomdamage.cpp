#include "base/random.h"
#include "game/ship/ship.h"
#include "game/ship/shipupdate.h"
#include "game/ship/systems/damage.h"

void shipDamageRandomSystem(Ship* ship, float amount) {
    Resource* damaged = nullptr;
    if (!ship->damageables.empty()) {
        const float count = static_cast<float>(ship->damageables.size());
        damaged = ship->damageables[static_cast<size_t>(randFloat(count))];
    }
    if (!damaged) damaged = ship->defaultDamage;
    resourceDamage(damaged, DamageKind::impact, amount);
}
