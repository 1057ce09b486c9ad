#include "game/ship/life/death.h"

#include "base/random.h"
#include "base/state.h"
#include "engine3d/scene.h"
#include "game/ai/order/commands.h"
#include "game/ai/warp/playerview.h"
#include "game/core/bridge.h"
#include "game/core/debug.h"
#include "game/core/events.h"
#include "game/core/frametime.h"
#include "game/core/gamestate.h"
#include "game/core/netstate.h"
#include "game/core/peers.h"
#include "game/core/teams.h"
#include "game/resource/crew.h"
#include "game/resource/marines.h"
#include "game/resource/people.h"
#include "game/ship/flight/attachedmodel.h"
#include "game/ship/flight/cloak.h"
#include "game/ship/flight/place.h"
#include "game/ship/flight/target.h"
#include "game/ship/life/crewreport.h"
#include "game/ship/life/player.h"
#include "game/ship/life/states.h"
#include "game/ship/load/debris.h"
#include "game/ship/ship.h"
#include "game/ship/shipcallbacks.h"
#include "game/ship/shipload.h"
#include "game/ship/show/effects.h"
#include "game/ship/show/explosions.h"
#include "game/ship/systems/damage.h"
#include "game/ship/systems/statistics.h"
#include "game/sound/sfxtable.h"
#include "game/weapon/blast.h"
#include "game/weapon/specialweapons.h"
#include "game/world/galaxy/wingmen.h"

#include <algorithm>
#include <cmath>
#include <utility>
#include <vector>

namespace {

constexpr int explosionMs = 1500, smallBlastIntervalMs = 250;
constexpr int blastShown = -1;  // as the explosionHitTimer
constexpr int burstIntervalMs = 1750, blastToDebrisMs = 250;
enum HulkEvent : size_t { nextBurst, lastBlast };

struct Death {
    DeathState player = DeathState::none;
};
ProgramState<Death> death;  // scripts ask for it after the mission's end

// Within this scope all machines draw the same numbers.
class ExplosionSeed {
public:
    explicit ExplosionSeed(const Ship* ship) : pushed_(ship->explosionSeed != 0) {
        if (pushed_) randPushSeed(static_cast<uint32_t>(ship->explosionSeed));
    }
    ~ExplosionSeed() {
        if (pushed_) randPopSeed();
    }
    ExplosionSeed(const ExplosionSeed&) = delete;

private:
    bool pushed_;
};

template <class Action>
void later(Ship* ship, HulkEvent slot, int delayMs, Action action) {
    ship->hulkEvents[slot] = eventAdd(
        [ref = Ref(ship), slot, action] {
            if (!shipIsInPlay(ref.get())) return;
            ref->hulkEvents[slot] = {};
            action(ref.get());
        },
        delayMs);
}

Vector randomVector(float largest) {
    Vector v;
    for (int axis = 0; axis < 3; ++axis) v[axis] = randFloat(2 * largest) - largest;
    return v;
}

// False when it is up to another machine to say that the ship explodes.
bool mayExplodeHere(Ship* ship, bool final) {
    ship->explosionSeed = 0;
    if (!netGameActive()) return true;
    for (const Ref<Ship>& fighter : std::vector(ship->fighters))
        if (fighter) shipStartExplosion(fighter.get());
    if (netIsRemoteObject(ship)) return false;
    shipAnnounceDeath(ship, final);
    return true;
}

void explodeNow(Ship* ship) {
    if (mayExplodeHere(ship, true)) shipDoFinalExplosion(ship);
}

// --- Blasts -------------------------------------------------------------------------------------

void showBigBlast(Ship* ship, Object3D* anchor, int sound) {
    const bool breached = ship->flags2.has(ShipState2::coreBreach) && ship->coreBreachGraphic;
    effectAttachToObject({.owner = ship->object,
                          .anchor = anchor,
                          .position = ship->object->position,
                          .location = ship->location,
                          .size = ship->radius * 0.13f,
                          .light = true,
                          .kind = ExplosionClass::fire2,
                          .sound = sound,
                          .graphic = breached ? ship->coreBreachGraphic : ship->explosionGraphic});
    ship->explosionHitTimer = blastShown;
}

void showSmallBlast(Ship* ship) {
    constexpr int tries = 11;
    const std::vector<Object3D*>& parts = ship->scene->objects;
    for (int attempt = 0; attempt < tries; ++attempt) {
        const int index = randNext() % static_cast<int>(parts.size());
        Object3D* const part = parts[static_cast<size_t>(index)];
        if (!part || part->points.empty()) continue;
        const Vector point = part->points[randNext() % part->points.size()];
        const float progress = static_cast<float>(ship->explosionElapsed) /
                               static_cast<float>(ship->explosionDuration);
        effectAttachToObject(
            {.owner = ship->object,
             .anchor = part,
             .part = index,
             .position = shipModelPointToWorld(ship->object, part, point),
             .location = ship->location,
             .size = progress * 4 + 0.5f,
             .light = true,
             .kind = ExplosionClass::fire1,
             .sound = ship == shipGetPlayer() ? SoundId::shipBlast : SoundId::otherShipBlast});
        return;
    }
}

void blastNeighbours(Ship* ship, float damage, float radius) {
    // The blast of its own core is its own doing, whoever fires meanwhile.
    if (ship->flags2.has(ShipState2::coreBreach) && !ship->flags2.has(ShipState2::coreEjected))
        damageStatsSetSource(ship, true);
    applyBlastToShips({.centre = ship->object->position,
                       .kind = DamageKind::internal,
                       .damage = damage,
                       .radius = radius,
                       .source = ship,
                       .excluded = ship,
                       .tag = DamageKind::collision});
}

void scatterDebris(Ship* ship) {
    if (ship->damageAreaNodes.empty() || !ship->debrisSet) return;
    constexpr float cone = 2.1991148f, lifetime = 8;
    const float radius = ship->object->radius;
    const float pick = randFloat(static_cast<float>(ship->damageAreaNodes.size()));
    debrisPickPolygons({}, {0, 0, 0.1f * radius}, ship->damageAreaNodes[static_cast<size_t>(pick)],
                       ship->object);
    const float count = std::floor(std::sqrt(radius) * 0.3f);
    for (int size = 0; size < debrisClassCount; ++size)
        debrisSpawn(size, count, radius * 0.25f, cone, lifetime, ship);
}

void burstFromEmitter(Ship* ship, const Resource* system) {
    constexpr float lifetime = 8;
    const DebrisEmitter& emitter = *system->debrisEmitter;
    Object3D* const part = emitter.object.get();
    if (!part) return;
    const AttachedModel model(ship->object, shipGetMainScene(ship));
    effectAttachToObject({.owner = ship->object,
                          .anchor = part,
                          .position = shipModelPointToWorld(ship->object, part, emitter.start),
                          .location = ship->location,
                          .size = ship->Scale * 2.5f,
                          .light = true,
                          .kind = ExplosionClass::fire1,
                          .sound = SoundId::systemBlast});
    debrisPickPolygons(emitter.start, emitter.direction, system, part);
    for (int size = 0; size < debrisClassCount; ++size) {
        const auto index = static_cast<size_t>(size);
        debrisSpawn(size, emitter.counts[index / 3][index % 3], emitter.speed, emitter.cone,
                    lifetime, ship);
    }
}

// --- Hulks --------------------------------------------------------------------------------------

void blowUpHulk(Ship* ship) {
    if (ship->hulkEvents[lastBlast]) return;
    showBigBlast(ship, nullptr, SoundId::shipBlast);
    later(ship, lastBlast, blastToDebrisMs, explodeNow);
}

void destroyAll(const ResourceList& systems) {
    for (size_t i = systems.size(); i-- > 0;) {
        destroyAll(systems[i]->children);
        resourceOnDestroyed(systems[i].get());
    }
}

void settle(Ship* ship) {
    constexpr int everybody = 1000000;
    ship->HitPoints = ship->Mass * 0.1f;
    destroyAll(ship->resources);
    for (PeopleGroup* group : {ship->crew.get(), shipGetMarines(ship)})
        PeopleTransfer(group, PeopleKind::all, PeopleKind::dead, everybody);
}

void burstLater(Ship* ship, size_t area, bool permanent);

void burst(Ship* ship, size_t area, bool permanent) {
    constexpr float chanceToBlowUp = 0.9f;
    resourceDestroy(ship->damageAreaNodes[area], true);
    if (!shipIsInPlay(ship)) return;
    if (area > 0) return burstLater(ship, area - 1, permanent);
    if (ship == shipGetPlayer()) return explodeNow(ship);
    if (!permanent && randFloat(1) < chanceToBlowUp) return blowUpHulk(ship);
    settle(ship);
    if (!permanent && shipIsInPlay(ship))
        later(ship, nextBurst, 30 * ship->object->flashDuration, blowUpHulk);
}

void burstLater(Ship* ship, size_t area, bool permanent) {
    later(ship, nextBurst, burstIntervalMs,
          [area, permanent](Ship* hulk) { burst(hulk, area, permanent); });
}

// It tumbles and drifts, and its lights die down.
void setAdrift(Ship* ship) {
    constexpr float spin = 0.3141593f, drift = 50;
    Object3D* const object = ship->object;
    for (int kick = 0; kick < 2; ++kick) ship->currentAngularVelocity += randomVector(spin);
    objectAddLocalVelocityVector(object, randomVector(drift));
    const float glowMs = 1000 * object->radius / 100 * randFloat(10);
    object->flashTime = object->flashDuration =
        explosionMs + static_cast<int>(std::min(glowMs, 1e7f));
    object->flags.set(ObjectFlag::flash);
}

// False when it is to explode instead.
bool becomeHulk(Ship* ship, float explosionChance, bool wasPlayers) {
    {
        const ExplosionSeed seed(ship);
        if (ship->Scale <= 1 || randFloat(1) < explosionChance || wasPlayers) return false;
        if (!ship->damageAreaNodes.empty())
            burstLater(ship, ship->damageAreaNodes.size() - 1, explosionChance < 0);
        shipSayDeathMessage(ship);
        setAdrift(ship);
    }
    blastNeighbours(ship, ship->explosionEnergy * 0.1f, ship->explosionEnergy * 2.02703f);
    ship->explosionEnergy *= 0.9f;
    if (shipIsValid(ship)) shipDetachFromLeader(ship, false);
    return true;
}

// --- Dying --------------------------------------------------------------------------------------

void loseThoseItCarried(Ship* ship) {
    BoardingPartiesLoseHome(ship);
    const bool hidden = ship->flags.has(ShipState::hidden);
    for (const Ref<Ship>& fighter : std::exchange(ship->fighters, {}))
        if (fighter && !hidden) shipDie(fighter.get(), 1);
}

// Nobody gets off a ship that bursts.
void loseBoarders(Ship* ship) {
    if (FindBoardingParty(shipGetPlayer(), ship)) crewReport(crewSecurity, crewLine::partyLost);
    const bool isTheirs = ship->hull && ship->hull->efficiency == 0 && !ship->lastAttacker;
    if (isTheirs && !ship->boardingParties.empty())
        ship->lastAttacker = ship->boardingParties.front()->home;
    BoardingPartyFreeList(ship);
}

void creditKill(Ship* ship) {
    ship->killer = ship->lastAttacker;
    const bool isBurnt = ship->hull && ship->hull->efficiency == 0;
    if (!isBurnt && ship->lifeSupport && ship->lifeSupport->efficiency == 0 &&
        ship->lifeSupportKiller)
        ship->killer = ship->lifeSupportKiller;
}

bool mayStartExplosion(const Ship* ship) {
    return shipIsValid(ship) && !shipIsExternalCamera(ship) &&
           !ship->flags.has(ShipState::exploding);
}

Ship* needCameraShip() {
    if (!shipGetCameraShip()) {
        debugPrint("No external camera, creating a new one\n");
        shipSetCameraShip(loadShipSystems("nullobj", 0, 1000, 0, 0));
    }
    return shipGetCameraShip();
}

}  // namespace

bool shipIsInPlay(const Ship* ship) {
    return shipIsValid(ship) && !ship->flags.has(ShipState::retired);
}

void shipStartExplosion(Ship* ship) {
    if (mayStartExplosion(ship) && mayExplodeHere(ship, false)) shipStartExplosionLocal(ship);
}

void shipStartExplosionLocal(Ship* ship) {
    if (!mayStartExplosion(ship)) return;
    damageStatsCountDeath(ship);
    ship->explosionDuration = explosionMs;
    ship->explosionElapsed = ship->explosionHitTimer = 0;
    ship->flags.set(ShipState::exploding);
    eventDelete(std::exchange(ship->coreBreachEvent, {}));
    loseBoarders(ship);
}

void shipAnnounceDeath(Ship* ship, bool final) {
    ship->explosionSeed = 0;
    if (!netGameActive() || netIsRemoteObject(ship)) return;
    ship->explosionSeed = static_cast<int>(randGetSeed());
    peers().netSendShipDeath(ship, final);
}

bool shipUpdateExplosion(Ship* ship) {
    if (ship->explosionHitTimer == blastShown) {
        specialWeaponsFreeShip(ship);
        shipDie(ship, 0);
        return shipIsInPlay(ship);
    }
    ship->explosionElapsed += mainGetFrameTimeMs();
    ship->explosionHitTimer += mainGetFrameTimeMs();
    if (ship->explosionElapsed >= ship->explosionDuration) {
        showBigBlast(ship, ship->object, sfxNone);
        return false;
    }
    if (ship->explosionHitTimer < smallBlastIntervalMs) return true;
    if (!ship->scene) {
        shipDie(ship, 0);
        return false;
    }
    if (ship->scene->objects.empty()) return true;
    if (randNext() & 1) showSmallBlast(ship);
    ship->explosionHitTimer = 0;
    return true;
}

void shipDie(Ship* ship, float explosionChance) {
    if (!shipIsValid(ship) || ship->flags2.has(ShipState2::hulk)) return;
    warpViewReturnToBridge(ship);
    // Before any callback: a script that hears of a fighter's death may kill the carrier again.
    ship->flags2.set(ShipState2::hulk);
    loseThoseItCarried(ship);
    damageStatsCountDeath(ship);
    shipCloakOff(ship);
    if (!shipIsValid(ship)) return;
    shipDecloakImmediately(ship);
    loseBoarders(ship);
    creditKill(ship);

    const bool wasPlayers = ship == shipGetPlayer();
    shipOnPlayerDied(ship, DeathState::shipDied);
    shipCallDiedCallbacks(ship);
    if (!shipIsInPlay(ship)) return;

    // Whoever has locked it goes on with the others.
    if (shipTargetShip(shipGetPlayer()) == ship) shipUnlockTarget(shipGetPlayer());
    ship->HitPoints = 1e38f;
    ship->name = "Hulk";
    IssueAICommand(ship, "off");
    ship->team = teamGetNeutral();
    if (!becomeHulk(ship, explosionChance, wasPlayers)) explodeNow(ship);
}

void shipDoFinalExplosion(Ship* ship) {
    if (!shipIsValid(ship) || ship->flags.has(ShipState::destroyed)) return;
    ship->flags.set({ShipState::retired, ShipState::destroyed});
    ship->flags.clear(ShipState::dead);
    // A fighter in its bay.
    if (ship->flags.has(ShipState::hidden) && ship->flags2.has(ShipState2::carriedFighter)) return;
    const ExplosionSeed seed(ship);
    if (ship->explosionHitTimer != blastShown) showBigBlast(ship, nullptr, SoundId::shipBlast);
    scatterDebris(ship);
    blastNeighbours(ship, ship->explosionEnergy, ship->explosionEnergy * shipBlastReach);
}

Ship* shipGetKiller(const Ship* ship) {
    return ship && ship->flags2.has(ShipState2::hulk) ? ship->killer.get() : nullptr;
}

void shipOnPlayerDied(Ship* ship, DeathState state) {
    if (!ship || ship != shipGetPlayer()) return;
    debugPrint("Player ship died\n");
    bridge().engineeringHoldRepairTimes();
    if (Ship* const camera = needCameraShip()) {
        const PausedGame paused;
        camera->location = ship->location;
        shipPlaceAt(camera, ship->object->position + Vector{1, 1, 1} * (3 * ship->radius));
        objectPointAt(camera->object, ship->object, 2, 1, 0, 1);
        peers().netReleaseShip(ship);
        bridge().mainSetViewShip(camera);
        shipSwitchPlayer(camera);
        shipMakePlayerShip(camera);
    }
    death->player = state;
    bridge().keyEnableFunctions(true);
}

DeathState shipsGetPlayerDeathState() { return death->player; }
void shipsSetPlayerDeathState(DeathState state) { death->player = state; }

void resourceDestroy(Resource* resource, bool explode) {
    if (!resource || resource->has(ResourceFlag::destroyed)) return;
    const Ref<Resource> stillThere(resource);
    damageStatsSetTarget(resource->ship);
    damageStatsCountSystemDestroyed();
    resourceOnDestroyed(resource);
    if (!stillThere) return;
    resource->efficiency = 0;
    resource->flags.set(ResourceFlag::destroyed);

    Ship* const ship = resource->ship;
    if (!ship || !ship->scene) return;
    if (netGameActive() && shipIsLocal(ship)) peers().netSendResourceDestroyed(resource, explode);
    for (const DetailLevel& level : ship->scenes) {
        if (!level.scene) continue;
        for (Object3D* part : level.scene->objects)
            if (part) objectUpdateLights(part, resource->name);
    }
    if (explode && resource->debrisEmitter && !resource->paintObjects.empty())
        burstFromEmitter(ship, resource);
}
