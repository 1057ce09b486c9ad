#include "game/weapon/effects/tractorweapons.h"

#include "game/core/clock.h"
#include "game/core/debug.h"
#include "game/core/frametime.h"
#include "game/ship/flight/target.h"
#include "game/ship/life/services.h"
#include "game/ship/ship.h"
#include "game/ship/systems/curves.h"
#include "game/ship/systems/damage.h"
#include "game/ship/systems/statistics.h"
#include "game/weapon/effects/tractor.h"
#include "game/weapon/effects/tractorsounds.h"
#include "game/weapon/rayhit.h"
#include "game/weapon/shipshape.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double turbulenceSeconds = 8, cageSeconds = 4, cageClosingSeconds = 2;
constexpr double pulsePeriod = 3, pulsePeriods = 5.5;
constexpr double damageSoundSeconds = 2;
constexpr float facingShare = 0.34f, sideShare = 0.165f;

void playDamageSound(TractorLink& link, const char* weapon) {
    const double now = clockGetRealTime();
    if (now - link.lastDamageSound <= damageSoundSeconds) return;
    link.lastDamageSound = now;
    debugPrint("Playing damage sound for %s\n", weapon);
    tractorDamageEffects(link.holder.get(), link.held.get(), link.mount);
}

bool shake(TractorLink& link, double elapsed, double) {
    playDamageSound(link, "GHRC");
    if (!netIsRemoteObject(link.held.get())) {
        damageStatsSetSource(link.holder.get(), true);
        const double amount = resourceGetParentOutput(link.mount->system) * mainGetFrameTime();
        shipDamageRandomSystem(link.held.get(), static_cast<float>(amount));
    }
    return elapsed <= turbulenceSeconds;
}

bool cage(TractorLink& link, double elapsed, double) {
    link.holder->flags2.set(ShipState2::caging);
    link.held->flags2.set(ShipState2::caged);
    link.held->webWeaver = link.holder;
    if (elapsed < cageClosingSeconds) link.held->webTime = 0;
    resourceSetCharge(link.mount->system, 0);
    return elapsed <= cageSeconds;
}

// Takes from all facings but the far one, and returns how much they had to give.
float drainShields(const Ship* holder, const Ship* held, float amount) {
    const Resource* front = shipGetShieldFacing(holder, held);
    if (resourceGetAvailableCharge(front) <= 0) return 0;
    const auto facings = shipShieldFacings(held);  // opposite ones stand in pairs
    const auto opposite = (std::ranges::find(facings, front) - facings.begin()) ^ 1;
    float drained = 0;
    for (ptrdiff_t i = 0; i < std::ssize(facings); ++i) {
        Resource* facing = facings[static_cast<size_t>(i)];
        if (!facing || i == opposite) continue;
        const float before = resourceGetAvailableCharge(facing);
        shieldAdjustStrength(facing, amount * (facing == front ? facingShare : sideShare));
        drained += before - resourceGetAvailableCharge(facing);
    }
    return drained;
}

void firePulse(Ship* holder, Ship* held, float amount) {
    debugPrint("QCB. . . . PULSE!!!!\n");
    damageStatsSetSource(holder, true);
    const float rest = amount - drainShields(holder, held, amount);
    if (rest <= 0.001f) return;
    Vector direction = held->object->position - holder->object->position;
    const float distance = vectorNormalize(direction);
    const HullForRays hull(held);
    weaponBeamHitShip(held, held->object,
                      {.shooter = holder,
                       .origin = holder->object->position,
                       .direction = direction,
                       .range = distance,
                       .damage = rest,
                       .forceLocal = true});
}

bool pulse(TractorLink& link, double elapsed, double now) {
    playDamageSound(link, "QCB");
    if (!netIsRemoteObject(link.held.get()) &&
        std::trunc(link.now / pulsePeriod) != std::trunc(now / pulsePeriod))
        firePulse(link.holder.get(), link.held.get(), resourceGetParentOutput(link.mount->system));
    if (elapsed / pulsePeriod < pulsePeriods) return true;
    debugPrint("QCB. . .  OFF!!!\n");
    return false;
}

struct Attribute {
    WeaponFlag flag;
    bool (*goesOn)(TractorLink& link, double elapsed, double now);
};
constexpr Attribute attributes[] = {
    {WeaponFlag::turbulence, shake}, {WeaponFlag::cage, cage}, {WeaponFlag::pulses, pulse}};

}  // namespace

bool tractorWeaponWorks(TractorLink& link, double now) {
    const Flags<WeaponFlag> flags = link.mount->group->flags;
    // Another machine's link ends when that machine says so.
    const bool timed = !netIsRemoteObject(link.holder.get());
    for (const Attribute& attribute : attributes) {
        // The damage may have run a script that has deleted one of the ships.
        if (!link.holder || !link.held) return false;
        if (flags.has(attribute.flag) && !attribute.goesOn(link, now - link.engagedAt, now) &&
            timed)
            return false;
    }
    return true;
}
