// Pictures as files: 8-bit PCX with a palette, and 24-bit BMP.
#pragma once

#include "tools/formats/palette.h"

namespace make {

// Palette indices, the top row first.
struct Picture {
    Picture() = default;
    Picture(int w, int h, uint8_t fill = transparent)
        : width(w), height(h), pixels(static_cast<size_t>(w) * static_cast<size_t>(h), fill) {}

    uint8_t& at(int x, int y) { return pixels[static_cast<size_t>(y) * width + x]; }
    uint8_t at(int x, int y) const { return pixels[static_cast<size_t>(y) * width + x]; }

    int width = 0, height = 0;
    Bytes pixels;
};

// True colour, the top row first.
struct Photo {
    int width = 0, height = 0;
    std::vector<Colour> pixels;
};

Bytes packPcx(const Picture&, const Palette& = sharedPalette());

// Rows follow each other without the padding to four bytes that other programs expect, so a width
// should be a multiple of four.
Bytes packBmp(const Photo&);

}  // namespace make
