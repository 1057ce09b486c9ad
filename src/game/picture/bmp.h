// BMP files with 24 bits a pixel: textures, and the pictures that the player takes of the screen.
#pragma once

#include "game/picture/images.h"

// An empty picture when the file is missing, damaged or of another kind.
RgbImage bmpRead(const GamePath& path);

// Where a colour lies in a 16-bit pixel; the mask counts after the shift.
struct BmpChannel {
    uint32_t mask;
    int shift;
};
// Writes a 16-bit surface, whose rows are `pitch` bytes apart, the top one first. 1, or 0 when
// that fails.
[[nodiscard]] int bmpWrite(std::string_view name, int width, int height, int pitch,
                           const void* pixels, BmpChannel red, BmpChannel green, BmpChannel blue);
