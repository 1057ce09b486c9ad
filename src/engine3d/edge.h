// Where an edge crosses a scanline, for software rasterisers: positions and what varies along the
// edge, all in 16.16 fixed point, sampled at the middle of the line. The game's own rasteriser
// doesn't need it.
#pragma once

#include <cstdint>

struct EdgePoint {
    int32_t x = 0, y = 0;
    int32_t depth = 0;
    int32_t u = 0, v = 0;
    int32_t intensity = 0;  // 0x10000 is the colour itself, up to about twice that
};

// The edge at line y, and its step from line to line.
void edgeStepY(const EdgePoint& start, const EdgePoint& end, EdgePoint& out, EdgePoint& step,
               int y);
// The same for column x.
void edgeStepX(const EdgePoint& start, const EdgePoint& end, EdgePoint& out, EdgePoint& step,
               int x);
