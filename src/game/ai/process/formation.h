// Keeps a ship at a place in its leader's frame. The way there goes around the leader, no nearer to
// it than that place is.
#pragma once

#include "game/ai/process/piloting.h"

Course formationSolution(const Pilot& pilot, const Sighting& leader, const DVector& offset);

// Neither ends. The second flies by the ship's attachment, and writes whose wingman it is.
ProcessPtr RFollowPattern(ShipCell leader, VectorCell offset, VectorCell point, VectorCell heading);
ProcessPtr FollowAsWingman(VectorCell point, VectorCell heading, ShipCell leader);
