#include "game/ship/life/breakdown.h"

#include "base/notyet.h"

float breakdownAddProbability(Ship*, float) {
    NOT_YET();
    return {};
}

float breakdownRoll(Ship*, float) {
    NOT_YET();
    return {};
}

void breakdownApply(Ship*) { NOT_YET(); }

void shipStartCoreBreach(Ship*, bool, float) { NOT_YET(); }

void shipEjectWarpCore(Ship*, float) { NOT_YET(); }

void shipRollCoreBreach(Ship*, float) { NOT_YET(); }
