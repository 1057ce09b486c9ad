// The way around a sphere that moves along a straight track.
#pragma once

#include "game/ai/motion/steering.h"

struct SweptSphere {
    DVector start, end;
    double clearance = 0;
};

// The ship's predicted path enters the clearance at `predicted`, where it faces `predictedForward`.
// The new point lies wishedMove ahead, or less far while the ship still has to turn. leastMove is 0
// for an obstacle at rest, and otherwise enough to get away from it.
Course obstacleSidestepSolver(const Ship* ship, const SweptSphere& obstacle,
                              const DVector& predicted, const DVector& predictedForward,
                              double wishedMove, double leastMove);
