// The inner loops of the 3D device: all triangles of one tile of the picture.
//
// There is one form of them for each instruction set, and every form gives the same picture to the
// last bit: eight pixels of a row are worked on together, each value is a function of its own pixel
// alone, and only operations are used whose result is exact or rounded in one prescribed way.
#pragma once

#include "platform/direct3d.h"

#include <cstdint>
#include <span>

constexpr int rasterTileSize = 64;

// A texture as the loops read it: one 32-bit texel each, 0xAARRGGBB with every byte's top bit
// turned over, and one more column and row that repeat the first, for the filter.
struct RasterTexture {
    const uint32_t* texels = nullptr;
    int width = 0, height = 0;  // powers of two
    int stride = 0;             // texels
};

enum class RasterFilter : uint8_t { none, nearest, linear };  // none: no texture

struct RasterState {
    RasterTexture texture;
    RasterFilter filter = RasterFilter::none;
    bool perspective = true;
    bool textureAlphaOnly = false;  // the vertices' alpha doesn't count
    bool flat = false;
    bool blend = false;      // source alpha over its inverse
    bool alphaTest = false;  // draws only what differs from the reference
    bool depthTest = true;   // less or equal; else always
    bool depthWrite = true;
    bool fog = false;
    bool dither = true;
    uint8_t alphaReference = 0;
    uint32_t fogColour = 0;
};

struct alignas(64) RasterTriangle {  // one line of the cache
    const D3DTLVERTEX* corners[3];
    const D3DTLVERTEX* flat;  // gives the colours when the state says so
    const RasterState* state;
};

struct RasterTarget {
    uint16_t* colour = nullptr;  // 5-6-5
    float* depth = nullptr;      // null: none
    int pitch = 0;               // pixels from row to row in both, a multiple of the tile size
    int left = 0, top = 0, right = 0, bottom = 0;  // what may be drawn into
};

// Corners in sixteenths of a pixel.
constexpr int rasterSubpixels = 16;
// Corners lie within this many pixels of the picture's corner, so that nothing overflows.
constexpr float rasterGuard = 16384.0f;

// Draws what lies in the tile whose first pixel is (x, y) of the triangles.
using RasterDrawTile = void (*)(const RasterTarget& target, int x, int y,
                                std::span<const RasterTriangle* const> triangles);

void rasterDrawTileSse2(const RasterTarget&, int, int, std::span<const RasterTriangle* const>);
void rasterDrawTileAvx2(const RasterTarget&, int, int, std::span<const RasterTriangle* const>);
