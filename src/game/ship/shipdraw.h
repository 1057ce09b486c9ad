// Ships, their blips on the radar, the player's controls, and what disturbs the picture.
#pragma once

#include "game/names.h"

#include <cstdint>

void shipsDrawRadarBlips();
void shipDrawHud();
void shipDrawOverlayStub();
// Draws static into a view's picture; tells whether it did.
bool shipDrawSensorStatic(Ship* ship, uint8_t* pixels, int width, int height, int pitch,
                          int kindMask, float strength, int burstMs);
