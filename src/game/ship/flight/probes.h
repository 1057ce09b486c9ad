// Probes: small ships that fly off along their launcher's heading or follow its target.
//
// A ship launches five in a mission at most, whatever becomes of them.
#pragma once

#include "game/names.h"

#include <string_view>

void shipRequestProbeLaunch(Ship* ship);  // its next update launches it
void shipLaunchProbe(Ship* ship, float speed);
inline void shipLaunchProbeWrap(Ship* ship, float speed) { shipLaunchProbe(ship, speed); }

// Round the ship's living probes; null gives the first or the last.
Ship* shipGetNextProbe(const Ship* ship, const Ship* probe);
Ship* shipGetPrevProbe(const Ship* ship, const Ship* probe);

// A new ship of a class where this one is, facing the same way: a probe or an ejected core. The two
// never collide. Null when it can't be loaded.
Ship* shipLaunchChild(Ship* ship, std::string_view fileName);
