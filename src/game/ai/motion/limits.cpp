#include "game/ai/motion/limits.h"

#include "game/ai/motion/agentmotion.h"
#include "game/ai/motion/queries.h"
#include "game/ai/power/allocation.h"
#include "game/core/debug.h"
#include "game/ship/flight/commands.h"
#include "game/ship/ship.h"
#include "game/ship/systems/curves.h"
#include "game/ship/systems/generators.h"
#include "game/world/galaxy/terrain.h"
#include "math/interpolate.h"

namespace {

DVector driveLimits(const Ship* ship, const Vector& ofClass) {
    if (!ship->impulse) return DVector(ofClass);
    const double condition = std::max(ship->impulse->efficiency, 0.25f);
    return DVector(ofClass) * (condition * shipTurnSpeedFactor(ship));
}

float emergencyFactor(const Ship* ship) {
    return ship->emergencyTurnTime > 0 && shipEmergencyTurnPowered(ship) ? 2 : 1;
}

float aboutAxis(const DVector& limits, int axis, const char* caller) {
    if (axis >= 0 && axis <= 2) return float(limits[axis]);
    debugPrint("Error: Invalid index (%d) passed to %s\n", axis, caller);
    return 0;
}

double meanOfPitchAndYaw(const DVector& limits) { return (limits.x + limits.y) / 2; }

bool isInDenseGas(const Ship* ship) {
    return shipIsInside(ship, BodyType::shell) && (shipIsInside(ship, BodySubtype::atmosphere) ||
                                                   shipIsInside(ship, BodySubtype::gasGiant));
}

}  // namespace

double shipTurnSpeedFactor(const Ship* ship) {
    if (shipIsAIFlown(ship)) return 1;
    return InterpolateClamped(0, 0.5, 0.33 * shipImpulseOutputHigh(ship), 1,
                              ship->object->localVelocity.z);
}

DVector shipAngularVelocityLimitsIgnoringEmergencyTurns(const Ship* ship) {
    return driveLimits(ship, ship->MaxAngularVelocity);
}
float shipMaxAngularVelocityIgnoringEmergencyTurns(const Ship* ship, int axis) {
    return aboutAxis(shipAngularVelocityLimitsIgnoringEmergencyTurns(ship), axis, __func__);
}
DVector shipMaxAngularVelocity(const Ship* ship) {
    return shipAngularVelocityLimitsIgnoringEmergencyTurns(ship) * emergencyFactor(ship);
}
float shipMaxAngularVelocityAboutAxis(const Ship* ship, int axis) {
    return shipMaxAngularVelocityIgnoringEmergencyTurns(ship, axis) * emergencyFactor(ship);
}

DVector shipAngularAccelerationLimitsIgnoringEmergencyTurns(const Ship* ship) {
    return driveLimits(ship, ship->MaxAngularAcceleration);
}
float shipMaxAngularAccelerationIgnoringEmergencyTurns(const Ship* ship, int axis) {
    return aboutAxis(shipAngularAccelerationLimitsIgnoringEmergencyTurns(ship), axis, __func__);
}
DVector shipMaxAngularAcceleration(const Ship* ship) {
    return shipAngularAccelerationLimitsIgnoringEmergencyTurns(ship) * emergencyFactor(ship);
}
float shipMaxAngularAccelerationAboutAxis(const Ship* ship, int axis) {
    return shipMaxAngularAccelerationIgnoringEmergencyTurns(ship, axis) * emergencyFactor(ship);
}

double shipMaxTurnRate(const Ship* ship) { return meanOfPitchAndYaw(shipMaxAngularVelocity(ship)); }
double shipMaxTurnAcceleration(const Ship* ship) {
    return meanOfPitchAndYaw(shipMaxAngularAcceleration(ship));
}
float shipTurnRateIgnoringEmergencyTurns(const Ship* ship) {
    return float(meanOfPitchAndYaw(shipAngularVelocityLimitsIgnoringEmergencyTurns(ship)));
}
double shipMinTurnAcceleration(const Ship* ship) {
    const DVector limits = shipMaxAngularAcceleration(ship);
    return std::min(limits.x, limits.y);
}

double shipWarpTurnRate(const Ship* ship) {
    return 4.0 * (ship->MaxAngularVelocity.x + ship->MaxAngularVelocity.y);
}
double shipWarpTurnAcceleration(const Ship* ship) {
    return 8.0 * (ship->MaxAngularAcceleration.x + ship->MaxAngularAcceleration.y);
}

double shipEmergencyTurnPowerLevel(const Ship* ship) {
    return 0.45 * resourceGetPowerHigh(ship->impulse);
}
bool shipEmergencyTurnPowered(const Ship* ship) {
    return ship->impulse &&
           resourceGetReceivedPower(ship->impulse) > float(shipEmergencyTurnPowerLevel(ship));
}

double shipImpulseOutputHigh(const Ship* ship) { return resourceGetOutputHigh(ship->impulse); }
double shipMaxReverseSpeed(const Ship* ship) { return -0.25 * shipImpulseOutputHigh(ship); }
double aiShipMaxSpeed(const Ship* ship) { return shipGetFullPowerImpulseSpeed(ship); }

double shipExpectedSpeed(Ship* ship, Ship* other) {
    const double fullSpeed = aiShipMaxSpeed(ship) * (isInDenseGas(ship) ? 0.5 : 1);
    if (!shipIsValid(other)) return fullSpeed;
    if (!ship->impulse) return 0;

    PowerPreview preview{.left = shipTotalPowerOutput(ship)};
    const AgentMotion* agent = shipFindAgentMotion(ship);
    if (agent && agent->powerMode != PowerMode::none)
        preview = powerPreview(ship, other, agent->powerMode, preview.left);
    const double high = resourceGetPowerHigh(ship->impulse);
    const double power = std::min(
        high, std::max(preview.left + preview.impulse, std::min(preview.impulse, high / 4)));
    return std::min(fullSpeed, resourceOutputForPower(ship->impulse, power) * 0.9999);
}

ThrustLimits shipForwardAccelerationLimits(const Ship* ship) {
    if (!shipIsDriven(ship)) return {};
    return {ship->MaxAcceleration.z, ship->MaxAcceleration.z / 2};
}

double shipTurnRadiusAtSpeed(const Ship* ship, double speed) {
    const double rate = (ship->MaxAngularVelocity.x + ship->MaxAngularVelocity.z) * 1.414213562;
    return speed / std::max(rate, leastTurnRate);
}

double shipMaxSpeedForTurnRadius(const Ship* ship, double radius) {
    const DVector limits = shipAngularVelocityLimitsIgnoringEmergencyTurns(ship);
    return std::min({aiShipMaxSpeed(ship), 2 * radius * limits.x, 2 * radius * limits.y});
}

double shipTimeToTurn(const Ship* ship, double angle) {
    return angle / std::max(shipMaxTurnRate(ship), leastTurnRate);
}
