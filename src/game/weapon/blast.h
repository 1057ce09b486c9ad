// Blasts: damage to every ship around a point, falling off with the square of the way to the rim.
#pragma once

#include "game/names.h"
#include "game/ship/systems/resource.h"
#include "math/vector.h"

struct Blast {
    Vector centre = {};
    DamageKind kind = DamageKind::ordinary;
    float damage = 0, radius = 0, factor = 1;
    Ship* source = nullptr;      // only ships at its location are reached
    Ship* directShip = nullptr;  // its shields don't help it
    Ship* excluded = nullptr;
    DamageKind tag = DamageKind::ordinary;       // like the kind, only told to other machines
    DamageKind hullKind = DamageKind::ordinary;  // of what gets through the shields
};

void applyBlastToShips(const Blast& blast);
void blastDamageShip(Ship* ship, const Blast& blast);       // sent to its owner when it is remote
void shipApplyBlastDamage(Ship* ship, const Blast& blast);  // on this machine
