// What a collision or a hit does to a ship's motion. Finding the contact is the caller's work.
//
// Bodies are spheres. A collision kicks the ship in its next step and breaks it down for 3 seconds
// or more. The results are the lengths of the changes of velocity.
#pragma once

#include "game/names.h"
#include "math/dvector.h"

#include <array>

struct ImpactBody {
    DVector position, velocity;  // in the world
    DMatrix orientation;
    double radius = 0, mass = 0;
};
struct Impulse {
    DVector velocityChange, spin;  // in the body's frame
};
std::array<Impulse, 2> shipCollisionImpulses(const ImpactBody& first, const ImpactBody& second);

std::array<double, 2> shipCollideWithShip(Ship* first, Ship* second, bool recordForNetwork);
void shipApplyContactPush(Ship* ship, const Impulse& impulse);  // of a peer's collision with it
double shipCollideWithObstacle(Ship* ship, const DVector& position, const DVector& velocity,
                               double radius);
double shipCollisionWithObject(Ship* ship, const WorldObject* object);

// Pushes the ship away from a point in the frame of the part that was hit (null: its own).
void shipApplyImpactImpulse(Ship* ship, const Object3D* hit, const Vector& point, double amount);

bool shipPrecedes(const Ship* first, const Ship* second);  // as its holder, else in the list
