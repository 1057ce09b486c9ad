// A ship swings about its track in turbulence, and in the grip of a weapon that shakes it.
// Afterwards it returns to that track.
#pragma once

#include "game/ai/motion/agentmotion.h"

void shipTurbulenceShake(Ship* ship, double dt);  // uses up the terrain value
void shipTractorBeamShake(Ship* ship, double dt);
Shake shipShaking(const Ship* ship);  // both together
