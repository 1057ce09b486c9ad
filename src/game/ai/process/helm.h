// The processes that hold the helm: each frame they turn the point and heading that a manoeuvre
// has left in its cells into the ship's commanded velocities (motion/steering.h). They never end.
//
// While one of them runs, the AI flies the ship. The flags are a word of SteerFlag.
#pragma once

#include "game/ai/core/process.h"

ProcessPtr RUpdateShipCoords(ShipCell reference, VectorCell point, VectorCell heading,
                             IntCell flags);
// Rolls toward `up` in place of banking.
ProcessPtr UpdateShipCoordsPYZ(ShipCell reference, VectorCell point, VectorCell up,
                               VectorCell heading, IntCell flags);
// Puts the ship there at once, at rest.
ProcessPtr RUpdateShipCoordsX(ShipCell reference, VectorCell point, VectorCell direction);
