// The colors of the stations, which differ from people to people, and their fonts.
#pragma once

// The palette index of a role from 1 to 21; any other role is white.
int stationRaceColorIndex(int role, int raceLetter);
int stationPlayerColorIndex(int role);               // for the player's people
int stationRaceTextIndex(int role, int raceLetter);  // bright enough to be read

// In the current window. Any role but 1 to 8 is white, any kind but 1 to 3 black.
void stationSetRaceTextColor(int role, int raceLetter);
void stationFillRaceRect(int kind, int raceLetter, int x, int y, int width, int height);

// The font of a size from 10 to 18, of the stations' own family or that of the dialogs.
int stationFontId(bool dialogFamily, int size);
