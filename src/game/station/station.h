// The player's visit to the bridge's stations.
//
// One screen after the other is run for as long as the player changes between them. The battle
// goes on meanwhile, since every screen polls. What ends a screen is in bridge/fullscreen.h.
#pragma once

#include "game/bridge/fullscreen.h"

enum class Station {
    bridge,
    weapons,
    engineering,
    damage,
    medical,
    comm,
    security,
    library,
    science,
    helm
};

void stationSwitch(Ship* ship, Station station);  // returns when the player is back on the bridge
Station stationGetCurrent();
void stationGoTo(Station next);  // ends the screen that is up

// Waits for the next frame and polls, without the key filters. Esc leaves the stations, and the
// request to quit counts as Esc.
int stationPollInput();
