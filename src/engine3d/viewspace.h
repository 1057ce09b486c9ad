// Points and directions between the world, the view and the screen.
//
// View space is the eye's: x right, y up, z forward. Screen positions of the integer forms are
// pixels x 65536. Objects' own frames are object.h's.
#pragma once

#include "math/vector.h"

#include <cstdint>
#include <span>

const Matrix& polyGetViewMatrix();  // turns world directions into the view's
void polyGetViewPosition(Vector& out);
void polyGetViewDirection(Vector& out);

void worldToView(const Vector& point, Vector& out);
void viewRotate(const Vector& direction, Vector& out);
void viewToWorld(const Vector& point, Vector& out);
void viewRotateInverse(const Vector& direction, Vector& out);

// Directions through a screen point (x 65536), with view z = 1.
void screenToViewDirection(int32_t x, int32_t y, Vector& out);
void screenToViewRay(int32_t x, int32_t y, Vector& out);  // in world orientation

// --- Projection through the current camera ------------------------------------------------------

struct ScreenPoint {  // x 65536
    int32_t x = 0, y = 0;
    int32_t depth = 0;  // 0 behind the eye, where x and y stay as they were
};

void viewProjectPoint(const Vector& viewPoint, ScreenPoint& out);
void viewProjectPointZ(const Vector& viewPoint, Vector& out);        // pixels and depth value
void viewProjectToViewPixels(const Vector& viewPoint, Vector& out);  // of the 640 x 480 screen
// Values are x, y, x, y ... at view depth z.
void viewProjectValues(std::span<const float> values, std::span<int32_t> out, float z);
void worldProjectPoint(const Vector& world, ScreenPoint& out);
void worldProjectPointZ(const Vector& world, Vector& out);
