// Manoeuvres that join a circle about a centre and stay on it. None of them ends.
#pragma once

#include "game/ai/process/piloting.h"

struct OrbitWish {
    DVector centre;
    double radius = 0, speed = 0;
    DVector hint;  // the direction of travel, roughly: it settles the plane
};
Course shipOrbitSolution(const Pilot& pilot, double cruise, const OrbitWish& orbit);

// The last cell gets the heading too. Given as the hint, it keeps the orbit in its plane.
ProcessPtr RFlyToOrbit(ShipCell centre, NumberCell radius, NumberCell speed, VectorCell hint,
                       VectorCell point, VectorCell heading, VectorCell headingCopy);

// As fast as the ship can, in a plane that wanders at random.
ProcessPtr RBuzzAroundShip(ShipCell centre, NumberCell radius, VectorCell point,
                           VectorCell heading);
ProcessPtr RBuzzAroundPoint(VectorCell centre, NumberCell radius, VectorCell point,
                            VectorCell heading);
ProcessPtr LoiterAroundCurrentLocation(NumberCell radius, VectorCell point, VectorCell heading);
