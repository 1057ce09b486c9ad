// The switching of bridge stations.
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
