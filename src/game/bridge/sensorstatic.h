// Static over a view whose sensors are weak.
#pragma once

#include "game/names.h"

#include <cstdint>

// The kinds of a burst: 1 black, 2 darker, 4 torn rows, 8 snow, 16 snow in every third row,
// 32 nothing. A burst of length 0 never ends. Tells whether static was drawn or has just ended.
bool shipDrawSensorStatic(Ship* ship, uint8_t* pixels, int width, int height, int pitch,
                          int kindMask, float factor, int burstMs);
