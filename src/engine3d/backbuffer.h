// Software drawing into the locked 16-bit back buffer: pictures, movie sprites, particles, spans.
//
// Everything clips at the buffer's edges. Blits lock the buffer themselves and give false when
// they can't.
#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

bool d3d_Blit8To16(const uint8_t* pixels, int width, int height, int pitch, int x, int y);
bool d3d_BlendColourByCoverage(const uint8_t* coverage, int width, int height, int pitch, int x,
                               int y, int colour);

// A movie sprite: an 8-bit picture and, beside it, its runs. A run begins with a big-endian 16-bit
// word: 0x8000 + n skips n pixels, 0x4000 + n draws n pixels, n blends n pixels with as many
// alpha bytes (0 shows the picture, 255 what is there), filled up to an even count.
bool d3d_BlitRleAlpha(const uint8_t* pixels, int width, int rows, int pitch, int x, int y,
                      std::span<const uint8_t> runs);
// Only these columns (both included) and these rows (the last one excluded).
bool d3d_BlitMovieSprite(const uint8_t* pixels, int width, int x, int y,
                         std::span<const uint8_t> runs, int firstColumn, int firstRow,
                         int lastColumn, int lastRow);

// The display's brightness curve: red level 128 over level 0, as a ratio for one step.
double d3d_GetGamma();  // -2 without a screen, -4 when the curve can't be read
bool d3d_SetGamma(double ratio);

// Particles: runs of pixel pairs that are added to the buffer from a place on. A run is a count
// of 32-bit words, the words, and the bytes to skip to the next one; 0xFFFFFFFF ends the list.
constexpr uint32_t runListEnd = 0xFFFFFFFF;
struct RunRecord {
    uint32_t mask = 0;  // without the bits that would cross into another channel
    std::span<const uint32_t> runs;
    uint16_t* destination = nullptr;         // any pixel, an odd one too
    std::span<const std::byte> bounds = {};  // the locked buffer; runs outside it are left out
};
void runsAddHalf(const RunRecord&);  // half of what is there, plus the source
void runsAddSaturate(const RunRecord&);
void runsAndDiff(const RunRecord&);

// Takes pixels of the movie frame, scaled by 16.16 steps, into the locked back buffer.
void blitScaledSpan640(uint16_t* destination, int width, int rows, int32_t sourceX, int32_t sourceY,
                       int32_t stepX, int32_t stepY);
