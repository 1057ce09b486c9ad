#include "game/ai/motion/turning.h"

#include "base/notyet.h"

DVector turnDirectionToward(const DVector&, const DVector&, double, double, double) {
    NOT_YET();
    return {};
}

DVector turnDirectionTowardWithSpin(const DVector&, const DVector&, double, double, const DVector&,
                                    double) {
    NOT_YET();
    return {};
}

DVector turnDirectionTowardAtRate(const DVector&, const DVector&, double, double) {
    NOT_YET();
    return {};
}

TurnLimits shipTurnLimitsToward(const Ship*, const DVector&) {
    NOT_YET();
    return {};
}

DVector shipReachableHeading(const Ship*, const DVector&, double) {
    NOT_YET();
    return {};
}

DVector shipReachableHeadingWithSpin(const Ship*, const DVector&, const DVector&, double) {
    NOT_YET();
    return {};
}
