#include "game/ship/flight/gunneryaim.h"

#include "base/notyet.h"

Bearing bearingOf(const Vector&) {
    NOT_YET();
    return {};
}

void shipUpdateGunneryAim(Ship*, double) { NOT_YET(); }

float shipGetMaxGunneryAngle(const Ship*) {
    NOT_YET();
    return {};
}

float shipGetMinGunneryAngle(const Ship*) {
    NOT_YET();
    return {};
}

void shipFireAlongAim(Ship*, uint32_t) { NOT_YET(); }
