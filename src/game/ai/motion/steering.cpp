#include "game/ai/motion/steering.h"

#include "base/notyet.h"

void shipSteer(Ship*, const Ship*, Course, Flags<SteerFlag>) { NOT_YET(); }

void shipSteerWithUp(Ship*, const Ship*, Course, const DVector&, Flags<SteerFlag>) { NOT_YET(); }

void shipTeleportTo(Ship*, const Ship*, const DVector&, const DVector&) { NOT_YET(); }

SteeringLimits shipSteeringLimits(const Ship*) {
    NOT_YET();
    return {};
}

HelmCommand shipRateLimitedVelocity(const MotionState&, const SteeringLimits&, double,
                                    const Course&) {
    NOT_YET();
    return {};
}

double shipAngularRateFromHeading(const Ship*, const DMatrix&, const DMatrix&, const Ship*,
                                  double) {
    NOT_YET();
    return {};
}

double shipRollRateToward(const Ship*, const DMatrix&, double, const DVector&) {
    NOT_YET();
    return {};
}
