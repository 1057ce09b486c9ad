#include "game/ai/motion/limits.h"

#include "base/notyet.h"

DVector shipAngularVelocityLimitsIgnoringEmergencyTurns(const Ship*) {
    NOT_YET();
    return {};
}

float shipMaxAngularVelocityIgnoringEmergencyTurns(const Ship*, int) { return 1; }
DVector shipMaxAngularVelocity(const Ship*) {
    NOT_YET();
    return {};
}

float shipMaxAngularVelocityAboutAxis(const Ship*, int) {
    NOT_YET();
    return {};
}

DVector shipAngularAccelerationLimitsIgnoringEmergencyTurns(const Ship*) {
    NOT_YET();
    return {};
}

float shipMaxAngularAccelerationIgnoringEmergencyTurns(const Ship*, int) {
    NOT_YET();
    return {};
}

DVector shipMaxAngularAcceleration(const Ship*) {
    NOT_YET();
    return {};
}

float shipMaxAngularAccelerationAboutAxis(const Ship*, int) {
    NOT_YET();
    return {};
}

double shipMaxTurnRate(const Ship*) {
    NOT_YET();
    return {};
}

double shipMaxTurnAcceleration(const Ship*) {
    NOT_YET();
    return {};
}

float shipTurnRateIgnoringEmergencyTurns(const Ship*) {
    NOT_YET();
    return {};
}

double shipMinTurnAcceleration(const Ship*) {
    NOT_YET();
    return {};
}

double shipWarpTurnRate(const Ship*) {
    NOT_YET();
    return {};
}

double shipWarpTurnAcceleration(const Ship*) {
    NOT_YET();
    return {};
}

double shipEmergencyTurnPowerLevel(const Ship*) {
    NOT_YET();
    return {};
}

bool shipEmergencyTurnPowered(const Ship*) {
    NOT_YET();
    return {};
}

double shipTurnSpeedFactor(const Ship*) {
    NOT_YET();
    return {};
}

double shipImpulseOutputHigh(const Ship*) {
    NOT_YET();
    return {};
}

double shipMaxReverseSpeed(const Ship*) {
    NOT_YET();
    return {};
}

double aiShipMaxSpeed(const Ship*) {
    NOT_YET();
    return {};
}

double shipExpectedSpeed(Ship*, Ship*) {
    NOT_YET();
    return {};
}

ThrustLimits shipForwardAccelerationLimits(const Ship*) {
    NOT_YET();
    return {};
}

double shipTurnRadiusAtSpeed(const Ship*, double) {
    NOT_YET();
    return {};
}

double shipMaxSpeedForTurnRadius(const Ship*, double) {
    NOT_YET();
    return {};
}

double shipTimeToTurn(const Ship*, double) {
    NOT_YET();
    return {};
}
