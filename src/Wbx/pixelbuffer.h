// Memory for a picture, from the library's replaceable allocator.
#pragma once

#include "Wbx/memory.h"

#include <cstdint>
#include <memory>

struct PixelBufferFree {
    void operator()(uint8_t* pixels) const { memFree(pixels); }
};
using PixelBuffer = std::unique_ptr<uint8_t[], PixelBufferFree>;

// Empty when there is no memory.
inline PixelBuffer pixelBufferMake(int width, int height) {
    return PixelBuffer(static_cast<uint8_t*>(memAlloc(size_t(width) * size_t(height))));
}
