// The pictures of glow points: a few small frames from dim to bright, tinted and ready to be added
// to the screen's pixels.
#pragma once

#include "math/vector.h"

#include <cstdint>
#include <memory>
#include <string_view>
#include <vector>

class BufferAccess;

struct PlasmaFrame {
    struct Pixel {
        int16_t x, y;  // from the frame's middle
        uint16_t color;
    };
    std::vector<Pixel> pixels;  // those that glow
};

// Shared, so that the points of an emitter that is gone keep their pictures.
using PlasmaFrames = std::shared_ptr<const std::vector<PlasmaFrame>>;

// Numbered from 1, at most 64. Null when there is none.
PlasmaFrames plasmaReadGraphics(std::string_view pattern, float red, float green, float blue);
PlasmaFrames plasmaLoadFrames(float red, float green, float blue);
inline void plasmaFreeFrames(PlasmaFrames& frames) { frames.reset(); }

// The last frame stands in for those that the set lacks.
void plasmaDraw(const BufferAccess& buffer, const PlasmaFrames& frames, int frame, int x, int y);

// The table from projected depths to those of the depth buffer.
bool plasmaBlendTableMissing();
void plasmaInitBlendTable();
int plasmaBufferDepth(float projectedDepth);  // 0: not to be drawn
