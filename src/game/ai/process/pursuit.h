// The pursuit law, which keeps a ship at a distance from something that moves, and the manoeuvres
// that hold a place by another ship or face it.
//
// All of them hold the ship's course while the other ship is gone.
#pragma once

#include "game/ai/process/piloting.h"

// The angular velocity, in the world, of the line to a moving point.
DVector shipLineOfSightRate(const RShipAI& agent, const DVector& point, const DVector& velocity);
DVector shipLineOfSightRateTo(RShipAI& agent, const Ship* other);

struct Pursuit {
    DVector point, velocity;  // of what is pursued
    double distance = 0;      // to keep from the point
    double closingSpeed = 0, backingSpeed = 0;
};
// How far to move along the heading in this frame; negative is backward.
double pursuitAdvance(const Pilot& pilot, const Pursuit& pursuit);
// The point moves with the other ship, and the standoff counts from both radii. A ship that would
// collide dodges instead.
Course shipPursuitSolution(RShipAI& agent, Ship* other, const DVector& point, double standoff,
                           double speedCap);
// The dodge of shipPointAlongDirection, which a ship doesn't bother with for a far lighter one.
std::optional<Course> shipDodgeUnlessHeavier(Ship* ship, Ship* other, const DVector& proposed);

// To the station, around the sphere on which it lies when need be. Near it, the ship faces the
// target. The direction is in the target's frame, and the heading is not limited yet.
Course relativePositionSolution(const Pilot& pilot, const Sighting& target,
                                const DVector& direction, double distance);

// These never end. The first asks to decloak once the target is within reach of the weapons. The
// last stops the ship, and backs it away when it is nearer than the standoff, centre to centre.
ProcessPtr RStickToTargetShip(ShipCell target, NumberCell standoff, VectorCell point,
                              VectorCell heading);
ProcessPtr RFlyToRelativePosition(ShipCell target, VectorCell direction, NumberCell distance,
                                  VectorCell point, VectorCell heading);
ProcessPtr RStopAndFace(ShipCell other, NumberCell standoff, VectorCell point, VectorCell heading);

// Succeeds when the ship faces the object, and takes what is left of its rotation away.
ProcessPtr RStopFaceSucceed(ShipCell object, VectorCell point, VectorCell heading);
