// The way of the 2D windows to a 16-bit screen that also shows a 3D picture.
//
// Windows are drawn in 640 x 480. Each change goes into a shadow screen of that size first, and
// from there, scaled, into the renderer's surfaces: around the 3D view, or over it where the
// shadow screen doesn't hold the transparent key.
#pragma once

#include <cstdint>
#include <span>

// Installs the three blits into the window system, once.
void blitHookWbxOnly();

void blitSetViewRect(int x, int y, int width, int height);   // of the 3D view; all 0: none
void blitSetClampRect(int x, int y, int width, int height);  // where all changes are moved into
void blitClearClampRect();
std::span<const uint16_t> movieFrameBuffer();  // the shadow screen
void blitEnable();
void blitDisable();
