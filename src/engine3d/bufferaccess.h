// A lock on the back buffer for the length of a scope, with clipping to its edges.
#pragma once

#include "engine3d/renderer.h"

#include <algorithm>
#include <cstdint>

class BufferAccess {
public:
    explicit BufferAccess(int mode) : locked_(d3d_LockBackBuffer(mode) != 0) {}
    BufferAccess(int mode, int otherwise)
        : locked_(d3d_LockBackBuffer(mode) || d3d_LockBackBuffer(otherwise)) {}
    ~BufferAccess() {
        if (locked_) d3d_UnlockBackBuffer();
    }
    BufferAccess(const BufferAccess&) = delete;
    BufferAccess& operator=(const BufferAccess&) = delete;

    // Whether there are pixels to write. A lock inside another one may lack them.
    explicit operator bool() const { return locked_ && buffer().colour; }

    int width() const { return buffer().width; }
    int height() const { return buffer().height; }
    bool hasDepth() const { return buffer().depth != nullptr; }
    bool contains(int x, int y) const { return x >= 0 && y >= 0 && x < width() && y < height(); }
    uint16_t* row(int y) const { return buffer().row(y); }

    // Stores a depth of 0..65535 where it is nearer than what is there; true without a depth image.
    bool depthTest(int x, int y, int depth) const {
        const BackBufferLock& b = buffer();
        return !b.depth || depthReplace(b.depth, b.depthPitch, x, y, depth);
    }
    void put(int x, int y, uint16_t colour) const {
        if (contains(x, y)) row(y)[x] = colour;
    }
    // Calls draw(pixel, i) for the pixels of a row from x on, i counting from the run's start.
    template <class Draw>
    void span(int x, int y, int count, Draw draw) const {
        if (y < 0 || y >= height()) return;
        const int first = std::max(0, -x), end = std::min(count, width() - x);
        uint16_t* pixels = row(y);
        for (int i = first; i < end; ++i) draw(pixels[x + i], i);
    }

private:
    static const BackBufferLock& buffer() { return d3d_BackBuffer(); }
    bool locked_;
};
