// The desktop on which the game's window opens.
#pragma once

// Whether a window with a picture of this size fits on it, with its frame. False without a display.
bool desktopHasRoom(int width, int height);
