// Lets a ship's surfaces glow with its power, warp drive, speed, weapon charges and sensors.
#pragma once

#include "game/names.h"

void shipSetShadingLevels(const Ship* ship);  // right before it is drawn
