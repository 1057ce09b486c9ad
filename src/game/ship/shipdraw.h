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

// The ship whose model lies under a point of the view, with the model's part and polygon.
Ship* shipPickPolygon(Camera* camera, int x, int y, Object3D*& part, int& polygon);
