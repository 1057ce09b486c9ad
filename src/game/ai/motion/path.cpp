#include "game/ai/motion/path.h"

#include "base/notyet.h"

void predictPath(const Ship*, bool, PredictedPath&) { NOT_YET(); }

void predictStandstill(const Ship*, PredictedPath&) { NOT_YET(); }

int LookAheadSteps(int, double) {
    NOT_YET();
    return {};
}

void shipUpdateMotionHistory(Ship*) { NOT_YET(); }

const PredictedPath& shipGetMotionHistory(Ship*) {
    NOT_YET();
    static PredictedPath nothing{};
    return nothing;
}
