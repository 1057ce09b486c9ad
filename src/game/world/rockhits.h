// What a rock of a belt does to the ships, shots and beams that run into it.
#pragma once

#include "game/names.h"
#include "math/location.h"
#include "math/vector.h"

// Tells the ships that watch for rocks about it; only a near one collides. True when it is
// destroyed. Rocks are met while the view is drawn, where no script may run, so a ship takes its
// damage in the next tick.
bool beltRockCollisions(const Object3D& rock, const Vector& velocity, const Location& location,
                        bool near);
