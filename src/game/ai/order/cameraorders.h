// Orders for the external camera, which is flown like a ship. A zero direction is its forward axis.
#pragma once

#include "game/names.h"
#include "math/dvector.h"

class RShipAI;

bool orderCameraFlyBy(RShipAI* agent, Ship* subject, DVector direction, DVector offset);
bool orderCameraPan(RShipAI* agent, DVector from, DVector offset, DVector to, double seconds);
bool orderCameraPanShipRelative(RShipAI* agent, DVector from, DVector offset, DVector to,
                                double seconds);
bool orderCameraFollow(RShipAI* agent, Ship* ship);
bool orderCameraFollow2(RShipAI* agent, Ship* ship, DVector offset);

// These find the camera themselves. Offsets are in the ship's frame.
void MakeCameraFollow(Ship* ship, double distance, double angle);
void MakeCameraFollow2(Ship* ship, DVector offset);
void MakeCameraGoTo(Ship* ship, DVector offset);  // at once, looking at the ship
