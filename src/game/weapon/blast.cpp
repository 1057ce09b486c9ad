#include "game/weapon/blast.h"

#include "engine3d/objecthit.h"
#include "game/core/peers.h"
#include "game/ship/ship.h"
#include "game/ship/systems/damage.h"
#include "game/weapon/effects/gdds.h"
#include "game/weapon/shipshape.h"

#include <optional>

namespace {

// False when no shield is in its way.
bool blastShield(Ship* ship, const Blast& blast, float amount) {
    Object3D* shell = shipShieldObject(ship);
    if (ship == blast.directShip || !shell || !resourceIsOnline(ship->shields)) return false;
    const Vector direction = vectorNormalized(ship->object->position - blast.centre);
    int polygon = -1;
    Object3D* met = nullptr;
    if (objectRayHit(blast.centre, direction, shell, polygon, met, 0) >= blast.radius) return false;
    Resource* facing = polygon < 0 ? nullptr : shipFacingOfPolygon(ship, polygon);
    if (!facing) return false;
    shieldTakeHit(facing, {.kind = DamageKind::impact,
                           .amount = amount,
                           .hullKind = blast.hullKind,
                           .point = blast.centre,
                           .direction = direction,
                           .polygon = polygon,
                           .attacker = ship,
                           .bleedsThrough = true,
                           .straightToHull = true});
    return true;
}

}  // namespace

void applyBlastToShips(const Blast& blast) {
    // The source may be deleted by a script before the last ship is reached.
    std::optional<Location> location;
    if (shipIsValid(blast.source)) location = blast.source->location;
    for (Ship& ship : ships()) {
        if (&ship == blast.excluded || (location && ship.location != *location) ||
            ship.flags.hasAny({ShipState::destroyed, ShipState::exploding, ShipState::hidden}))
            continue;
        blastDamageShip(&ship, blast);
    }
}

void blastDamageShip(Ship* ship, const Blast& blast) {
    // A copy's blast is only shown: the damage comes from the machine that owns the source.
    if (ship->scenes.empty() || netIsRemoteObject(blast.source)) return;
    Blast relative = blast;
    relative.centre -= ship->object->position;
    if (netIsRemoteObject(ship) && blast.radius + ship->radius > vectorLength(relative.centre))
        peers().netSendBlastDamage(ship, relative);
    else
        shipApplyBlastDamage(ship, blast);
}

void shipApplyBlastDamage(Ship* ship, const Blast& blast) {
    const float distance = vectorDistance(ship->object->position, blast.centre);
    if (distance >= blast.radius) return;
    const double nearness = 1 - distance / blast.radius;
    const auto amount =
        static_cast<float>(gddsAbsorbDamage(ship, nearness * nearness * blast.damage));
    if (amount > 0 && !blastShield(ship, blast, amount))
        resourceDamage(ship->hull, DamageKind::ordinary, amount);
}
