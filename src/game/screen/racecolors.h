// The colors of the stations, which differ from people to people.
#pragma once

// The palette index of a role from 1 to 21; any other role is white.
int stationRaceColorIndex(int role, int raceLetter);
int stationPlayerColorIndex(int role);  // for the player's people
