#include "game/ai/motion/forces.h"

#include "base/notyet.h"

void shipGravityStep(Ship*) { NOT_YET(); }

double shipCounterThrust(const Ship*) {
    NOT_YET();
    return {};
}

DVector shipReduceByCounterThrust(const Ship*, const DVector&) {
    NOT_YET();
    return {};
}

GravityPull shipGravityPullFrom(const Ship*, const Ship*) {
    NOT_YET();
    return {};
}

double shipGravityLimitRadius(const Ship*, const Ship*) {
    NOT_YET();
    return {};
}

double shipImpulsePowerAgainstGravity(const Ship*) {
    NOT_YET();
    return {};
}

double shipImpulsePowerForOutput(const Ship*, double) {
    NOT_YET();
    return {};
}

void shipTractorStep(Ship*, double) { NOT_YET(); }

TractorForces shipTractorForces(const Ship*, const Ship*, double) {
    NOT_YET();
    return {};
}

TractorCheckResult shipTractorCheck(Ship*, Ship*) {
    NOT_YET();
    return {};
}

double shipTractorRangeFactor(const Ship*, const Ship*) {
    NOT_YET();
    return {};
}

double shipTractorOutput(const Ship*) {
    NOT_YET();
    return {};
}

bool shipTractorBeamPassive(const Ship*) {
    NOT_YET();
    return {};
}
