#include "game/ai/motion/avoidance.h"

#include "base/notyet.h"

void collisionAvoidanceAdjust(Ship*, const Ship*, Flags<SteerFlag>, Course&) { NOT_YET(); }

void shipWarpCollisionAvoidance(Ship*, const DVector&, Course&) { NOT_YET(); }
