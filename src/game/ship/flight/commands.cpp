#include "game/ship/flight/commands.h"

#include "base/notyet.h"
#include "game/ship/ship.h"

#include <algorithm>

void shipSetAngularVelocity(Ship* ship, int axis, float rate) {
    ship->angularVelocity[axis] = std::clamp(rate, -1.0f, 1.0f);
}

void shipSetAngularVelocity(Ship*, const Vector&) { NOT_YET(); }

void shipAccelerate(Ship*, float, float, float) { NOT_YET(); }

void shipStartEmergencyTurn(Ship*) { NOT_YET(); }

void shipStopRotation(Ship*) { NOT_YET(); }

double shipImpulsePowerForSpeed(const Ship*, double) {
    NOT_YET();
    return {};
}

double shipImpulseSpeedForPower(const Ship*, double) {
    NOT_YET();
    return {};
}

float shipGetImpulseSpeed(const Ship*) {
    NOT_YET();
    return {};
}

float shipGetMaxImpulseSpeed(const Ship*) {
    NOT_YET();
    return {};
}

float shipGetFullPowerImpulseSpeed(const Ship*) {
    NOT_YET();
    return {};
}

float shipGetWarpSpeed(Ship*) {
    NOT_YET();
    return {};
}
