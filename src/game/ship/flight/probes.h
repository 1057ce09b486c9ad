// Probes: small ships that fly off along their launcher's heading or follow its target.
//
// A ship launches five in a mission at most, whatever becomes of them.
#pragma once

#include "game/names.h"

void shipRequestProbeLaunch(Ship* ship);  // its next update launches it
void shipLaunchProbe(Ship* ship, float speed);
inline void shipLaunchProbeWrap(Ship* ship, float speed) { shipLaunchProbe(ship, speed); }

// Round the ship's living probes; null gives the first or the last.
Ship* shipGetNextProbe(const Ship* ship, const Ship* probe);
Ship* shipGetPrevProbe(const Ship* ship, const Ship* probe);
