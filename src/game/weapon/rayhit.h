// What a weapon's ray does to a ship: beams, emitters, tractor pulses and terrain all hit this way.
#pragma once

#include "base/flags.h"
#include "game/names.h"
#include "game/ship/systems/resource.h"
#include "math/vector.h"

#include <cstdint>

enum class RayFlag : uint32_t {
    oneSpark = 0x20,
    shieldWeapon = 0x100,  // drains all facings
    radiation = 0x200,
    bleedThrough = 0x400,
    fallsOff = 0x800,      // weaker with distance
    damageDealt = 0x1000,  // only shows
    quiet = 0x2000,        // no explosion, no sound
};

struct WeaponRay {
    Ship* shooter = nullptr;  // may be gone
    Vector origin = {}, direction = {};
    float range = 0, damage = 0, factor = 1;
    DamageKind kind = DamageKind::internal;      // the damage callbacks get it
    DamageKind hullKind = DamageKind::ordinary;  // of what gets through the shields
    Flags<RayFlag> flags = {};
    bool remote = false;      // another machine's, though its shooter is gone
    bool forceLocal = false;  // this machine applies it, whoever shot
};

enum class RayOutcome {
    passed = -2,  // the shooter itself, or through a facing without charge and past the hull
    missed = -1,
    hull = 1,
    shield = 2,
};

struct RayResult {
    RayOutcome outcome = RayOutcome::missed;
    float distance = 0;  // of the polygon met, if any

    bool hit() const { return outcome == RayOutcome::hull || outcome == RayOutcome::shield; }
};

// The object is the ship's shield or the ship's own; for the hull to be met, it has to hang there
// (HullForRays, game/weapon/shipshape.h).
RayResult weaponBeamHitShip(Ship* ship, Object3D* object, const WeaponRay& ray);

// What a hull hit of a radiation weapon does to the crew.
void weaponIrradiate(Ship* ship, Ship* shooter);
