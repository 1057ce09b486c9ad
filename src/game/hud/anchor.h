// The display is laid out for 640 x 480. On a larger screen each part keeps its size, and stays at
// its edge or in the middle.
#pragma once

#include "game/core/gamestate.h"

inline int hudRight(int x) { return x + displayWidth() - 640; }
inline int hudCentred(int x) { return x + (displayWidth() - 640) / 2; }
inline int hudBottom(int y) { return y + displayHeight() - 480; }
inline int hudMiddle(int y) { return y + (displayHeight() - 480) / 2; }
