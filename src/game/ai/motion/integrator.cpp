#include "game/ai/motion/integrator.h"

#include "base/notyet.h"

void shipUpdateMotion(Ship*) { NOT_YET(); }

MotionState shipPresentMotion(const Ship*) {
    NOT_YET();
    return {};
}

MotionState shipIntegrateMotion(Ship*) {
    NOT_YET();
    return {};
}

void shipSetMotionState(Ship*, const MotionState&) { NOT_YET(); }

void shipAddExtraVelocityForce(Ship*, double) { NOT_YET(); }
