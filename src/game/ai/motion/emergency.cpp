#include "game/ai/motion/emergency.h"

#include "base/notyet.h"

bool shipIsBrokenDown(const Ship*) {
    NOT_YET();
    return {};
}

void shipBreakdown(Ship*, double) { NOT_YET(); }

void shipBreakdownFor(Ship*, double) { NOT_YET(); }

void shipBreakdownEndEvent() { NOT_YET(); }

void shipCancelBreakdownSounds() { NOT_YET(); }

bool shipIsRecovering(const Ship*) {
    NOT_YET();
    return {};
}

DVector shipBreakdownRecoveryTurn(const Ship*, const MotionState&, double) {
    NOT_YET();
    return {};
}

MotionState shipEmergencyStopRule(Ship*, const MotionState&, double) {
    NOT_YET();
    return {};
}

MotionState shipEmergencyReverseRule(Ship*, const MotionState&, double) {
    NOT_YET();
    return {};
}

void shipEmergencyTurnEffects(Ship*) { NOT_YET(); }
