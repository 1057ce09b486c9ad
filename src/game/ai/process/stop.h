// Manoeuvres that bring a ship to rest. None of them ends.
#pragma once

#include "game/ai/core/process.h"

// Straight ahead, losing so much speed a second. It writes nothing while the ship is at rest.
ProcessPtr RSlowToStop(NumberCell rate, VectorCell point, VectorCell heading);
// At a place that it can reach and that is clear.
ProcessPtr SafeSlowToStopProcess(VectorCell point, VectorCell up, VectorCell heading);
ProcessPtr RStopX(VectorCell point, VectorCell heading);  // where it is
// For a ship at either end of a tractor beam, after its helm. That asks for a little less than the
// present speed: the drive would then make up for each push of the beam, but not for its pulls, and
// the two ships would never stop.
ProcessPtr CutThrottleInBeam();

// Whether its last update has changed its place or its attitude at all.
bool shipHasMoved(const Ship* ship);
