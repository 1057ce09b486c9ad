#include "game/weapon/specialweapons.h"

#include "game/core/gamestate.h"
#include "game/ship/ship.h"
#include "game/ship/systems/statistics.h"
#include "game/weapon/effects/amfp.h"
#include "game/weapon/effects/cage.h"
#include "game/weapon/effects/gdds.h"
#include "game/weapon/effects/phaser.h"
#include "game/weapon/effects/shot.h"
#include "game/weapon/shipshape.h"
#include "game/weapon/shothit.h"
#include "game/world/galaxy/locations.h"

#include <algorithm>
#include <vector>

namespace {

// The way that a shot or a beam has covered since the last sweep.
struct Segment {
    const Ship* owner;
    Location location;
    Vector start, direction;
    float length;
};

std::vector<Ship*> shipsAlong(const Segment& segment) {
    std::vector<Ship*> met;
    for (Ship& ship : ships())
        if (shipNearRay(&ship, segment.start, segment.direction, segment.length) &&
            &ship != segment.owner && shipCanBeHit(&ship) &&
            locationMasked(ship.location) == segment.location)
            met.push_back(&ship);
    if (met.size() > 1)
        std::ranges::stable_sort(met, {}, [&](const Ship* ship) {
            return vectorLengthSquared(ship->object->position - segment.start);
        });
    return met;
}

// The test applies the hit too, and tells whether that ends the sweep.
template <class Test>
void sweep(const Segment& segment, const Test& ends) {
    damageStatsSetSource(segment.owner, true);
    for (Ship* ship : shipsAlong(segment)) {
        Object3D* shell = shipShieldObject(ship);
        if ((shell && ends(ship, shell)) || ends(ship, ship->object)) return;
    }
}

void sweepShot(Shot& shot) {
    sweep({shot.owner.get(), shot.location, shot.segmentStart, shot.segmentDirection,
           vectorDistance(shot.segmentStart, shot.position)},
          [&](Ship* ship, Object3D* object) {
              return photonHitDamage(ship, &shot, object) != shotMissed;
          });
}

void sweepBeam(PhaserBeam& beam) {
    const bool continuous = beam.flags.has(BeamFlag::continuous);
    const Vector start = continuous ? beam.start : beam.rear;
    const float length = vectorDistance(start, beam.front);
    sweep({beam.owner.get(), beam.location, start, beam.direction, length},
          [&](Ship* ship, Object3D* object) {
              const bool atHull = object == ship->object;
              const float overlap = continuous ? 0 : shipSweepOverlap(ship);
              const RayResult result = phaserHitShip(ship, &beam, start - beam.direction * overlap,
                                                     length + overlap, object);
              return atHull ? result.outcome != RayOutcome::missed : result.hit();
          });
}

}  // namespace

void specialWeaponsUpdate() {
    // A hit may run a script, and that may open a screen whose loop ticks.
    mainHoldSimulation();
    shotForEach(sweepShot);
    phaserForEach(sweepBeam);
    mainReleaseSimulation();
    amfpUpdate();
    weaponLightsUpdate();
}

void specialWeaponsPurge() {
    gddsTickAll();
    amfpPurgeExpired();
}

void specialWeaponsDraw() {
    gddsDrawAll();
    amfpDrawAll();
}

void specialWeaponsFreeShip(Ship* ship) {
    gddsFree(shipGetGdds(ship));
    amfpFree(shipGetAmfp(ship));
}

void specialWeaponsReset() {
    for (Ship& ship : ships()) amfpFree(shipGetAmfp(&ship));
    amfpFreeFrames();
    cageFree();
}
