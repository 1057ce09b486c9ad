#include "game/ship/systems/areahits.h"

#include "engine3d/object.h"
#include "game/ai/gunnery/bearing.h"
#include "game/core/debug.h"
#include "game/core/netstate.h"
#include "game/core/peers.h"
#include "game/ship/life/death.h"
#include "game/ship/ship.h"
#include "game/ship/shipcallbacks.h"
#include "game/ship/systems/damage.h"
#include "game/weapon/targetinfo.h"

namespace {

constexpr double strayShare = 0.1;  // of the ship's radius

bool isImmune(const Resource& system, const AreaHit& hit) {
    const bool isNormal =
        hit.hullKind == DamageKind::ordinary || hit.hullKind == DamageKind::internal;
    return system.has(ResourceFlag::areaHitTaken) ||
           (isNormal && system.has(ResourceFlag::ImmuneNormal)) ||
           (hit.kind == DamageKind::internal && system.has(ResourceFlag::ImmunePhaser)) ||
           (hit.kind == DamageKind::impact && system.has(ResourceFlag::ImmunePhoton));
}

// Where the shot meets the system that its gunner aims at, if it doesn't stray too far from it.
std::optional<SystemPlace> placeAimedAt(const Ship* ship, const Ship* shooter,
                                        const ShotLine& line) {
    const Resource* system = shipSystemAimedAt(shooter, ship);
    // Nothing burns through a planet.
    if (!system || ship->flags2.has(ShipState2::celestialBody)) return {};
    return resourceFindPlace(system, ship->radius * strayShare, [&](const DVector& point) {
        return vec3dLength(vec3Cross(point - DVector(line.point), DVector(line.direction)));
    });
}

int fileArea(const Object3D* object, int polygon) {
    return object ? static_cast<int>(objectGetPolygonArea(object, polygon)) : 0;
}
int surfaceArea(const Object3D* object, int polygon) {
    return object ? static_cast<int>(objectGetPolygonDamage(object, polygon)) : 0;
}

}  // namespace

bool shipHasDamageArea(const Ship* ship, int area) {
    return area >= 1 && area <= std::ssize(ship->damageAreas) &&
           !ship->damageAreas[static_cast<size_t>(area - 1)].resources.empty();
}

void shipDamageAreaHit(Ship* ship, int area, const AreaHit& hit, bool notify) {
    if (!shipIsValid(ship) || (ship == shipGetPlayer() && shipPlayerInvulnerable())) return;
    if (ship->flags2.has(ShipState2::hulk)) {
        ship->HitPoints -= hit.amount;
        if (ship->HitPoints > 0 || ship->flags.has(ShipState::destroyed)) return;
        if (netGameActive()) shipAnnounceDeath(ship, true);
        shipDoFinalExplosion(ship);
        return;
    }
    if (ship->flags.has(ShipState::hidden)) {
        debugPrint("Hidden ship %s took damage from %s\n", ship->name.c_str(),
                   hit.source ? hit.source->name.c_str() : "nobody");
        return;
    }
    if (hit.source) ship->lastAttacker = hit.source;
    if (notify) shipCallDamageCallbacks(ship, hit.kind, hit.amount, hit.source);
    if (!shipHasDamageArea(ship, area)) return;

    // Each of these calls may run a script that ends the ship.
    for (Resource* const system :
         std::vector(ship->damageAreas[static_cast<size_t>(area - 1)].resources)) {
        if (!shipIsValid(ship)) return;
        if (!system || isImmune(*system, hit)) continue;
        if (system->has(ResourceFlag::oneAreaHit)) system->flags.set(ResourceFlag::areaHitTaken);
        resourceDamage(system, hit.hullKind, hit.amount);
    }
}

void shipDamageBothAreas(Ship* ship, const Object3D* object, int polygon, const AreaHit& hit) {
    for (const int area : {fileArea(object, polygon), surfaceArea(object, polygon)})
        shipDamageAreaHit(ship, area, hit);
}

void shipDamageAtPolygon(Ship* ship, const Object3D* object, int polygon, const AreaHit& hit,
                         const ShotLine& line) {
    if (!ship || hit.amount == 0) return;
    if (const auto aimed = placeAimedAt(ship, hit.source, line)) {
        object = aimed->object;
        polygon = aimed->polygon;
    }
    const int fromFile = fileArea(object, polygon), fromSurface = surfaceArea(object, polygon);
    if (netGameActive() && netIsRemoteObject(ship))
        peers().netSendDamageAreaHit(ship, fromFile, fromSurface, hit);
    else
        shipDamageAreaHit(ship, shipHasDamageArea(ship, fromFile) ? fromFile : fromSurface, hit);
}
