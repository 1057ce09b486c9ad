// Beams and bolts.
//
// A continuous beam stays on its mount while its front runs out to the aim point; a bolt is a piece
// of fixed length that flies on by itself. Each damages the first ship that it meets, once.
#pragma once

#include "base/flags.h"
#include "base/ref.h"
#include "game/names.h"
#include "game/weapon/effects/flightlist.h"
#include "game/weapon/effects/weaponlights.h"
#include "game/weapon/rayhit.h"
#include "math/location.h"
#include "math/vector.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <string_view>

struct PhaserType;

enum class BeamFlag : uint32_t {
    dissipating = 0x1,
    hasHit = 0x2,
    pastAimPoint = 0x10,
    continuous = 0x20,
    bolt = 0x40,
    atRest = 0x80,  // the front has gone as far beyond the aim point as it ever goes
    shieldWeapon = 0x100,
    radiation = 0x200,
    bleedThrough = 0x400,
    damageDealt = 0x1000,
};

struct PhaserBeam : InFlight<PhaserBeam> {
    const PhaserType* type = nullptr;  // without one it isn't drawn
    Ref<Ship> owner, target, passedShip;
    const WeaponMount* mount = nullptr;  // only while there is an owner
    bool remote = false;                 // fired on another machine
    Location location;

    Vector start, front, rear;
    Vector muzzleLocal;  // in the owner's frame
    Vector aimPoint;
    Vector direction;
    Vector beamVector;  // the velocity of the front
    float length = 0;   // its speed
    float visibleLength = 0;

    int age = 0, lifetime = 0;  // ms
    int ticks = 0;
    float damage = 0, initialDamage = 0;
    Flags<BeamFlag> flags;
    WeaponLight frontLight, muzzleLight;
};

void phaserInit();  // reads "phasrtex.dat"
void phaserFreeAll();

// An unknown name gives the file's last type; null only when there is none.
const PhaserType* phaserFindType(std::string_view name);

std::unique_ptr<PhaserBeam> phaserCreate(WeaponMount* mount);
PhaserBeam* phaserLink(std::unique_ptr<PhaserBeam> beam);
void phaserFree(PhaserBeam* beam);
void phaserShipDeleted(Ship* ship);

// Newest first. The visitor may free beams.
PhaserBeam* phaserNext(const PhaserBeam* beam);
void phaserForEach(const std::function<void(PhaserBeam&)>& visit);

void phaserUpdateAll();
void phaserDrawAll();
RayResult phaserHitShip(Ship* ship, PhaserBeam* beam, const Vector& origin, float range,
                        Object3D* object);
