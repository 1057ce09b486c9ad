#include "game/ai/motion/turning.h"

#include "game/ai/motion/limits.h"
#include "game/ai/motion/shipgeometry.h"
#include "math/profiles.h"
#include "math/rotation.h"

#include <algorithm>

namespace {

DVector turnStep(const DVector& from, const DVector& wished, double endRate, double rate,
                 double acceleration, double dt) {
    const double angle = SafeAcos(vec3Dot(from, wished));
    const double beyond = PositionTimeDtFromNowForStepDown(-angle, dt, endRate, rate, acceleration);
    return beyond == 0 ? wished : vec3dRotateToward(from, wished, angle + beyond);
}

}  // namespace

DVector turnDirectionToward(const DVector& from, const DVector& wished, double dt, double rate,
                            double acceleration) {
    return turnStep(from, wished, 0, rate, acceleration, dt);
}

DVector turnDirectionTowardWithSpin(const DVector& from, const DVector& wished, double rate,
                                    double acceleration, const DVector& spin, double dt) {
    constexpr double negligibleRate = 0.001;
    double endRate = 0;
    if (SafeAcos(vec3Dot(from, wished)) / dt > negligibleRate) {
        const double present = vec3Dot(spin, vec3Normalized(vec3Cross(from, wished)));
        endRate = std::max(std::min(present, rate), 0.0);
    }
    return turnStep(from, wished, endRate, rate, acceleration, dt);
}

DVector turnDirectionTowardAtRate(const DVector& from, const DVector& wished, double rate,
                                  double dt) {
    if (SafeAcos(vec3Dot(from, wished)) <= rate * dt) return wished;
    return vec3dRotateToward(from, wished, rate * dt);
}

TurnLimits shipTurnLimitsToward(const Ship* ship, const DVector& wished) {
    const double x = std::abs(vec3Dot(wished, shipAxisX(ship)));
    const double y = std::abs(vec3Dot(wished, shipAxisY(ship)));
    const double factor = x > 0 || y > 0 ? std::hypot(x, y) / std::max(x, y) : 1;
    return {shipMaxTurnRate(ship) * factor, shipMaxTurnAcceleration(ship) * factor};
}

DVector shipReachableHeading(const Ship* ship, const DVector& wished, double dt) {
    return shipReachableHeadingWithSpin(ship, wished, {}, dt);
}

DVector shipReachableHeadingWithSpin(const Ship* ship, const DVector& wished, const DVector& spin,
                                     double dt) {
    const TurnLimits limits = shipTurnLimitsToward(ship, wished);
    return turnDirectionTowardWithSpin(vec3Normalized(shipAxisZ(ship)), wished, limits.rate,
                                       limits.acceleration, spin, dt);
}
