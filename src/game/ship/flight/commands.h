// What the helm commands: rates of turn and velocity in the ship's own frame, within what its
// impulse drive allows. The AI's motion step carries them out.
#pragma once

#include "game/names.h"
#include "math/vector.h"

// Both then hold all three rates within the ship's limits.
void shipSetAngularVelocity(Ship* ship, int axis, float rate);
void shipSetAngularVelocity(Ship* ship, const Vector& rates);
// For one frame. An axis with the acceleration 0 is left as it is.
void shipAccelerate(Ship* ship, float x, float y, float z);
void shipStartEmergencyTurn(Ship* ship);
void shipStopRotation(Ship* ship);  // stops it dead, not only its turning

double shipImpulsePowerForSpeed(const Ship* ship, double speed);
double shipImpulseSpeedForPower(const Ship* ship, double power);
float shipGetImpulseSpeed(const Ship* ship);  // with the power that the drive has now
float shipGetMaxImpulseSpeed(const Ship* ship);
float shipGetFullPowerImpulseSpeed(const Ship* ship);
float shipGetWarpSpeed(Ship* ship);  // the warp factor, which it lowers to 9.99 at most
