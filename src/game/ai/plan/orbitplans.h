// Plans that keep a ship on an orbit without flying it: planets and moons move by them.
//
// The place follows from the stardate alone, so it is the same on all machines.
#pragma once

#include "game/ai/core/process.h"

struct Orbit {
    DVector majorAxis, minorHint;  // unit vectors that span its plane
    double major = 0, minor = 0;   // half its axes
    double startAngle = 0;
    double period = 0;  // in stardate units, as the spin's
};

struct Spin {
    DVector axis;
    double period = 0;
};

Plan ShipOrbitShipPlan(Ship* centre, const Orbit& orbit, const Spin& spin);
Plan ShipOrbitAndFaceShipPlan(Ship* centre, const Orbit& orbit);

double SafeDistanceFromShip(const Ship* ship, const Ship* other);  // between their centres
