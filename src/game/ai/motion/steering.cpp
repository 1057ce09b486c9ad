#include "game/ai/motion/steering.h"

#include "game/ai/motion/agentmotion.h"
#include "game/ai/motion/avoidance.h"
#include "game/ai/motion/flightrules.h"
#include "game/ai/motion/limits.h"
#include "game/ai/motion/queries.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/ai/motion/turning.h"
#include "game/ship/ship.h"
#include "math/interpolate.h"
#include "math/profiles.h"
#include "math/rotation.h"

#include <numbers>

namespace {

using std::numbers::pi;

// The rotation vector, in the ship's frame, that turns its nose to the heading.
DVector turnToFace(const DMatrix& orientation, const DVector& heading) {
    if (heading == DVector{}) return {};
    const DVector local = mat3dTransMulVec(orientation, heading);
    DVector axis = vec3Cross({0, 0, 1}, local);
    const double across = dvectorNormalize(axis);
    return (across > 0 ? axis : DVector(0, 1, 0)) * std::atan2(across, local.z);
}

// From the up axis toward the side axis.
double rollAngleTo(const DMatrix& orientation, const DVector& up) {
    return std::atan2(vec3Dot(up, orientation.column(0)), vec3Dot(up, orientation.column(1)));
}

double reachableRate(double wished, double present, double maxRate, double step) {
    return BoxedValue(wished, std::max(present - step, -maxRate),
                      std::min(present + step, maxRate));
}

// The up vector that leans into a turn of the nose from one direction to the other.
DVector bankedUp(const DVector& from, const DVector& to, const DVector& up, double rate) {
    DVector normal = vec3Normalized(vec3Cross(from, to));
    if (vec3Dot(normal, up) < 0) normal = -normal;
    return vec3dRotateToward(normal, -vec3dPerpendicularToward(to, from), std::min(rate, pi) / 2);
}

// All but the roll.
HelmCommand takeHelm(Ship* ship, const Ship* reference, Course course, Flags<SteerFlag> flags,
                     double dt) {
    shipAgentMotion(ship);  // a new agent would clear the flag
    shipSetAIFlags(ship, AiFlag::AI_FLYS_SHIP);
    const SteeringLimits limits = shipSteeringLimits(ship);
    if (dvectorNormalize(course.heading) == 0) course.heading = vec3Normalized(shipAxisZ(ship));
    if (flags.hasAny({SteerFlag::avoidShips, SteerFlag::avoidShots}))
        collisionAvoidanceAdjust(ship, reference, flags, course);
    if (flags.has(SteerFlag::reachableHeading))
        course.heading = shipReachableHeading(ship, course.heading, dt);
    return shipRateLimitedVelocity(shipPresentMotion(ship), limits, dt, course);
}

void command(Ship* ship, const HelmCommand& helm, double rollRate) {
    ship->velocity = vec3dToFloats(helm.velocity);
    ship->angularVelocity =
        vec3dToFloats({helm.angularVelocity.x, helm.angularVelocity.y, rollRate});
}

}  // namespace

SteeringLimits shipSteeringLimits(const Ship* ship) {
    const DVector thrust(ship->MaxAcceleration);
    return {aiShipMaxSpeed(ship),
            thrust,
            {-thrust.x, -thrust.y, -0.5 * thrust.z},
            shipMaxAngularVelocity(ship),
            shipMaxAngularAcceleration(ship),
            !shipHasMode(ship, AgentMode::warpMotion)};
}

HelmCommand shipRateLimitedVelocity(const MotionState& now, const SteeringLimits& limits, double dt,
                                    const Course& course) {
    HelmCommand helm;
    const DVector wished = turnToFace(now.orientation, course.heading) * (1 / dt);
    for (int axis = 0; axis < 2; ++axis)
        helm.angularVelocity[axis] =
            reachableRate(wished[axis], now.angularVelocity[axis], limits.maxAngularVelocity[axis],
                          limits.maxAngularAcceleration[axis] * dt);
    helm.orientation = flightTurned(now.orientation, helm.angularVelocity, dt);

    helm.velocity = mat3dTransMulVec(helm.orientation, (course.point - now.position) * (1 / dt));
    if (!limits.limitLinear) return helm;
    for (int axis = 0; axis < 3; ++axis) {
        const double fastest = now.velocity[axis] + limits.maxAcceleration[axis] * dt;
        const double slowest = now.velocity[axis] + limits.minAcceleration[axis] * dt;
        helm.velocity[axis] =
            BoxedValue(helm.velocity[axis], std::max(slowest, -0.25 * limits.maxSpeed),
                       std::min(fastest, limits.maxSpeed));
    }
    return helm;
}

double shipRollRateToward(const Ship* ship, const DMatrix& turned, double dt, const DVector& up) {
    const double error = rollAngleTo(turned, up), start = -std::abs(error);
    const double maxRate = shipMaxAngularVelocityIgnoringEmergencyTurns(ship, 2);
    const double acceleration = shipMaxAngularAccelerationIgnoringEmergencyTurns(ship, 2);
    const double rate =
        (PositionTimeDtFromNowForStepDown(start, dt, 0, maxRate, acceleration) - start) / dt;
    return reachableRate(error > 0 ? -rate : rate, ship->currentAngularVelocity.z, maxRate,
                         acceleration * dt);
}

double shipAngularRateFromHeading(const Ship* ship, const DMatrix& present, const DMatrix& turned,
                                  const Ship* reference, double dt) {
    constexpr double beginsToBank = 0.04 * pi, banksFully = 0.1 * pi;
    // Made unit, since the arc cosine would take the floats' rounding for a turn.
    const DVector from = vec3Normalized(present.column(2)), to = vec3Normalized(turned.column(2));
    const double rate = SafeAcos(vec3Dot(from, to)) / dt;

    DVector up = turned.column(1);
    if (reference && reference == shipGetPlayer())
        up = vec3dPerpendicularToward(to, shipAxisY(reference));
    if (rate > beginsToBank)
        up = vec3dTurnTowardLimited(up, bankedUp(from, to, turned.column(1), rate),
                                    InverseInterpolateClamped(rate, beginsToBank, banksFully));
    return shipRollRateToward(ship, turned, dt, up);
}

void shipSteer(Ship* ship, const Ship* reference, Course course, Flags<SteerFlag> flags) {
    const double dt = motionFrameTime();
    if (!shipIsValid(reference)) reference = nullptr;
    const HelmCommand helm = takeHelm(ship, reference, course, flags, dt);
    command(
        ship, helm,
        shipAngularRateFromHeading(ship, shipOrientation(ship), helm.orientation, reference, dt));
}

void shipSteerWithUp(Ship* ship, const Ship* reference, Course course, const DVector& up,
                     Flags<SteerFlag> flags) {
    const double dt = motionFrameTime();
    const HelmCommand helm =
        takeHelm(ship, reference, course, flags.without(SteerFlag::reachableHeading), dt);
    if (up == DVector{}) return command(ship, helm, 0);
    const DVector across = vec3dPerpendicularToward(helm.orientation.column(2), up);
    command(ship, helm, shipRollRateToward(ship, helm.orientation, dt, across));
}

void shipTeleportTo(Ship* ship, const Ship* reference, const DVector& point,
                    const DVector& direction) {
    DMatrix orientation = shipOrientation(ship);
    mat3dMulInPlace(orientation, mat3dFromRotationVector(turnToFace(orientation, direction)));
    if (shipIsValid(reference)) {
        constexpr double rounding = 1e-6;  // of a float axis that lies along the nose
        const DVector up = shipAxisY(reference);
        if (vec3dLength(vec3Cross(up, orientation.column(2))) > rounding)
            mat3dMulInPlace(orientation, mat3dRotationZ(-rollAngleTo(orientation, up)));
    }
    mat3dOrthonormalize(orientation);
    shipPlaceWithOrientation(ship, point, orientation);
}
