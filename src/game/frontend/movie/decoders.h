// The block decoders of RLV movies: a picture is a grid of 8 x 8 blocks, most of them copies.
//
// Pixels are palette indices or 15-bit colors. A copy from outside the buffers leaves its block as
// it is. The decoders return false when the area doesn't fit or the data runs out.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

template <class Pixel>
struct RlvBuffers {
    int width = 0, height = 0;  // in pixels, multiples of 8; the pitch is the width
    std::vector<Pixel> current, previous;
};

struct RlvArea {
    int x = 0, y = 0, width = 0, height = 0;  // in blocks
};

using RlvBytes = std::span<const uint8_t>;

// Each block has one of sixteen methods in the map, two to a byte.
template <class Pixel>
[[nodiscard]] bool rlvDecodeBlocks(RlvBuffers<Pixel>& buffers, RlvArea area, RlvBytes map,
                                   RlvBytes data);

// The older records: a word for each block says "raw pixels" or where to copy from.
template <class Pixel>
[[nodiscard]] bool rlvDecodeWords(RlvBuffers<Pixel>& buffers, RlvArea area, RlvBytes data);
// Only the blocks whose flag is set have a word.
template <class Pixel>
[[nodiscard]] bool rlvDecodeFlagged(RlvBuffers<Pixel>& buffers, RlvArea area, RlvBytes flags,
                                    RlvBytes words, RlvBytes data);
