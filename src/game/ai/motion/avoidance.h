// Bends a course away from what the ship would hit on its predicted path: ships, celestial bodies,
// rocks, beams and shots. It may start an emergency turn.
//
// It works on the helm's copy of the course, anew in every frame, so the manoeuvre that made the
// course goes on as if nothing were in the way.
#pragma once

#include "game/ai/motion/steering.h"

void collisionAvoidanceAdjust(Ship* ship, const Ship* reference, Flags<SteerFlag> flags,
                              Course& course);
// Only ships, and only those on this side of the warp point.
void shipWarpCollisionAvoidance(Ship* ship, const DVector& warpPoint, Course& course);
// Something at rest, such as a wreck, is so near that the ship should turn on the spot.
bool shipIsBesideObstacle(Ship* ship);
