#include "game/ship/flight/commands.h"

#include "game/ai/motion/limits.h"
#include "game/core/frametime.h"
#include "game/ship/ship.h"
#include "game/ship/systems/curves.h"

#include <algorithm>

namespace {

constexpr float emergencyTurnSeconds = 4;
constexpr float highestWarpFactor = 9.99f;

}  // namespace

void shipSetAngularVelocity(Ship* ship, int axis, float rate) {
    if (axis < 0 || axis > 2) return;
    Vector rates = ship->angularVelocity;
    rates[axis] = rate;
    shipSetAngularVelocity(ship, rates);
}

void shipSetAngularVelocity(Ship* ship, const Vector& rates) {
    for (int axis = 0; axis < 3; ++axis) {
        const float limit = shipMaxAngularVelocityAboutAxis(ship, axis);
        const float rate = rates[axis];
        ship->angularVelocity[axis] = rate >= 0 ? std::min(rate, limit) : std::max(rate, -limit);
    }
}

void shipAccelerate(Ship* ship, float x, float y, float z) {
    const auto [slowest, fastest] = std::minmax(
        {static_cast<float>(shipMaxReverseSpeed(ship)), shipGetFullPowerImpulseSpeed(ship)});
    const Vector change = Vector{x, y, z};
    const auto seconds = static_cast<float>(mainGetFrameTime());
    for (int axis = 0; axis < 3; ++axis) {
        float& speed = ship->velocity[axis];
        if (change[axis] != 0) speed = std::clamp(speed + change[axis] * seconds, slowest, fastest);
    }
}

void shipStartEmergencyTurn(Ship* ship) {
    if (ship) ship->emergencyTurnTime = emergencyTurnSeconds;
}

void shipStopRotation(Ship* ship) {
    objectStopSpin(ship->object);
    objectSetLocalVelocity(ship->object, 0, 0, 0);
    objectSetVelocity(ship->object, 0, 0, 0);
    ship->angularVelocity = ship->velocity = ship->currentAngularVelocity = {};
    ship->integratorRates = {};
}

double shipImpulsePowerForSpeed(const Ship* ship, double speed) {
    return resourcePowerForOutput(ship->impulse, speed);
}

double shipImpulseSpeedForPower(const Ship* ship, double power) {
    return resourceOutputForPower(ship->impulse, power);
}

float shipGetImpulseSpeed(const Ship* ship) {
    if (!ship->impulse) return ship->MaxVelocity;
    return resourceIsOnline(ship->impulse) ? resourceGetOutput(ship->impulse) : 0;
}

float shipGetMaxImpulseSpeed(const Ship* ship) {
    return static_cast<float>(resourceGetMaxOutput(ship->impulse));
}

float shipGetFullPowerImpulseSpeed(const Ship* ship) {
    return static_cast<float>(shipImpulseSpeedForPower(ship, resourceGetPowerHigh(ship->impulse)));
}

float shipGetWarpSpeed(Ship* ship) {
    if (!ship->warp) return 0;
    return ship->warp->warpFactor = std::min(ship->warp->warpFactor, highestWarpFactor);
}
