// The switching of bridge stations.
#pragma once

#include "game/names.h"

bool stationIsActive(const Ship* ship = nullptr);  // a station's screen is up
int stationRequestExit();                          // asks the station on the screen to close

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
