// How fast a ship may turn and fly, by its class and the state of its impulse drive.
//
// Limits are about the ship's own axes. A damaged drive lowers them, down to a quarter; a ship
// that is flown by hand has half of them at a standstill. An emergency turn doubles them while
// the drive has the power for it.
#pragma once

#include "game/names.h"
#include "math/dvector.h"

constexpr double leastTurnRate = 1e-3;  // what a ship that can't turn has in a division

DVector shipAngularVelocityLimitsIgnoringEmergencyTurns(const Ship* ship);
float shipMaxAngularVelocityIgnoringEmergencyTurns(const Ship* ship, int axis);
DVector shipMaxAngularVelocity(const Ship* ship);
float shipMaxAngularVelocityAboutAxis(const Ship* ship, int axis);

DVector shipAngularAccelerationLimitsIgnoringEmergencyTurns(const Ship* ship);
float shipMaxAngularAccelerationIgnoringEmergencyTurns(const Ship* ship, int axis);
DVector shipMaxAngularAcceleration(const Ship* ship);
float shipMaxAngularAccelerationAboutAxis(const Ship* ship, int axis);

// Means of pitch and yaw.
double shipMaxTurnRate(const Ship* ship);
double shipMaxTurnAcceleration(const Ship* ship);
float shipTurnRateIgnoringEmergencyTurns(const Ship* ship);
double shipMinTurnAcceleration(const Ship* ship);  // the smaller of the two
double shipWarpTurnRate(const Ship* ship);
double shipWarpTurnAcceleration(const Ship* ship);

double shipEmergencyTurnPowerLevel(const Ship* ship);  // the drive needs more than this
bool shipEmergencyTurnPowered(const Ship* ship);
double shipTurnSpeedFactor(const Ship* ship);  // 0.5 to 1

double shipImpulseOutputHigh(const Ship* ship);
double shipMaxReverseSpeed(const Ship* ship);  // negative
double aiShipMaxSpeed(const Ship* ship);       // at full power
// With the power that its present way of fighting the other, which may be null, leaves the drive.
double shipExpectedSpeed(Ship* ship, Ship* other);

struct ThrustLimits {
    double acceleration = 0, deceleration = 0;
};
ThrustLimits shipForwardAccelerationLimits(const Ship* ship);  // 0 when nobody drives it

double shipTurnRadiusAtSpeed(const Ship* ship, double speed);
double shipMaxSpeedForTurnRadius(const Ship* ship, double radius);
double shipTimeToTurn(const Ship* ship, double angle);
