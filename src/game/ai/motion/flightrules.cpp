#include "game/ai/motion/flightrules.h"

#include "game/ai/motion/agentmotion.h"
#include "game/ai/motion/forces.h"
#include "game/ai/motion/limits.h"
#include "game/ai/motion/queries.h"
#include "game/ai/motion/shaking.h"
#include "game/ship/ship.h"
#include "math/interpolate.h"
#include "math/rotation.h"

namespace {

// A spin above the limit, as a collision leaves it, dies off as a whole.
DVector decayedSpin(const DVector& spin, const DVector& maxRate, double dt) {
    constexpr double decay = 0.15;
    for (int axis = 0; axis < 3; ++axis) {
        const double rate = std::abs(spin[axis]);
        if (rate > maxRate[axis] && rate > 0)
            return spin * ((maxRate[axis] + (rate - maxRate[axis]) * std::exp(-decay * dt)) / rate);
    }
    return spin;
}

void carryForwardSpeed(Ship* ship, const DVector& oldForward, double driveSpeed, double dt,
                       FlightStep& step) {
    double& carried = shipAgentMotion(ship).carriedSpeed;
    carried = max3(carried - 0.5 * ship->MaxAcceleration.z * dt, 0,
                   std::min(driveSpeed, aiShipMaxSpeed(ship)));
    const double speed = std::clamp(vec3Dot(step.move, oldForward) / dt, -carried, carried);
    step.move += (step.orientation.column(2) - oldForward) * (speed * dt);
}

void dampSideways(const Ship* ship, double dt, FlightStep& step) {
    constexpr double decay = 0.04;
    // What shakes the ship takes its speed back by itself.
    const DVector velocity = step.move * (1 / dt) - shipShaking(ship).velocity;
    const DVector forward = step.orientation.column(2);
    const DVector side = velocity - forward * vec3Dot(velocity, forward);
    const double speed = vec3dLength(side);
    if (speed == 0) return;
    const double loss = std::max((1 - std::exp(-decay * dt)) * speed, shipCounterThrust(ship) * dt);
    step.move -= side * (std::min(loss / speed, 1.0) * dt);
}

}  // namespace

DVector flightDrift(Ship* ship, const DMatrix& orientation, const DVector& velocity, double dt) {
    const DVector push = shipAgentMotion(ship).externalForce * (dt / shipMass(ship));
    return (orientation * velocity + push) * dt;
}

DVector flightReachableSpin(const DVector& present, const DVector& wanted, const DVector& maxRate,
                            const DVector& maxAcceleration, double dt) {
    DVector spin;
    for (int axis = 0; axis < 3; ++axis) {
        const double up = present[axis] + maxAcceleration[axis] * dt;
        const double down = present[axis] - maxAcceleration[axis] * dt;
        spin[axis] = BoxedValue(wanted[axis], std::max(std::min(-maxRate[axis], up), down),
                                std::min(std::max(maxRate[axis], down), up));
    }
    return spin;
}

double flightReachableSpeed(double present, double wanted, const SpeedLimits& limits, double dt) {
    const double fastest = std::min(present + limits.acceleration * dt, limits.top);
    const double slowest = std::max(present - limits.deceleration * dt, limits.floor);
    return BoxedValue(wanted, std::min(slowest, present), std::max(fastest, present));
}

DMatrix flightTurned(const DMatrix& orientation, const DVector& angularVelocity, double dt) {
    return mat3dMul(orientation, mat3dFromRotationVector(angularVelocity * dt));
}

FlightStep flightCoast(Ship* ship, const MotionState& now, double driveSpeed, double dt) {
    const DVector maxRate = shipMaxAngularVelocity(ship);
    const DVector spin = flightReachableSpin(decayedSpin(now.angularVelocity, maxRate, dt),
                                             DVector(ship->angularVelocity), maxRate,
                                             shipMaxAngularAcceleration(ship), dt);
    FlightStep step{flightDrift(ship, now.orientation, now.velocity, dt),
                    flightTurned(now.orientation, spin, dt), spin};
    carryForwardSpeed(ship, now.orientation.column(2), driveSpeed, dt, step);
    dampSideways(ship, dt, step);
    return step;
}

MotionState flightFinish(const MotionState& now, const FlightStep& step, double dt) {
    const DVector velocity = mat3dTransMulVec(step.orientation, step.move * (1 / dt));
    return {now.position + step.move, velocity, (velocity - now.velocity) * (1 / dt),
            step.orientation, step.angularVelocity};
}
