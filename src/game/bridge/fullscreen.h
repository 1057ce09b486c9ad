// Takes the bridge off the screen for a station, the history page, a conversation's pictures or the
// menu, and brings it back.
//
// In between, the window "fullscreen" is current and has no regions, there is no 3D view, flight
// controls are off, and the color tables are the screen's own to change.
#pragma once

#include "game/names.h"

enum class FullScreenUse {
    station,  // stationIsActive tells of it; also the history page
    other,
};

void fullScreenEnter(Ship* ship, FullScreenUse use);  // the ship may be null
// Once for each entry, whatever has become of the ship. It restores the color tables, and shows the
// bridge of whichever ship is the player's by now.
void fullScreenLeave();

// Whatever wants the screen to end sets these; its loop reads them. The first two are set when the
// ship dies, all three when it is deleted. Entering clears only the last.
struct StationExit {
    bool stationLeaveScreen = false;  // the screen that is up ends
    bool stationLeaveAll = false;     // and no other station follows it
    bool stationShipGone = false;     // the ship is not to be touched any more
};
StationExit& stationExit();

bool stationIsActive(const Ship* = nullptr);
void stationRequestExit();
void stationRequestExitHud();  // a scene begins: as if the ship had gone
