// Run-length images: 8-bit pictures of which mostly little shows, such as cockpits and reticles.
//
// Palette index 0 is transparent. Each row is a sequence of runs that add up to the width; a run
// is a 32-bit count, with the top bit set for transparent pixels, else followed by that many
// pixels and filled up to 4 bytes. The drawers clip at the target's edges.
#pragma once

#include <cstdint>
#include <limits>
#include <span>
#include <vector>

struct RleImage {
    int width = 0, height = 0;
    std::vector<uint8_t> data;

    explicit operator bool() const { return !data.empty(); }
};

// An empty image for no picture or no size.
RleImage imageEncodeRle(const uint8_t* pixels, int width, int height);
int imageRleGetPixel(const RleImage&, int x, int y);  // 0 outside and where it is transparent

// What doesn't fit is left out.
struct ImageBounds {
    int width = std::numeric_limits<int>::max(), height = std::numeric_limits<int>::max();
};

// Into an 8-bit buffer, of the image's size or of the bounds given.
void imageRleDraw8(const RleImage&, uint8_t* buffer, int pitch, ImageBounds bounds = {});
void imageRleFill8(const RleImage&, uint8_t* buffer, int pitch, ImageBounds bounds = {});  // black
// The pixels are brightnesses of one colour.
void blitRleShaded8(const RleImage&, uint8_t* buffer, int pitch, int colour);
void blitShaded8(const uint8_t* pixels, int width, int height, uint8_t* buffer, int pitch,
                 int colour);

// Into the 16-bit back buffer, at screen pixels. False when it can't be locked.
bool blitRleToBackBuffer(const RleImage&, int x, int y);
bool blitRleToBackBufferEx(const RleImage&, int x, int y);  // into the front buffer
bool blitRleShadedToBackBuffer(const RleImage&, int x, int y, int colour);
bool blitRlePaletteToBackBuffer(const RleImage&, int x, int y, std::span<const uint32_t, 256>);
// The pixels are coverages of one colour, scaled by an intensity of 0 to 1.
bool blitRleCoverageToBackBuffer(const RleImage&, int x, int y, int colour, float intensity);
// A plain picture into the front buffer.
bool blitImageToBackBuffer(const uint8_t* pixels, std::span<const uint16_t, 256> palette, int width,
                           int height, int x, int y);

// How the antialiased fonts blend: entry v of the shade table is screen pixel v dimmed by the
// number that its channels' lowest bits form, entry k of the mask table holds the bits that form k.
std::span<const uint16_t, 65536> d3d_GetLowBitShadeTable();
std::span<const uint16_t, 8> d3d_GetLowBitMaskTable();
