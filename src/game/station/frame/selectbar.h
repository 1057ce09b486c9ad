// The bar that drops from the top of a station, and leads to the others.
#pragma once

#include "game/station/station.h"

// Returns after a choice, on Esc, or when the pointer has left it.
void stationSelectScreen(Station current);
