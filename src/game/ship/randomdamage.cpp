#include "base/random.h"
#include "game/ship/ship.h"
#include "game/ship/shipupdate.h"

void shipDamageRandomSystem(Ship* ship, float amount) {
    constexpr int byShot = 1;
    Resource* damaged = nullptr;
    if (!ship->hullDamageReceivers.empty()) {
        const float count = static_cast<float>(ship->hullDamageReceivers.size());
        damaged = ship->hullDamageReceivers[static_cast<size_t>(randFloat(count))];
    }
    if (!damaged) damaged = ship->hull;
    if (damaged && damaged->damageHandler) damaged->damageHandler(*damaged, byShot, amount);
}
