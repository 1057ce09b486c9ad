// The switching of bridge stations.
#pragma once

#include "game/names.h"

bool stationIsActive(const Ship* ship = nullptr);  // a station's screen is up
int stationRequestExit();                          // asks the station on the screen to close
