#include "game/weapon/lineoffire.h"

#include "base/notyet.h"

bool shipLineOfFireBlocked(const LineOfFire&) {
    NOT_YET();
    return {};
}

bool beamPathHitsShip(const LineOfFire&, Ship*) {
    NOT_YET();
    return {};
}

bool projectilePathHitsShip(const LineOfFire&, Ship*) {
    NOT_YET();
    return {};
}

bool pathHitsShip(const Ship*, const Ship*, const Ship*) {
    NOT_YET();
    return {};
}
