// Turns the galaxy map's camera while an arrow key is held, faster and faster. The helm's map has
// its own keys, so nothing calls this at present.
#pragma once

enum MapPanKind { panLeft, panRight, panUp, panDown, modeForward, modeBack };

void mapPanKeyHandler(int kind, int event);  // event 0: pressed, 1: released
int mapPanMode();                            // 1, 2 or 4, with the bits 0x20 and 0x80 in 4
