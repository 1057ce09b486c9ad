#include "game/ship/flight/collide.h"

#include "base/state.h"
#include "engine3d/objecthit.h"
#include "game/ai/combat/evaluation.h"
#include "game/ai/motion/impacts.h"
#include "game/ai/motion/queries.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/core/clock.h"
#include "game/core/debug.h"
#include "game/core/frametime.h"
#include "game/core/netstate.h"
#include "game/core/peers.h"
#include "game/ship/flight/attachedmodel.h"
#include "game/ship/flight/place.h"
#include "game/ship/flight/target.h"
#include "game/ship/life/death.h"
#include "game/ship/life/playersounds.h"
#include "game/ship/life/services.h"
#include "game/ship/load/shieldmesh.h"
#include "game/ship/ship.h"
#include "game/ship/shipcallbacks.h"
#include "game/ship/shipsounds.h"
#include "game/ship/systems/curves.h"
#include "game/ship/systems/damage.h"
#include "game/ship/systems/lookup.h"
#include "game/ship/systems/scan.h"
#include "game/ship/systems/statistics.h"
#include "game/sound/sfx.h"
#include "game/weapon/effects/gdds.h"
#include "game/weapon/effects/tractor.h"
#include "game/world/galaxy/locations.h"
#include "game/world/objectfile.h"
#include "game/world/objects.h"
#include "math/dvector.h"

#include <cmath>
#include <optional>
#include <vector>

namespace {

constexpr double majorCollisionSpeed = 400;
constexpr double gddsCushion = 0.7;
constexpr double alarmSeconds = 5;

struct Warning {
    Ref<Ship> proximityShip;
    double lastSeen = 0;               // real seconds
    std::optional<double> alarmStart;  // the same
};
MissionState<Warning> warning;

// --- Whether they touch -------------------------------------------------------------------------

// Fighters leave and enter their carrier side by side.
bool areSquadron(const Ship* a, const Ship* b) {
    return a->team == b->team && a->flags2.has(ShipState2::carriedFighter) &&
           b->flags2.has(ShipState2::carriedFighter);
}

bool mayCollide(const Ship* a, const Ship* b) {
    return shipCollisionsEnabled() && a != b && a->scene && b->scene && a->parentShip != b &&
           b->parentShip != a && !(a->flags | b->flags).has(ShipState::noCollisions) &&
           !areSquadron(a, b);
}

CollisionBody bodyOf(Ship* ship) {
    const bool celestial = shipHasCelestialFlag(ship);
    CollisionBody body{ship, ship->object->position, ship->radius * (celestial ? 1 : 0.8), {}};
    body.flags.set(BodyFlag::celestial, celestial);
    body.flags.set(BodyFlag::player, ship == shipGetPlayer());
    if (const float level = gddsGetLevel(ship); level > 0) {
        body.flags.set(BodyFlag::inGddsSphere);
        body.size = level;
    }
    return body;
}

bool isBarePlayer(const CollisionBody& body) {
    return body.flags.has(BodyFlag::player) && !body.flags.has(BodyFlag::inGddsSphere);
}

// Only something much smaller is stopped by a shield.
bool touchesShield(const CollisionBody& small, const CollisionBody& large) {
    ShieldMesh* const mesh = large.ship->shield.get();
    if (!mesh || 4 * small.size >= large.size) return false;
    if (resourceGetAvailableCharge(shipGetShieldFacing(small.ship, large.ship)) <= 0) return false;
    shieldSetPosition(mesh, large.position);
    shieldSetOrientation(mesh, large.ship->object->orientation);
    return objectSphereHit(small.position, mesh->object.get(), static_cast<float>(small.size),
                           hitEveryPolygon);
}

bool touchesHull(const CollisionBody& small, const Ship* large) {
    const AttachedModel model(large->object, shipGetMainScene(large));
    return objectSphereHit(small.position, large->object, static_cast<float>(small.size), 0);
}

// --- What comes of it ---------------------------------------------------------------------------

bool isDrivenElsewhere(const Ship* ship) { return netGameActive() && netIsRemoteObject(ship); }

void crash(Ship* ship, const Ship* body) {
    debugPrint("%s crashing in celestial object %s (and dying)\n", ship->name.c_str(),
               body->name.c_str());
    shipAIPrintActivePlan(ship);
    damageStatsSetSource(body, true);
    shipDie(ship, 1);
}

double cushionOf(const Ship* ship) { return shipGetGdds(ship) ? gddsCushion : 1; }

double impactDamage(const Ship* ship, const Ship* other, double speedChange) {
    const double damage =
        speedChange * ship->CollisionDamageScale * cushionOf(ship) * cushionOf(other);
    debugPrint("%s damage:  %g.\n", ship->name.c_str(), damage);
    return damage;
}

void hurt(Ship* ship, Ship* by, double damage) {
    damageStatsSetSource(by, true);
    if (!peers().netPairEventQuery(ship, by)) shipDamageHull(ship, static_cast<float>(damage));
}

// Fields cushion the ship that is run into twice over.
void hurtSecond(Ship* a, Ship* b, double speedChange) {
    const bool remote = isDrivenElsewhere(b);
    double damage = impactDamage(b, a, speedChange);
    if (!remote) damage = gddsAbsorbDamage(b, damage);
    if (damage <= 0) return;
    damage *= cushionOf(a);
    if (!remote) return hurt(b, a, damage * cushionOf(b));
    damageStatsSetSource(a, true);
    peers().netPairEventSet(b, a, static_cast<float>(damage));
}

void hurtFirst(Ship* a, Ship* b, double speedChange) {
    const double damage = gddsAbsorbDamage(a, impactDamage(a, b, speedChange));
    if (damage > 0) hurt(a, b, damage);
}

void playCrash(Ship* a, Ship* b) {
    if (!peers().netPairEventAllowed(a, b)) return;
    const double speedSq = vec3dLengthSquared(shipWorldVelocity(a) - shipWorldVelocity(b));
    const bool major = speedSq > majorCollisionSpeed * majorCollisionSpeed;
    const int sound = major ? SoundId::majorCollision : SoundId::minorCollision;
    shipPlayNetSound(b == shipGetPlayer() ? b : a, sound);
    if (netGameActive()) peers().netSendShipSound(a, b, sound);
}

void bounce(Ship* a, Ship* b) {
    const bool remote = isDrivenElsewhere(b);
    const auto [changeA, changeB] = shipCollideWithShip(a, b, remote);
    shipReleaseTractorLinks(a);
    if (!remote) shipReleaseTractorLinks(b);
    debugPrint("Ship %s collided with %s.\n", a->name.c_str(), b->name.c_str());
    // Each of these may run a script.
    const auto bothAreThere = [&] { return shipIsValid(a) && shipIsValid(b); };
    if (bothAreThere()) hurtSecond(a, b, changeB);
    if (bothAreThere()) hurtFirst(a, b, changeA);
    if (!bothAreThere()) return;
    playCrash(a, b);
    peers().netFlushPendingContact(a, b);
}

// --- The pass -----------------------------------------------------------------------------------

bool canBeHit(const Ship& ship) {
    return !ship.flags.hasAny(
        {ShipState::absent, ShipState::retired, ShipState::hidden, ShipState::deleted});
}

bool takesPart(const Ship& ship) {
    return canBeHit(ship) && !ship.flags2.has(ShipState2::inStatisticalBattle);
}

void collideWithBodies(Ship* ship) {
    // A collision may run a script that deletes some of them.
    std::vector<Ref<WorldObject>> bodies;
    for (WorldObject* object = objmgrNext(nullptr); object; object = objmgrNext(object))
        if (object->type == ObjectType::celestialBody) bodies.push_back(object);
    for (const auto& body : bodies)
        if (body && objectInShipSystem(ship, body.get())) shipCollideWithObject(ship, body.get());
}

// Every pair is tested once, by its first ship, and only where the player is.
void collideAlone(Ship* ship) {
    const Ship* const player = shipGetPlayer();
    if (player && !shipsInSameSystem(ship, player)) return;
    for (Ship* other = shipGetNext(ship); other && canBeHit(*ship); other = shipGetNext(other))
        if (canBeHit(*other) && shipsInSameSystem(ship, other)) shipCollideShips(ship, other);
}

// Each machine tests its own ships against all others.
void collideInNetwork(Ship* ship) {
    for (Ship& other : ships())
        if (canBeHit(*ship) && takesPart(other) && shipsInSameSystem(ship, &other))
            shipCollideShips(ship, &other);
    collideWithBodies(ship);
}

// --- The warning --------------------------------------------------------------------------------

void warnOf(Ship* closing) {
    // The forecast of two ships that pass closely wavers from frame to frame.
    constexpr double lull = 0.3;
    const double now = clockGetRealTime();
    if (closing) {
        warning->proximityShip = closing;
        warning->lastSeen = now;
    } else if (now - warning->lastSeen >= lull) {
        warning->proximityShip.reset();
    }
    (warning->proximityShip ? shipsUpdateCollisionAlarm : shipsStopCollisionAlarm)(shipGetPlayer());
}

}  // namespace

void shipsCollideAll() {
    const bool network = netGameActive();
    Ref<Ship> closing;
    for (Ship& ship : ships()) {
        if (!takesPart(ship)) continue;
        if (shipCheckProximity(&ship, shipGetPlayer())) closing = &ship;
        if (!network)
            collideAlone(&ship);
        else if (!netIsRemoteObject(&ship))
            collideInNetwork(&ship);
    }
    warnOf(closing.get());
    if (!network && shipGetPlayer()) collideWithBodies(shipGetPlayer());
}

bool shipsTouch(const CollisionBody& a, const CollisionBody& b) {
    if (!spheresOverlap(a.position, b.position, static_cast<float>(a.size),
                        static_cast<float>(b.size)))
        return false;
    if (!isBarePlayer(a) && !isBarePlayer(b)) return true;
    const CollisionBody& large = a.size >= b.size ? a : b;
    const CollisionBody& small = a.size >= b.size ? b : a;
    return large.flags.has(BodyFlag::inGddsSphere) || touchesShield(small, large) ||
           touchesHull(small, large.ship);
}

bool shipCollideShips(Ship* a, Ship* b) {
    if (!mayCollide(a, b) || !shipsTouch(bodyOf(a), bodyOf(b))) return false;
    for (const Ship* ship : {a, b})
        if (ship == shipGetCameraShip() || !spaceIsCurrentLocation(ship->location)) return false;
    peers().netResetPendingEvents();
    if (shipHasCelestialFlag(a)) {
        if (!isDrivenElsewhere(b)) crash(b, a);
    } else if (shipHasCelestialFlag(b)) {
        crash(a, b);
    } else {
        bounce(a, b);
    }
    return true;
}

void shipCollideWithObject(Ship* ship, WorldObject* object) {
    if (!ship->scene || ship == shipGetCameraShip() || !object->object) return;
    if (ship->flags.hasAny({ShipState::retired, ShipState::hidden, ShipState::exploding})) return;
    const double reach = object->object->radius + ship->radius;
    if (vectorLengthSquared(object->object->position - ship->object->position) > reach * reach)
        return;
    const double impact = shipCollisionWithObject(ship, object);
    resourceDamage(shipFindResource(ship, "Hull"), DamageKind::impact,
                   static_cast<float>(0.01 * impact));
}

bool shipCheckProximity(Ship* ship, Ship* player) {
    if (!player || !shipsInSameSystem(ship, player) || !mayCollide(ship, player)) return false;
    if ((ship->flags | player->flags).hasAny(shipWarpStates) ||
        (ship->flags2 | player->flags2).has(ShipState2::silent) || !shipCanSee(player, ship))
        return false;
    const Vector halfSecond =
        vec3dToFloats(shipWorldVelocity(ship) - shipWorldVelocity(player)) * 0.5f;
    const double reach = ship->radius + player->radius;
    Vector apart = ship->object->position - player->object->position;
    if (vectorDot(apart, halfSecond) > 0) return false;  // they part, as a fighter from its carrier
    for (int step = 0; step < 10; ++step) {
        apart += halfSecond;
        if (vectorLengthSquared(apart) <= reach * reach) return true;
    }
    return false;
}

Ship* shipGetProximityShip() { return warning->proximityShip.get(); }

void shipsUpdateCollisionAlarm(Ship* player) {
    if (!player) return;
    const double now = clockGetRealTime();
    if (!warning->alarmStart) warning->alarmStart = now;
    if (now - *warning->alarmStart < alarmSeconds && sfxGetSetting(sfxSoundEnabled))
        shipPlayPlayerSound(PlayerSound::collisionAlarm);
    else
        shipStopPlayerSound(PlayerSound::collisionAlarm);
}

void shipsStopCollisionAlarm(Ship* player) {
    if (!player) return;
    warning->alarmStart.reset();
    shipStopPlayerSound(PlayerSound::collisionAlarm);
}

void shipReleaseTractorLinks(Ship* ship) {
    if (Ship* const holder = ship->tractorHolder.get(); holder && !isDrivenElsewhere(holder))
        tractorRelease(holder);
    if (ship->tractoredShip && !isDrivenElsewhere(ship)) tractorRelease(ship);
}

void shipTerrainDamage(Ship* ship, float strength) {
    constexpr float harmless = 200;
    if (strength <= harmless) return;
    damageStatsSetSource(nullptr, true);
    resourceDamage(ship->hull, DamageKind::internal,
                   static_cast<float>(strength * mainGetFrameTime() * 0.0005));
}

float shipGetSurfaceDistance(const Ship* ship, const Ship* other) {
    return std::sqrt(scanSurfaceDistanceSq(ship, other));
}

void shipDamageHull(Ship* ship, float amount) {
    resourceDamage(ship->hull, DamageKind::collision, amount);
}

void shipPlayNetSound(Ship* ship, int sound) {
    if (ship != shipGetPlayer())
        sfxPlayAt(shipSoundTarget(ship, true), sound, true);
    else if (sound == SoundId::majorCollision)
        shipPlayPlayerSound(PlayerSound::majorCollision);
    else if (sound == SoundId::minorCollision)
        shipPlayPlayerSound(PlayerSound::minorCollision);
}
