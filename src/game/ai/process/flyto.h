// Manoeuvres along straight lines: to a point, to a ship or behind it, and away from one.
//
// Unless told otherwise, a process never ends.
#pragma once

#include "game/ai/process/piloting.h"

// Within four radii of the destination the nose swings to the arrival direction, which may be zero.
Course flyToPointSolution(const Pilot& pilot, const DVector& destination, const DVector& arrival);
// The direction to the destination, or around the first celestial body that stands before it, or
// around the ship that this one was told to avoid.
DVector wayAroundBodies(const Pilot& pilot, const DVector& destination);
// The far part of such a way. None within the threshold.
std::optional<Course> FlyToPointSolver(const Pilot& pilot, const DVector& destination,
                                       double threshold, double speed);

// Behind a ship that moves; on the own side of one that doesn't.
struct BehindPoint {
    Course course;
    bool arrived = false;  // and at rest
};
BehindPoint shipBehindPointSolution(const Pilot& pilot, const Sighting& other, double speed,
                                    double side, double behind);
Course fleeSolution(const Pilot& pilot, const Sighting& other, double clearance);

ProcessPtr RFlyToPoint(VectorCell destination, VectorCell arrival, VectorCell point,
                       VectorCell heading);
// Once it has stopped there, it replaces the ship's plan by AIOffPlan.
ProcessPtr RGoTo(VectorCell destination, VectorCell point, VectorCell heading);

// The waypoint is the destination, or while a planet stands before it, a point past its rim.
// The helm only dodges: left to itself, it creeps along the surface of anything large.
ProcessPtr routeAroundBodies(VectorCell destination, VectorCell waypoint);
// The same around the reach of the enemies that the ship sees.
ProcessPtr routeAroundEnemies(DVector destination, VectorCell waypoint);
// The power and the repair work that a plan has moved go back to where they were.
void restoreStandardMacros(RShipAI& agent);

ProcessPtr RCruise(VectorCell point, VectorCell heading);
ProcessPtr RFlyInDirection(VectorCell direction, NumberCell speed, VectorCell point,
                           VectorCell heading);

// Succeeds at that gap between the hulls, and at the other's velocity.
ProcessPtr FlyToShipThenSucceedProcess(ShipCell other, NumberCell gap, VectorCell point,
                                       VectorCell heading);
ProcessPtr RFlyToPointBehind(ShipCell other, NumberCell behind, NumberCell side, VectorCell point,
                             VectorCell heading);
// Also succeeds when the other is gone.
ProcessPtr RFlyToPointBehindThenSucceed(ShipCell other, NumberCell behind, NumberCell side,
                                        VectorCell point, VectorCell heading);
// The point itself, however far it is: for RUpdateShipCoordsX.
ProcessPtr RFlyToPointBehindX(ShipCell other, NumberCell behind, NumberCell side, VectorCell point,
                              VectorCell heading);
// At full speed to where the other will be.
ProcessPtr RRamShip(ShipCell other, VectorCell point, VectorCell heading);
ProcessPtr RFleeShip(ShipCell other, NumberCell clearance, VectorCell point, VectorCell heading);
ProcessPtr RTurnToShip(ShipCell other, VectorCell point, VectorCell heading);
