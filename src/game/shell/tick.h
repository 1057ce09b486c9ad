// The game's heartbeat: one call moves the whole game on by a frame.
//
// It is a background task of the input poll, so it runs in the main loop and in every loop that
// polls. A poll inside the tick (a script that shows a dialog) runs another tick. While the outer
// one is moving or drawing the world, the inner moves nothing, and a mission's end waits.
#pragma once

#include "game/names.h"

void mainTick(int flags);

// Whether a tick that is still running has begun to move or draw ships.
bool tickIsInWorld();
