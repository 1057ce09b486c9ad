// Blasts: damage to every ship around a point, falling off with the square of the way to the rim.
#pragma once

#include "game/names.h"
#include "math/vector.h"

struct Blast {
    Vector centre = {};
    int kind = 0;
    float damage = 0, radius = 0, factor = 1;
    Ship* source = nullptr;      // only ships at its location are reached
    Ship* directShip = nullptr;  // its shields don't help it
    Ship* excluded = nullptr;
    int tag = 0, flag = 0;
};

void applyBlastToShips(const Blast& blast);
void blastDamageShip(Ship* ship, const Blast& blast);       // sent to its owner when it is remote
void shipApplyBlastDamage(Ship* ship, const Blast& blast);  // on this machine
