// The orders under "Science" (6): sensors, scans, probes, magnification and the radar's mode.
#pragma once

#include "game/hud/verbal/menu.h"

VerbalMenu verbalBuildScienceMenu(Ship& ship);

// That the sensors see nothing, and why; while they work, the other reason.
VerbalClip verbalRefuseUnseen(const Ship& ship, const char* otherwise,
                              std::string_view report = {});

// Also what the science station's buttons do.
VerbalClip verbalScanTarget(Ship& ship);
VerbalClip verbalLaunchProbe(Ship& ship);
