#include "game/weapon/shothit.h"

#include "engine3d/objecthit.h"
#include "game/ai/motion/impacts.h"
#include "game/core/debug.h"
#include "game/ship/load/shieldmesh.h"
#include "game/ship/ship.h"
#include "game/ship/shipcallbacks.h"
#include "game/ship/show/effects.h"
#include "game/ship/systems/areahits.h"
#include "game/ship/systems/curves.h"
#include "game/ship/systems/damage.h"
#include "game/weapon/effects/gdds.h"
#include "game/weapon/effects/shot.h"
#include "game/weapon/rayhit.h"
#include "game/weapon/shipshape.h"

#include <algorithm>

namespace {

// All that the damage needs of a shot, which is gone by then: scripts may run meanwhile.
struct Impact {
    Ship* shooter;
    Flags<ShotFlag> flags;
    Vector direction;
    float damage;
    bool local;  // otherwise the shooter's machine applies it
    ShotContact contact;
};

void damageHull(Ship* ship, const Impact& impact, bool pushes) {
    const ShotContact& contact = impact.contact;
    const Ref<Object3D> part = contact.object;
    shipDamageAtPolygon(ship, contact.object, contact.polygon,
                        {impact.damage, impact.shooter, DamageKind::impact},
                        {contact.point, impact.direction});
    if (!shipIsValid(ship) || !part) return;
    if (pushes) {
        Vector onShip;
        worldToObject(onShip, ship->object, contact.point);
        shipApplyImpactImpulse(ship, nullptr, onShip, impact.damage);
    }
    effectAttachToObject(
        {.owner = ship->object,
         .anchor = contact.object,
         .part = contact.polygon,
         .position = contact.point,
         .location = ship->location,
         .size = shotBlastSize,
         .light = true,
         .kind = ExplosionClass::fire1,
         .sound = ship == shipGetPlayer() ? SoundId::torpedoOnOwnHull : SoundId::torpedoOnHull});
}

void hitHull(Ship* ship, const Impact& impact) {
    if (ship->flags2.has(ShipState2::hulk)) return damageHull(ship, impact, false);
    // Nobody tells the other machines of it, so each harms its own copy of the crew.
    if (impact.flags.has(ShotFlag::radiation)) weaponIrradiate(ship, impact.shooter);
    if (impact.local && shipIsValid(ship)) damageHull(ship, impact, true);
}

// Half of the damage goes to the weakest facing, a tenth to each of the others, and what they can't
// give up to some system of the ship.
void drainShields(Ship* ship, const Impact& impact) {
    const std::vector<Resource*> facings = shipFacingList(ship);
    const auto weakest = std::ranges::min_element(facings, {}, resourceGetAvailableCharge);
    float share = 0, overflow = 0;
    for (Resource* facing : facings) {
        share = impact.damage * (facing == *weakest ? 0.5f : 0.1f);
        const float before = resourceGetAvailableCharge(facing);
        shieldAdjustStrength(facing, share);
        // Another machine's facing loses its charge there, so the drop can't be measured here.
        overflow += std::max(share - before, 0.0f);
    }
    if (!facings.empty())
        shieldShowHit(ship, ship->shield.get(), impact.contact.polygon, SoundId::shieldDrain,
                      share);
    if (overflow > 0) shipDamageRandomSystem(ship, overflow);
    if (shipIsValid(ship))
        shipCallDamageCallbacks(ship, DamageKind::ordinary, share, impact.shooter);
}

void hitShield(Ship* ship, const Impact& impact) {
    if (!impact.local) return;
    if (impact.flags.has(ShotFlag::shieldWeapon)) return drainShields(ship, impact);
    Resource* facing = shipFacingOfPolygon(ship, impact.contact.polygon);
    if (!facing) return;
    shieldTakeHit(facing, {.kind = DamageKind::impact,
                           .amount = impact.damage,
                           .point = impact.contact.point,
                           .direction = impact.direction,
                           .polygon = impact.contact.polygon,
                           .attacker = impact.shooter,
                           .bleedsThrough = impact.flags.has(ShotFlag::bleedThrough)});
}

bool facingIsDown(const Ship* ship, int polygon) {
    return !ship->shieldSurfaceSystems.empty() &&
           resourceGetAvailableCharge(shipFacingOfPolygon(ship, polygon)) == 0;
}

}  // namespace

ShotContact shotRayTest(const Shot* shot, Object3D* object, int options, float overlap) {
    ShotContact contact;
    const Vector start = shot->segmentStart - shot->segmentDirection * overlap;
    const float distance = objectRayHit(start, shot->segmentDirection, object, contact.polygon,
                                        contact.object, options);
    if (distance > overlap + shot->segmentLength) return {};
    contact.point = start + shot->segmentDirection * (distance - shot->segmentLength / 25);
    return contact;
}

int photonHitDamage(Ship* ship, Shot* shot, Object3D* object) {
    const auto amount =
        static_cast<float>(gddsAbsorbDamage(ship, shot->damageFactor * shot->damage));
    if (amount <= 0) {
        shotFree(shot);
        return 0;
    }
    shot->damage = amount;

    // The shell's polygons count as excluded while they are dark.
    const Object3D* shell = shipShieldObject(ship);
    const bool atShell = object == shell;
    const HullForRays hull(ship);
    const float overlap = shipSweepOverlap(ship);
    ShotContact contact = shotRayTest(
        shot, object, atShell && resourceIsOnline(ship->shields) ? 0 : hitSkipExcluded, overlap);
    if (contact.polygon < 0) return shotMissed;
    debugPrint("Photon:  doing damage %g (%g times %g).", amount, shot->damage, shot->damageFactor);
    const bool hulk = ship->flags2.has(ShipState2::hulk);
    if (atShell && (hulk || facingIsDown(ship, contact.polygon))) {
        contact = shotRayTest(shot, ship->object, hitSkipExcluded, overlap);
        if (contact.polygon < 0) {
            if (!hulk) shot->passedShieldOf = ship;
            return shotMissed;
        }
    }

    const bool local = !shot->remote && !netIsRemoteObject(shot->owner.get());
    const Impact impact{
        shot->owner.get(), shot->flags, shot->segmentDirection, amount, local, contact};
    shotFree(shot);
    if (contact.object == shell)
        hitShield(ship, impact);
    else
        hitHull(ship, impact);
    return contact.polygon;
}
