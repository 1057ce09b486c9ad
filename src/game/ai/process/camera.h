// How the external camera moves. RUpdateShipCoordsX puts it exactly where these say, so all the
// smoothness of its motion is made here. None of the processes ends.
#pragma once

#include "game/ai/process/piloting.h"

// To the distance from the subject and the angle from its tail, on a way around it.
Course cameraFollowSolution(const Pilot& camera, const Sighting& subject, double distance,
                            double angle);

struct CameraLimits {
    double speed = 0, acceleration = 0, turnRate = 0, turnAcceleration = 0;
};
// As near to the wanted point as the camera's last two moves and the limits allow.
DVector cameraLimitMotion(const Pilot& camera, const CameraLimits& limits, const DVector& wanted);

ProcessPtr RCameraFollow(ShipCell subject, NumberCell distance, NumberCell angle, VectorCell point,
                         VectorCell heading);
// At an offset in the subject's frame. It jumps there, and then is a little nimbler than the
// subject.
ProcessPtr RCameraFollow2(ShipCell subject, NumberCell x, NumberCell y, NumberCell z,
                          VectorCell point, VectorCell heading);
// It stands at an offset in the frame that the subject has at first, and watches it go by. Without
// a subject the offset is from its own place, in the world, and it looks along the direction.
ProcessPtr RCameraFlyBy(ShipCell subject, VectorCell direction, VectorCell offset, VectorCell point,
                        VectorCell heading);
// It stands at an offset from its own place, and turns from one direction to the other.
ProcessPtr RCameraPan(VectorCell from, VectorCell offset, VectorCell to, NumberCell seconds,
                      VectorCell point, VectorCell heading);
