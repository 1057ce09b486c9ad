// Whether a third ship, as far as the shooter sees it, would get into the way of a shot.
#pragma once

#include "game/names.h"
#include "math/dvector.h"

struct LineOfFire {
    Ship* shooter = nullptr;
    const WeaponMount* mount = nullptr;
    const Ship* target = nullptr;
    double step = 0, flightTime = 0;  // seconds
    DVector origin, direction;
};

bool shipLineOfFireBlocked(const LineOfFire& line);

bool beamPathHitsShip(const LineOfFire& line, Ship* other);
bool projectilePathHitsShip(const LineOfFire& line, Ship* other);
bool pathHitsShip(const Ship* shooter, const Ship* target, const Ship* other);
