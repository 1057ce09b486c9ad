// What goes with a warp: the flash, the player's camera scene, and the mission script's say.
#pragma once

#include "game/names.h"

#include <cstddef>

void warpEffectsInit();
void warpEffectsFree();

void warpFlashCreate(Ship* ship, bool quiet);
void warpFlashUpdateAll();
void warpFlashDrawAll(int advance);  // a new flash waits for one pass that advances

// The procedures get the ship's handle. The first allows the warp with an int other than 0.
void warpSetPrewarpHandler(ProcRef handler);
void warpSetCompleteHandler(ProcRef handler);
void warpSetSuccessHandler(ProcRef handler);  // kept, and never called
bool warpCheckHelmScript(Ship* ship);
int warpCompleteCallback(Ship* ship);

void warpPlayerCinematic(Ship* ship);
int shipWarpAITick(Ship* ship);  // for a ship that thinks outside the usual pass
