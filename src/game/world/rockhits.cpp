#include "game/world/rockhits.h"

#include "base/random.h"
#include "engine3d/objecthit.h"
#include "engine3d/scene.h"
#include "game/ai/motion/impacts.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/core/gamestate.h"
#include "game/ship/flight/attachedmodel.h"
#include "game/ship/flight/collide.h"
#include "game/ship/life/playersounds.h"
#include "game/ship/ship.h"
#include "game/ship/shipsounds.h"
#include "game/ship/systems/damage.h"
#include "game/weapon/effects/gdds.h"
#include "game/weapon/effects/phaser.h"
#include "game/weapon/effects/shot.h"
#include "math/geometry.h"

namespace {

constexpr double majorSpeedSq = 160000;
constexpr double gddsCushion = 0.7;

bool shatters(const Object3D& rock, double damage) {
    return randFloat(1) < damage * 5 / rock.radius;
}

void warn(Ship& ship, const Object3D& rock, const Vector& velocity, float distance) {
    if (ship.nearbyRocksFrame != mainGetFrameCount()) {
        ship.nearbyRocks.clear();
        ship.nearbyRocksFrame = mainGetFrameCount();
    }
    if (ship.rockWatchRadius > 0 && distance <= rock.radius + ship.rockWatchRadius)
        ship.nearbyRocks.push_back({rock.position, velocity, rock.radius});
}

bool hullTouches(const Ship& ship, const Object3D& rock) {
    const AttachedModel hull(ship.object, ship.scenes.front().scene);
    return objectsCollide(ship.object, &rock);
}

void soundImpact(Ship& ship, const Vector& velocity) {
    const DVector closing = shipWorldVelocity(&ship) - DVector(velocity);
    const bool major = vec3dLengthSquared(closing) > majorSpeedSq;
    if (&ship == shipGetPlayer())
        shipPlayPlayerSound(major ? PlayerSound::majorCollision : PlayerSound::minorCollision);
    else
        sfxPlayAt(shipSoundTarget(&ship, false),
                  major ? SoundId::majorCollision : SoundId::minorCollision, true);
}

// Returns the damage that reaches the hull.
double collide(Ship& ship, const Object3D& rock, const Vector& velocity) {
    const double impact =
        shipCollideWithObstacle(&ship, DVector(rock.position), DVector(velocity), rock.radius);
    soundImpact(ship, velocity);
    const double cushion = shipGetGdds(&ship) ? gddsCushion : 1;
    const double damage = gddsAbsorbDamage(&ship, impact * ship.CollisionDamageScale * cushion);
    eventAdd(
        [hit = Ref<Ship>(&ship), damage] {
            if (hit) shipReleaseTractorLinks(hit.get());
            if (hit && damage > 0)
                resourceDamage(hit->hull, DamageKind::ordinary, static_cast<float>(damage));
        },
        0);
    return damage;
}

bool meetShips(const Object3D& rock, const Vector& velocity, const Location& location, bool near) {
    for (Ship& ship : ships()) {
        if (ship.scenes.empty() || ship.location != location) continue;
        const float distance = vectorDistance(ship.object->position, rock.position);
        warn(ship, rock, velocity, distance);
        if (!near || distance > rock.radius + ship.radius) continue;
        if (&ship == shipGetPlayer() && !hullTouches(ship, rock)) continue;
        if (shatters(rock, collide(ship, rock, velocity))) return true;
    }
    return false;
}

bool meetFire(const Object3D& rock, const Location& location) {
    bool destroyed = false;
    shotForEach([&](Shot& shot) {
        if (shot.location != location || vectorDistance(shot.position, rock.position) > rock.radius)
            return;
        destroyed |= shatters(rock, shot.damage);
        shotFree(&shot);
    });
    if (destroyed) return true;
    phaserForEach([&](PhaserBeam& beam) {
        if (beam.location != location ||
            DistanceFromPointToSegment(DVector(beam.start), DVector(beam.front),
                                       DVector(rock.position)) > rock.radius)
            return;
        destroyed |= shatters(rock, beam.damage);
        phaserFree(&beam);
    });
    return destroyed;
}

}  // namespace

bool beltRockCollisions(const Object3D& rock, const Vector& velocity, const Location& location,
                        bool near) {
    return meetShips(rock, velocity, location, near) || (near && meetFire(rock, location));
}
