// Finds what the pointer is on, for the designers' tools.
#pragma once

#include "game/names.h"

// The ship whose model lies under a point of the view, with the model's part and polygon.
Ship* shipPickPolygon(Camera* camera, int x, int y, Object3D*& part, int& polygon);
