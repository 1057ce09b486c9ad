// The way of the 2D windows to a 16-bit screen that also shows a 3D picture.
//
// Windows are drawn in 640 x 480. Each change goes into a shadow screen of that size first, and
// from there, scaled, into the renderer's surfaces: around the 3D view, or over it where the
// shadow screen doesn't hold the transparent key.
#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

// Installs the three blits into the window system, once.
void blitHookWbxOnly();

void blitSetViewRect(int x, int y, int width, int height);   // of the 3D view; all 0: none
void blitSetClampRect(int x, int y, int width, int height);  // where all changes are moved into
void blitClearClampRect();
void blitEnable();
void blitDisable();

// ---- Conversions for the image loaders ----

constexpr int imageOpaqueAlpha = 0x1;  // flag: 4 bits of alpha, the top one always set

// 24-bit colours, with an alpha picture of the same size or none, as 16-bit texture pixels.
// `format` is the texture format asked for (0: any), and then the one that was chosen.
std::vector<uint16_t> imageRgbToIndexed(const uint8_t* colors, const uint8_t* alpha, int width,
                                        int height, int& format, int flags);
