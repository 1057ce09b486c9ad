// Which ship lies under the mouse, for the designers' tools.
#pragma once

#include "game/names.h"

// The nearest ship but the player's whose model lies under a point of the screen, with the model's
// part and polygon. The camera has to be the current one.
Ship* shipPickPolygon(Camera* camera, int x, int y, Object3D*& part, int& polygon);
