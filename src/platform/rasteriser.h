// Draws lists of triangles, lines and points on all processors.
//
// A list is cut into chunks of primitives that are sorted into the tiles of the picture, and then
// the tiles are drawn, each by one thread and in the list's order: the picture is the same with any
// number of threads. rasterDraw returns at once; the caller lends a hand in rasterFinish, which
// comes before everything that reads the picture or changes what a list refers to.
//
// Workers spin while a scene is open, for waking them takes longer than most lists, and sleep
// otherwise.
#pragma once

#include "platform/rastertile.h"

#include <memory>
#include <span>
#include <vector>

struct RasterCommand {  // a run of primitives in one state
    enum Kind : uint8_t { triangles, lines, points };
    Kind kind = triangles;
    uint8_t fillMode = D3DFILL_SOLID;
    uint32_t state = 0;  // in RasterList::states
    int count = 0;
    const void* elements = nullptr;  // D3DTRIANGLE, D3DLINE or D3DPOINT records
};

struct RasterClear {
    std::vector<D3DRECT> rects;
    bool clearColour = false, clearDepth = false;
    uint16_t colour = 0;
    float depth = 1.0f;
};

struct RasterList {
    RasterTarget target;
    RasterClear clear;  // comes first
    std::span<const D3DTLVERTEX> vertices;
    std::vector<RasterCommand> commands;
    std::vector<RasterState> states;
    std::shared_ptr<const void> memory;  // what the vertices and the elements lie in
};

// Takes what is in the list and leaves an empty one with room for the next.
void rasterDraw(RasterList& list);
void rasterFinish();

void rasterOpenScene();
void rasterCloseScene();

// 0: as many as there are processors, up to 8.
void rasterSetThreads(int threads);
// While it rests, lists are dropped and no worker spins: for a machine that nobody watches.
void rasterSetResting(bool on);
bool rasterIsResting();
// For tests: the loops for any processor in place of the best ones for this one.
void rasterUseBaseLoops(bool on);
