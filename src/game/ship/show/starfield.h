// The stars behind everything, the same in every mission, and the table that turns pixels of the
// screen into those of a texture.
#pragma once

#include <cstdint>
#include <span>

void effectsInitTables();  // after the 3D library has started
void effectsFreeTables();
std::span<const uint16_t> effectsScreenToTexture();  // by screen pixel; empty before the start

void effectsSetViewport(int left, int top, int width, int height);
// Tints the stars, as an atmosphere does. All four are 0 to 1; a blend of 0 leaves them grey.
void effectBuildFadeTable(float red, float green, float blue, float blend);
void effectsDrawFrame();
