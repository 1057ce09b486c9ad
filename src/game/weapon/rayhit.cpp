#include "game/weapon/rayhit.h"

#include "base/random.h"
#include "base/state.h"
#include "engine3d/objecthit.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/ship/life/staffing.h"
#include "game/ship/load/shieldmesh.h"
#include "game/ship/ship.h"
#include "game/ship/shipcallbacks.h"
#include "game/ship/shipsounds.h"
#include "game/ship/show/effects.h"
#include "game/ship/systems/areahits.h"
#include "game/ship/systems/curves.h"
#include "game/ship/systems/damage.h"
#include "game/weapon/effects/pointmgr.h"
#include "game/weapon/shipshape.h"
#include "math/fastmath.h"

#include <optional>

namespace {

constexpr float radiationHarm = 0.05f;
constexpr int sparksOfABolt = 24;

struct Sparks {
    std::optional<PlasmaFrames> frames;  // read at first use
    DecorRandom random;
};
ProgramState<Sparks> sparks;

struct Contact {
    float distance = 0;
    Vector point;
    int polygon = -1;
    Object3D* object = nullptr;
};

std::optional<Contact> cast(const WeaponRay& ray, Object3D* object, int options) {
    Contact contact;
    contact.distance =
        objectRayHit(ray.origin, ray.direction, object, contact.polygon, contact.object, options);
    if (contact.polygon < 0 || contact.distance > ray.range) return {};
    contact.point = ray.origin + ray.direction * contact.distance;
    return contact;
}

// Another machine's rays are only shown here.
bool isRemote(const WeaponRay& ray) {
    return !ray.forceLocal && (ray.remote || netIsRemoteObject(ray.shooter));
}

bool harms(const WeaponRay& ray) { return !isRemote(ray) && !ray.flags.has(RayFlag::damageDealt); }

Resource* weakestChargedFacing(const std::vector<Resource*>& facings) {
    Resource* weakest = facings.front();
    float least = 1e20f;
    for (Resource* facing : facings) {
        const float charge = resourceGetAvailableCharge(facing);
        if (charge <= 0 || charge >= least) continue;
        weakest = facing;
        least = charge;
    }
    return weakest;
}

// Half of the damage goes to the weakest facing, a tenth to each of the others.
void drainShields(Ship* ship, const WeaponRay& ray, const Contact& contact) {
    const std::vector<Resource*> facings = shipFacingList(ship);
    const Resource* weakest = facings.empty() ? nullptr : weakestChargedFacing(facings);
    float share = 0;
    if (!ray.flags.has(RayFlag::damageDealt)) {
        for (Resource* facing : facings) {
            share = ray.damage * (facing == weakest ? 0.5f : 0.1f);
            if (!isRemote(ray)) shieldAdjustStrength(facing, share);
        }
    }
    if (const Object3D* shell = shipShieldObject(ship); shell && !isRemote(ray)) {
        const int polygon = contact.object == shell
                                ? contact.polygon
                                : shipPolygonOfFacing(ship, weakest, contact.point);
        const int sound =
            ship == shipGetPlayer() ? SoundId::beamOnOwnShield : SoundId::beamOnShield;
        shieldShowHit(ship, ship->shield.get(), polygon,
                      ray.flags.has(RayFlag::quiet) ? sfxNone : sound, share);
    }
    shipCallDamageCallbacks(ship, ray.kind, share, ray.shooter);
}

void hitShield(Ship* ship, const WeaponRay& ray, const Contact& contact, float amount) {
    if (!isRemote(ray)) shieldShowHit(ship, ship->shield.get(), contact.polygon, sfxNone, amount);
    Resource* facing = shipFacingOfPolygon(ship, contact.polygon);
    if (!harms(ray) || !facing) return;
    shieldTakeHit(facing, {.kind = DamageKind::internal,
                           .amount = amount,
                           .hullKind = ray.hullKind,
                           .point = ray.origin,
                           .direction = ray.direction,
                           .polygon = contact.polygon,
                           .attacker = ray.shooter,
                           .bleedsThrough = ray.flags.has(RayFlag::bleedThrough),
                           .silent = ray.flags.has(RayFlag::quiet)});
}

void throwSparks(const Ship* ship, const Contact& contact, int count) {
    if (!sparks->frames) sparks->frames = plasmaLoadFrames(1, 0.5f, 0);
    Vector normal, across;
    objectDirectionToWorld(normal, contact.object,
                           contact.object->polygons[contact.polygon].normal);
    vectorAnyPerpendicular(normal, across);
    const Vector up = vectorCross(normal, across);
    Vector velocity = normal * 50 + vec3dToFloats(shipWorldVelocity(ship));
    for (int i = 0; i < count; ++i) {
        const float seconds = sparks->random.below(0.75f) + 0.75f;
        velocity += across * (sparks->random.below(30) - 15);
        velocity += up * (sparks->random.below(30) - 15);
        pointmgrAddPoint({.position = contact.point + normal * 5,
                          .velocity = velocity,
                          .frames = *sparks->frames,
                          .intensityRate = -1 / seconds,
                          .lifetime = static_cast<int>(seconds * 1000),
                          .location = ship->location});
    }
}

void hitHull(Ship* ship, const WeaponRay& ray, const Contact& contact, float amount) {
    throwSparks(ship, contact, ray.flags.has(RayFlag::oneSpark) ? 1 : sparksOfABolt);
    if (ray.flags.has(RayFlag::radiation) && !ray.flags.has(RayFlag::damageDealt) &&
        !ship->flags2.has(ShipState2::hulk))
        weaponIrradiate(ship, ray.shooter);
    if (!harms(ray) || !shipIsValid(ship)) return;
    const Location location = ship->location;
    const int sound = ship == shipGetPlayer() ? SoundId::beamOnOwnHull : SoundId::beamOnHull;
    shipDamageAtPolygon(ship, contact.object, contact.polygon,
                        {amount, ray.shooter, ray.kind, ray.hullKind}, {ray.origin, ray.direction});
    if (!ray.flags.has(RayFlag::quiet)) doExplosion(contact.point, location, sound);
}

}  // namespace

RayResult weaponBeamHitShip(Ship* ship, Object3D* object, const WeaponRay& ray) {
    if (ship == ray.shooter) return {RayOutcome::passed};
    // The shell's polygons count as excluded while they are dark.
    const Object3D* shell = shipShieldObject(ship);
    const int options = object == shell ? 0 : hitSkipExcluded;
    std::optional<Contact> contact = cast(ray, object, options);
    if (!contact) return {};

    const bool hulk = ship->flags2.has(ShipState2::hulk);
    if (ray.flags.has(RayFlag::shieldWeapon) && !hulk) {
        drainShields(ship, ray, *contact);
        return {RayOutcome::shield, contact->distance};
    }
    if (object == shell &&
        (hulk || resourceGetAvailableCharge(shipFacingOfPolygon(ship, contact->polygon)) == 0)) {
        const float atShell = contact->distance;
        contact = cast(ray, ship->object, options);
        if (!contact) return {RayOutcome::passed, atShell};
    }
    float amount = ray.damage * ray.factor;
    if (ray.flags.has(RayFlag::fallsOff)) amount *= 1 - contact->distance / ray.range;
    if (contact->object == shell) {
        hitShield(ship, ray, *contact, amount);
        return {RayOutcome::shield, contact->distance};
    }
    hitHull(ship, ray, *contact, amount);
    return {RayOutcome::hull, contact->distance};
}

void weaponIrradiate(Ship* ship, Ship* shooter) {
    shipDamageCrew(ship, radiationHarm);
    sfxListenerFollow(ship, shooter);
}
