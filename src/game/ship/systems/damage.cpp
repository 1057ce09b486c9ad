#include "game/ship/systems/damage.h"

#include "base/random.h"
#include "base/state.h"
#include "engine3d/objecthit.h"
#include "game/ai/motion/impacts.h"
#include "game/core/peers.h"
#include "game/resource/people.h"
#include "game/ship/flight/attachedmodel.h"
#include "game/ship/life/death.h"
#include "game/ship/life/states.h"
#include "game/ship/load/shieldmesh.h"
#include "game/ship/load/shipdefaults.h"
#include "game/ship/ship.h"
#include "game/ship/shipcallbacks.h"
#include "game/ship/show/effects.h"
#include "game/ship/statusrules.h"
#include "game/ship/systems/activation.h"
#include "game/ship/systems/areahits.h"
#include "game/ship/systems/curves.h"
#include "game/ship/systems/messages.h"
#include "game/ship/systems/statistics.h"

#include <algorithm>

namespace {

constexpr float hullShare = 0.1f;
constexpr float peripheralFactor = 4.3f;  // on the share that a hull hit passes to a system
constexpr float bleedThroughShare = 0.02f;
constexpr float collapseSeconds = 30;

struct Sharing {
    bool underWay = false;  // a share isn't shared again
};
MissionState<Sharing> sharing;

// --- Systems

// Passes a tenth on to the hull, or from the hull to one of its systems. Returns the rest.
float shareWithHull(const Resource& resource, DamageKind kind, float amount) {
    const Ship& ship = *resource.ship;
    if (kind == DamageKind::internal || sharing->underWay || !ship.hull) return amount;
    const bool isHull = resourceIsWithin(&resource, ship.hull);
    const auto& receivers = ship.hullDamageReceivers;
    if (isHull && receivers.empty()) return amount;

    const float share = amount * hullShare;
    sharing->underWay = true;
    if (isHull) {
        const auto pick = static_cast<size_t>(randFloat(static_cast<float>(receivers.size())));
        resourceDamage(receivers[pick], DamageKind::internal,
                       share * ship.ArmorRating * peripheralFactor);
    } else {
        resourceDamage(ship.hull, kind, share);
    }
    sharing->underWay = false;
    return amount - share;
}

void spillUpward(Resource* resource, float amount) {
    for (; resource->parent; resource = resource->parent) {
        const float toParent = resource->damageParams.toParent;
        if (toParent * amount <= 0) continue;
        amount *= toParent;
        resourceTakeDamage(resource->parent, amount);
        for (const auto& sibling : resource->parent->children)
            resourceReceiveParentDamage(sibling.get(), toParent * amount);
    }
}

void hurtCrew(Ship& ship, float amount) {
    // Each stage hits its share of what is left, and by chance one more for the fraction.
    struct Stage {
        float share;
        PeopleKind to, oneMoreFrom;
    };
    constexpr Stage stages[] = {{0.39f, PeopleKind::wounded, PeopleKind::healthy},
                                {0.42f, PeopleKind::critical, PeopleKind::wounded},
                                {0.19f, PeopleKind::dead, PeopleKind::healthy}};
    if (ship.medical) amount *= 1 - ship.medical->maxCharge;
    amount = std::min(amount * ship.HullHitsHurtsCrewFactor, float{mostPeople});
    if (!(amount > 0)) return;
    damageStatsSetKind(CasualtyKind::crew);
    for (const Stage& stage : stages) {
        const float hit = amount * stage.share;
        const int whole = static_cast<int>(hit);
        int hurt = PeopleTransfer(ship.crew.get(), PeopleKind::healthy, stage.to, whole);
        if (randFloat(1) < hit - static_cast<float>(whole))
            hurt += PeopleTransfer(ship.crew.get(), stage.oneMoreFrom, stage.to, 1);
        damageStatsAddCasualties(stage.to, hurt);
        amount -= static_cast<float>(whole);
    }
}

void explodeIfFatal(const Resource& resource) {
    if (!resource.has(ResourceFlag::DeathCondition) || resource.efficiency > 0) return;
    damageStatsCountDeath(resource.ship);
    shipStartExplosion(resource.ship);
}

template <class Test>
bool anyOtherTopLevel(const Resource& resource, Test test) {
    return std::ranges::any_of(resource.ship->resources, [&](const auto& other) {
        return other.get() != &resource && test(*other);
    });
}

void loseVitalSystem(const Resource& resource) {
    const bool anotherWorks = anyOtherTopLevel(resource, [](const Resource& other) {
        return other.flags.hasAll({ResourceFlag::vital, ResourceFlag::working});
    });
    if (anotherWorks)
        resource.ship->repairSpeedFactor *= 0.9f;
    else
        shipDisable(resource.ship);
}

void regainVitalSystem(const Resource& resource) {
    Ship& ship = *resource.ship;
    const bool anotherIsDown = anyOtherTopLevel(resource, [](const Resource& other) {
        return other.flags.hasAny({ResourceFlag::vital, ResourceFlag::DisableWithShip}) &&
               !other.has(ResourceFlag::working);
    });
    if (anotherIsDown) {
        ship.repairSpeedFactor =
            std::min(ship.repairSpeedFactor / 0.8f, ship.repairSpeedFactorBase);
        return;
    }
    shipEnable(&ship);
}

// --- Shields

struct HitSounds {
    int other, otherImpact, player, playerImpact;
};
constexpr HitSounds shieldSounds{SoundId::beamOnShield, SoundId::torpedoOnShield,
                                 SoundId::beamOnOwnShield, SoundId::torpedoOnOwnShield};
constexpr HitSounds hullSounds{SoundId::beamOnHull, SoundId::torpedoOnHull, SoundId::beamOnOwnHull,
                               SoundId::torpedoOnOwnHull};

int soundOf(const HitSounds& sounds, const Ship& ship, const ShieldHit& hit) {
    if (hit.silent) return -1;
    const bool impact = hit.kind == DamageKind::impact;
    if (&ship == shipGetPlayer()) return impact ? sounds.playerImpact : sounds.player;
    return impact ? sounds.otherImpact : sounds.other;
}

// A facing deflects the fraction that its output gives, and pays for the rest with its charge.
// Returns what gets through.
float absorb(Resource& facing, const ShieldHit& hit) {
    if (resourceGetAvailableCharge(&facing) <= 0) return hit.amount;
    Ship& ship = *facing.ship;
    float through = hit.bleedsThrough ? hit.amount * bleedThroughShare : 0;
    const float rest = hit.amount - (hit.amount * resourceGetChargedOutput(&facing) + through);
    if (rest > 0) {
        shieldShowHit(&ship, ship.shield.get(), hit.polygon, soundOf(shieldSounds, ship, hit),
                      rest);
        through += std::max(rest - facing.charge, 0.f);
        shieldAdjustStrength(&facing, rest);
    }
    shipCallDamageCallbacks(&ship, hit.kind, std::max(rest, 0.f), hit.attacker);
    return through;
}

void showHullHit(Ship& ship, const Scene* model, Object3D* part, const Vector& point,
                 const ShieldHit& hit) {
    EffectStart effect{.owner = ship.object,
                       .anchor = part,
                       .position = point,
                       .location = ship.location,
                       .size = hit.kind == DamageKind::impact ? 1 : 0.75f,
                       .light = true,
                       .kind = ExplosionClass::phaser,
                       .sound = soundOf(hullSounds, ship, hit)};
    if (model) {
        const auto found = std::ranges::find(model->objects, part);
        if (found != model->objects.end())
            effect.part = static_cast<int>(found - model->objects.begin());
    }
    effectAttachToObject(effect);
}

void hitModel(Ship& ship, const ShieldHit& hit, float amount) {
    if (!ship.object) return;
    Object3D* part = nullptr;
    int polygon = -1;
    {
        // Only the most detailed model has all the damage areas.
        const Scene* model = ship.scenes.empty() ? ship.scene : ship.scenes.front().scene;
        const AttachedModel attached(ship.object, model);
        const float distance =
            objectRayHit(hit.point, hit.direction, ship.object, polygon, part, hitSkipExcluded);
        if (!part) return;
        const Vector point = hit.point + hit.direction * distance;
        showHullHit(ship, model, part, point, hit);
        if (hit.kind == DamageKind::impact) {
            Vector onPart;
            worldToObject(onPart, part, point);
            shipApplyImpactImpulse(&ship, part, onPart, hit.amount);
        }
    }
    shipDamageAtPolygon(
        &ship, part, polygon,
        {.amount = amount, .source = hit.attacker, .kind = hit.kind, .hullKind = hit.hullKind},
        {hit.point, hit.direction});
}

}  // namespace

void resourceDamage(Resource* resource, DamageKind kind, float amount) {
    if (resource && resource->damageHandler) resource->damageHandler(resource, kind, amount);
}

void damResDefault(Resource* resource, DamageKind kind, float amount) {
    const bool internal = kind == DamageKind::internal;
    if (resource->has(ResourceFlag::ImmuneNormal) && (internal || kind == DamageKind::ordinary))
        return;
    Ship& ship = *resource->ship;
    ship.sensorBoost = static_cast<float>(shipDefaults().SensorBoostForSeeingDamagedShips);
    amount = shareWithHull(*resource, kind, amount);
    if (!internal) amount *= ship.ArmorRating;
    if (amount <= 0) return;
    resourceTakeDamage(resource, amount);
    spillUpward(resource, amount);
    for (const auto& child : resource->children) resourceReceiveParentDamage(child.get(), amount);
}

void damResHull(Resource* hull, DamageKind kind, float amount) {
    if (kind == DamageKind::collision) {
        shipCallDamageCallbacks(hull->ship, kind, amount, damageStatsGetSource());
        kind = DamageKind::ordinary;
    }
    damResDefault(hull, kind, amount);
}

void damResShields(Resource* facing, DamageKind kind, float amount) {
    if (amount <= 0) return;
    if (kind == DamageKind::ordinary || kind == DamageKind::impact)
        shieldAdjustStrength(facing, amount * facing->ship->ArmorRating * facing->damageModifier);
    else if (kind == DamageKind::internal)
        damResDefault(facing, kind, amount);
    explodeIfFatal(*facing);
}

bool resourceTakeDamage(Resource* resource, float amount) {
    if (!resource || resource->has(ResourceFlag::destroyed) || !(amount > 0)) return false;
    Ship& ship = *resource->ship;
    damageStatsSetTarget(&ship);
    damageStatsAddDamage(amount);
    if (ship.flags.has(ShipState::invulnerable)) return false;
    if (resource == ship.hull && ship.crew) hurtCrew(ship, amount);

    const float before = resource->efficiency;
    if (before <= 0) return true;
    resource->efficiency = std::max(before - amount * resource->damageModifier, 0.f);
    if (resource->efficiency == 0) {
        resourceOnDamaged(resource);
        resourceDestroy(resource, true);
    }
    if (resource->efficiency != before) sfxResourceStatus(resource, before, resource->efficiency);
    explodeIfFatal(*resource);
    return resource->efficiency == 0;
}

void resourceReceiveParentDamage(Resource* resource, float amount) {
    amount *= resource->damageParams.fromParent;
    if (amount == 0) return;
    resourceTakeDamage(resource, amount);
    for (const auto& child : resource->children) resourceReceiveParentDamage(child.get(), amount);
}

void shieldTakeHit(Resource* facing, const ShieldHit& hit) {
    if (!facing) return;
    if (!netIsRemoteObject(facing->ship)) return shieldApplyDamage(facing, hit);
    // The owner sees its ship in another place.
    ShieldHit relative = hit;
    if (facing->ship->object) relative.point -= facing->ship->object->position;
    peers().netSendShieldDamage(facing, relative);
}

void shieldApplyDamage(Resource* facing, const ShieldHit& hit) {
    if (!facing || !(hit.amount > 0)) return;
    Ship* const ship = facing->ship;
    const float through = absorb(*facing, hit);
    if (through <= 0 || !shipIsValid(ship)) return;
    if (hit.straightToHull)
        resourceDamage(ship->hull, hit.hullKind, through);
    else
        hitModel(*ship, hit, through);
}

void shieldAdjustStrength(Resource* facing, double amount) {
    if (facing && netIsRemoteObject(facing->ship))
        peers().netSendShieldStrength(facing, amount);
    else
        shieldSetStrength(facing, amount);
}

void shieldSetStrength(Resource* facing, double amount) {
    if (!facing) return;
    const float before = facing->charge;
    facing->charge = static_cast<float>(static_cast<double>(before) - amount);
    resourceReportCharge(facing, before);
    if (facing->charge >= 0) return;
    facing->charge = 0;
    facing->rechargeDelay = collapseSeconds;
    if (!netIsRemoteObject(facing->ship)) peers().netSendShieldDown(facing);
}

bool resourceOnDamaged(Resource* resource) {
    if (!resource) return true;
    if (resource->flags.hasAll({ResourceFlag::online, ResourceFlag::switchedOn}))
        resourceShutDown(resource);
    if (!resource->has(ResourceFlag::working)) return true;
    resource->flags.clear(ResourceFlag::working);
    resourceSayMessage(resource, M_DEFAULT_DAMAGED);
    if (resource->has(ResourceFlag::vital)) loseVitalSystem(*resource);
    resourceSwitchOff(resource);
    resource->efficiency = std::max(resource->efficiency, 0.f);
    return false;
}

bool resourceOnDestroyed(Resource* resource) {
    if (!resource || resource->has(ResourceFlag::destroyed)) return true;
    if (resource->has(ResourceFlag::working)) {
        resource->flags.set(ResourceFlag::workingBeforeDestroyed);
        resourceOnDamaged(resource);
    }
    resource->maxEfficiency = resource->efficiency = 0;
    resource->flags.set(ResourceFlag::destroyed);
    resourceSayMessage(resource, M_DEFAULT_DESTROYED);
    for (const auto& [target, fraction] : resource->murderSuicide) {
        if (!target) continue;
        resourceTakeDamage(target.get(), fraction);
        target->maxEfficiency =
            std::max(target->maxEfficiency - target->damageModifier * fraction, 0.f);
    }
    return false;
}

bool resourceSetWorking(Resource* resource) {
    if (!resource || resource->flags.hasAny({ResourceFlag::working, ResourceFlag::destroyed}))
        return true;
    resource->flags.set(ResourceFlag::working);
    resource->efficiency = std::max(resource->efficiency, 0.f);
    if (resource->has(ResourceFlag::vital)) regainVitalSystem(*resource);
    return false;
}

void resourceOnRepaired(Resource* resource) {
    if (!resource) return;
    const bool worked = resource->has(ResourceFlag::workingBeforeDestroyed);
    resource->flags.clear({ResourceFlag::destroyed, ResourceFlag::workingBeforeDestroyed});
    peers().netSendResourceRepaired(resource);
    if (worked)
        resourceSetWorking(resource);
    else
        resourceSayMessage(resource, M_DEFAULT_REPAIRED);
}
