// The steady forces on a ship: the gravity of celestial bodies and the pull of tractor beams.
#pragma once

#include "game/names.h"
#include "math/dvector.h"

// --- Gravity. A running impulse drive holds against some of it.

DVector shipGravity(const Ship* ship);  // the acceleration by all bodies
void shipGravityStep(Ship* ship);
double shipCounterThrust(const Ship* ship);  // an acceleration
DVector shipReduceByCounterThrust(const Ship* ship, const DVector& force);

struct GravityPull {
    DVector direction;
    double acceleration = 0;
};
GravityPull shipGravityPullFrom(const Ship* ship, const Ship* body);
// Nearer to the body's centre than this, the ship falls. 0 outside the body's range.
double shipGravityLimitRadius(const Ship* ship, const Ship* body);
// The same with the drive at full power, wherever the ship is.
double shipLeastGravityLimitRadius(const Ship* ship, const Ship* body);

// With which the drive holds against all of it, if it can.
double shipImpulsePowerAgainstGravity(const Ship* ship);
double shipImpulsePowerForOutput(const Ship* ship, double output);

// --- Tractor beams

void shipTractorStep(Ship* ship, double dt);

struct TractorForces {
    DVector onTractorer, onTarget;
};
// Below 0 when it is nearer than the beam wants it.
double shipBeyondHoldDistance(const Ship* tractorer, const Ship* target);
TractorForces shipTractorForces(const Ship* tractorer, const Ship* target, double dt);

enum class TractorCheckResult { possible = 0, outOfRange = 19, impossible = 21 };
TractorCheckResult shipTractorCheck(Ship* target, Ship* tractorer);
// 1 up to four fifths of the beam's range, 0 from its end on.
double shipTractorRangeFactor(const Ship* target, const Ship* tractorer);
double shipTractorOutput(const Ship* ship);
bool shipTractorBeamPassive(const Ship* ship);  // it holds without any force
