// How a battle goes that nobody watches.
//
// At its start each ship is rated against the others. Then, every 1 to 1.8 seconds, each makes a
// random move inside a sphere, picks an enemy and adds to that one's damage. The damage is only a
// number: a ship's systems feel it when the battle is handed back (statbattle.h).
#pragma once

#include "base/flags.h"
#include "base/ref.h"
#include "game/names.h"
#include "math/dvector.h"

#include <array>
#include <cstdint>
#include <memory>
#include <vector>

struct StatBatRatings {
    double damage = 0;  // 0 to 1; at 0.8 the ship explodes
    double mobility = 0, firepower = 0, shieldStrength = 0;
};

// One that joins a running battle has no ratings until the next start.
struct StatBatEntry : StatBatRatings {
    Ref<Ship> ship;
    std::weak_ptr<StatBatEntry> target;
    double damageInSystems = 0;  // the part of the damage that the ship really has

    // Also starts the explosion of a ship that has too much damage.
    bool survives() const;
    void applyDamage();  // may run scripts
};

using StatBatSide = std::vector<std::shared_ptr<StatBatEntry>>;  // newest first

enum class StatBatFlag : uint32_t {
    byAI = 0x1,
    statistical = 0x2,
    sideALost = 0x4,
    sideBLost = 0x8,
    bothLost = 0x10,
    finished = 0x20,  // its ships still move
};

struct StatBat {
    int id = 0;
    std::array<StatBatSide, 2> sides;  // A and B
    Flags<StatBatFlag> flags;
    double stepInterval = 0, sinceLastStep = 0, elapsed = 0;  // seconds
    double timeDilation = 1;

    // Of the last statistical start.
    DVector centre;
    double radius = 0;
    StatBatRatings maxima;

    StatBatSide entries() const;  // of both sides, A first; a copy, which scripts can't disturb
    bool has(const Ship* ship) const;

    void rate();
    void placeNewEntry(const StatBatEntry& entry) const;  // inside the sphere
    bool statisticalStep(double seconds);                 // false: no step was due yet
};

double statBatShipDamageFraction(const Ship* ship);
double statBatShipFirepower(const Ship* ship);
double statBatShipShieldStrength(const Ship* ship);
