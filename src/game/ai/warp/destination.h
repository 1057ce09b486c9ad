// Where a warp leads. These processes store it in the ship, where pursuers and scripts read it,
// and write the point of arrival into their last cell. They end in their first step.
#pragma once

#include "game/ai/core/process.h"
#include "math/location.h"

#include <optional>

// The offset is in the frame of the way there, so that a negative z stops short of the target.
// Returns the point: near the target's own arrival while that warps.
DVector SetWarpDestinationNearTargetShip(Ship* ship, const Ship* target, const DVector& offset);

// Both fail when the target is gone.
ProcessPtr SetupWarpWhereTargetShipWarpingTo(ShipCell target, VectorCell offset,
                                             VectorCell destination);
ProcessPtr SetupWarpWhereTargetShipAt(ShipCell target, VectorCell offset, VectorCell destination);

// No location: the ship's own system. There a planet that doesn't exist is a failure; elsewhere the
// outermost one stands in for it.
ProcessPtr SetupWarpToPoint(std::optional<Location> location, DVector point,
                            VectorCell destination);
ProcessPtr SetupWarpToPlanet(std::optional<Location> location, int planet, DVector offset,
                             VectorCell destination);

// By the ship's own destination: its target may have arrived or died since that was set.
ProcessPtr SucceedIfDestinationInSameSystem_ElseFail();

// What the ship heads for as it starts: the point itself, or one far out toward the other system.
DVector shipWarpGoal(const Ship* ship, const DVector& destination);
Ship* shipWarpDestinationBody(const Ship* ship);  // null without one, or while it isn't loaded

// A script's point for the ship's next arrival in another system, which holds over the plan's.
void shipSetWarpArrival(Ship* ship, const Vector& point);
std::optional<DVector> shipTakeScriptedWarpArrival(const Ship* ship);
