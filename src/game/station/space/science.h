// The science station.
#pragma once

#include "game/names.h"

void scienceRefreshTarget(Ship* ship);  // shows what is the ship's target now
