// The races as the art of the stations counts them. No station asks for it at present.
#pragma once

#include "game/names.h"

int shipGetRaceIndex(const Ship* ship);  // 0 to 5; 1 without a ship or for any other race
