#include "game/ship/life/breakdown.h"

#include "base/random.h"
#include "game/ai/combat/evaluation.h"
#include "game/ai/motion/emergency.h"
#include "game/core/bridge.h"
#include "game/core/clock.h"
#include "game/core/debug.h"
#include "game/core/events.h"
#include "game/core/netstate.h"
#include "game/core/peers.h"
#include "game/ship/flight/cloak.h"
#include "game/ship/flight/place.h"
#include "game/ship/flight/probes.h"
#include "game/ship/life/crewreport.h"
#include "game/ship/life/death.h"
#include "game/ship/life/states.h"
#include "game/ship/ship.h"
#include "game/ship/systems/damage.h"
#include "game/ship/systems/statistics.h"
#include "game/weapon/effects/tractor.h"
#include "game/weapon/specialweapons.h"
#include "game/world/galaxy/locations.h"
#include "math/fastmath.h"

#include <algorithm>

namespace {

constexpr float breakdownSeconds = 5;
constexpr float shakenEfficiency = 0.85f;

int toMs(float seconds) { return static_cast<int>(std::clamp(seconds * 1000.0, -1e9, 1e9)); }

void shakeFirstHealthySystem(Ship* ship) {
    for (const auto& system : ship->resources) {
        if (system->efficiency <= shakenEfficiency || system->has(ResourceFlag::ImmunePhoton))
            continue;
        const float damage = (system->efficiency - shakenEfficiency) / system->damageModifier;
        debugPrint("Breakdown is causing %g damage to %s.\n", damage, system->name.c_str());
        resourceDamage(system.get(), DamageKind::internal, damage);
        return;
    }
}

float coreOutput(const Ship* ship) {
    return ship->generators[0] ? ship->generators[0]->ratedOutput : 0;
}

float breachEnergy(const Ship* ship) {
    const float scale = netGameActive() ? 0.1f : 1;
    return ship->HullClass * scale * std::max(coreOutput(ship), 1.0f) * 1.37674f;
}

void loseCore(Ship* ship) {
    if (ship->generators[0]) ship->generators[0]->ratedOutput = 0;
    if (ship->warp) resourceOnDestroyed(ship->warp);
}

void startFuse(Ship* ship, float seconds, void (*blow)(Ship*)) {
    ship->coreBreachEvent = eventAdd(
        [ref = Ref(ship), blow] {
            if (!shipIsInPlay(ref.get())) return;
            ref->coreBreachEvent = {};
            damageStatsSetSource(ref->lastAttacker.get(), true);  // not whoever has fired last
            blow(ref.get());
        },
        toMs(seconds));
}

void warnPlayer(Ship* ship) {
    Ship* const player = shipGetPlayer();
    if (!player || ship == player) return;
    shipDetectionLevel(ship, player, false);
    if (spaceIsCurrentLocation(ship->location) &&
        vectorDistance(ship->object->position, player->object->position) <=
            ship->explosionEnergy * shipBlastReach)
        crewReport(crewScience, crewLine::coreBreach);
}

void setCoreAdrift(Ship* core) {
    constexpr Vector below{0, -300, 0};
    shipSetFriendlyFlag(core, false);
    shipMarkIdentified(core, true);
    shipPlaceAt(core, core->object->position + below);
    for (int axis = 0; axis < 3; ++axis)
        core->currentAngularVelocity[axis] = randFloat(0.5f) - 0.25f;
    if (netGameActive()) peers().netSendShipState(core);
}

}  // namespace

float breakdownAddProbability(Ship* ship, float chance) {
    const float before = ship->breakdownChance;
    ship->breakdownChance = before + chance - before * chance;
    return before;
}

float breakdownRoll(Ship* ship, float) {
    const float margin = ship->breakdownChance - randFloat(1);
    if (margin > 0) breakdownApply(ship);
    ship->breakdownChance = 0;
    return std::max(margin, 0.0f);
}

void breakdownApply(Ship* ship) {
    specialWeaponsFreeShip(ship);
    shipBreakdown(ship, breakdownSeconds);
    debugPrint("%s has broken down!  Everyone on the bridge, lean to the left!\n",
               ship->name.c_str());
    // The drive keeps its power: a captain who had to ask for it anew would lie still for good.
    if (ship->impulse) ship->velocity = {};
    shakeFirstHealthySystem(ship);
    if (ship->tractorHolder)
        tractorReleaseHolder(ship);
    else if (ship->tractoredShip)
        tractorRelease(ship);
}

void shipShowCoreBreach(Ship* ship) {
    ship->explosionEnergy = breachEnergy(ship);
    warnPlayer(ship);
}

void shipStartCoreBreach(Ship* ship, bool countdown, float delaySeconds) {
    if (!ship || !ship->generators[0] || !ship->warp || ship->warp->has(ResourceFlag::destroyed) ||
        ship->flags2.has(ShipState2::coreBreach))
        return;
    shipSetFlags(ship, true, {}, ShipState2::coreBreach);
    ship->explosionEnergy = breachEnergy(ship);
    startFuse(ship, delaySeconds, [](Ship* doomed) {
        loseCore(doomed);
        shipStartExplosion(doomed);
    });
    shipCloakOff(ship);
    if (countdown)
        ship->coreBreachTime = clockGetGameTime() + delaySeconds;
    else
        loseCore(ship);
    if (shipIsValid(ship)) warnPlayer(ship);
}

void shipEjectWarpCore(Ship* ship, float fuseSeconds) {
    if (ship->WarpCore.empty()) {
        debugPrint("Unable to jettison warp core for %s.  Corebreaching instead.\n",
                   ship->name.c_str());
        return shipStartCoreBreach(ship, false, fuseSeconds);
    }
    if (ship->flags2.has(ShipState2::coreBreach)) return;
    shipCloakOff(ship);
    Ship* const core = shipIsValid(ship) ? shipLaunchChild(ship, ship->WarpCore) : nullptr;
    if (!core) {
        bridge().mmSayMessage("Game", "Couldn't load warpCore object", "empty");
        debugPrint("Couldn't load warpCore\n");
        return;
    }
    setCoreAdrift(core);
    core->explosionEnergy = breachEnergy(ship);
    ship->explosionEnergy = std::max(ship->explosionEnergy - core->explosionEnergy, 0.0f);
    ship->flags2.set({ShipState2::coreBreach, ShipState2::coreEjected});
    startFuse(core, fuseSeconds, [](Ship* doomed) { shipDie(doomed, 1); });
    loseCore(ship);
    if (Ship* const player = shipGetPlayer(); ship == player)
        crewReport(crewEngineer, crewLine::coreEjected);
    else if (player && shipIsValid(ship))
        shipDetectionLevel(ship, player, false);
}

void shipRollCoreBreach(Ship* ship, float seconds) {
    constexpr float critical = 0.25f, chanceThatItSticks = 0.2f;
    const float efficiency = ship->warp ? ship->warp->efficiency : 0;
    if (efficiency <= 0 || efficiency >= critical || coreOutput(ship) <= 0) return;
    const double chance = mathRepeatProbability((critical - efficiency) * 0.00001, seconds);
    if (randFloat(1) >= chance) return;
    if (randFloat(1) < chanceThatItSticks) {
        debugPrint("%s has a warp core breach in 3 seconds.\n", ship->name.c_str());
        shipStartCoreBreach(ship, false, 3);
    } else {
        debugPrint("%s is ejecting its warp core, detonates in 10.\n", ship->name.c_str());
        shipEjectWarpCore(ship, 10);
    }
}
