#include "game/ship/flight/probes.h"

#include "base/notyet.h"

void shipRequestProbeLaunch(Ship*) { NOT_YET(); }

void shipLaunchProbe(Ship*, float) { NOT_YET(); }

Ship* shipGetNextProbe(const Ship*, const Ship*) {
    NOT_YET();
    return {};
}

Ship* shipGetPrevProbe(const Ship*, const Ship*) {
    NOT_YET();
    return {};
}
