#include "game/frontend/movie/decoders.h"

#include "base/reader.h"

#include <algorithm>
#include <array>
#include <cstring>

namespace {

constexpr int side = 8;

template <class Pixel>
bool fits(const RlvBuffers<Pixel>& buffers, RlvArea area) {
    return (area.x + area.width) * side <= buffers.width &&
           (area.y + area.height) * side <= buffers.height;
}

template <class Pixel>
ptrdiff_t blockStart(const RlvBuffers<Pixel>& buffers, RlvArea area, int column, int row) {
    return (ptrdiff_t{area.y + row} * buffers.width + area.x + column) * side;
}

// The offset is a linear one, so a copy may run across the end of a line.
template <class Pixel>
void copyBlock(RlvBuffers<Pixel>& buffers, ptrdiff_t to, const std::vector<Pixel>& source,
               ptrdiff_t offset) {
    const ptrdiff_t from = to + offset, pitch = buffers.width;
    if (from < 0 || from + (side - 1) * pitch + side > std::ssize(source)) return;
    Pixel* const target = buffers.current.data() + to;
    const Pixel* const origin = source.data() + from;
    for (int line = 0; line < side; ++line)
        std::memmove(target + line * pitch, origin + line * pitch, side * sizeof(Pixel));
}

// Reads without a test for each byte: every method asks once whether its bytes are there.
template <class Pixel>
class BlockDecoder {
public:
    static constexpr bool wide = sizeof(Pixel) == 2;

    BlockDecoder(RlvBuffers<Pixel>& buffers, RlvBytes data, RlvBytes motion)
        : buffers_(buffers),
          pitch_(buffers.width),
          next_(data.data()),
          end_(data.data() + data.size()),
          motion_(motion) {}

    bool decode(int method, ptrdiff_t at) {
        at_ = at;
        switch (method) {
            case 0:
                copy(buffers_.previous, 0, 0);
                return true;
            case 1:
                return true;
            case 2:
            case 3:
            case 4:
                return copyNear(method);
            case 5:
                return copyFar(buffers_.previous);
            case 6:
                return !wide || copyFar(buffers_.current);
            case 7:
                return has(2, 0) && (ordered(0) ? pattern<2>(whole) : pattern<2>(whole, 2, 2));
            case 8:
                return parts<2>();
            case 9:
                return fourColors();
            case 10:
                return parts<4>();
            case 11:
                return cells(1);
            case 12:
                return cells(2);
            case 13:
                return cells(4);
            case 14:
                return cells(8);
            default:
                return wide || checkerboard();
        }
    }

private:
    struct Part {
        int x, y, width, height;
    };
    static constexpr Part whole{0, 0, side, side};

    bool has(size_t colors, size_t bytes) const {
        return static_cast<size_t>(end_ - next_) >= colors * sizeof(Pixel) + bytes;
    }
    Pixel colorAt(size_t offset) const {
        return wide ? static_cast<Pixel>(next_[offset] | next_[offset + 1] << 8) : next_[offset];
    }
    Pixel takeColor() {
        const Pixel color = colorAt(0);
        next_ += sizeof(Pixel);
        return wide ? static_cast<Pixel>(color & 0x7FFF) : color;
    }
    // The pair of colors so many bytes ahead chooses a layout.
    bool ordered(size_t offset) const {
        return wide ? !(colorAt(offset) & 0x8000) : next_[offset] <= next_[offset + 1];
    }
    Pixel* pixel(int x, int y) { return buffers_.current.data() + at_ + y * pitch_ + x; }

    void copy(const std::vector<Pixel>& source, int dx, int dy) {
        copyBlock(buffers_, at_, source, dy * pitch_ + dx);
    }

    bool copyNear(int method) {
        if (wide ? motion_.atEnd() : !has(0, 1)) return false;
        const int code = wide ? motion_.u8() : *next_++;
        if (method == 4) {
            copy(buffers_.previous, code % 16 - 8, code / 16 - 8);
            return true;
        }
        const int dx = code < 56 ? 8 + code % 7 : -14 + (code - 56) % 29;
        const int dy = code < 56 ? code / 7 : 8 + (code - 56) / 29;
        const int sign = method == 2 ? 1 : -1;
        copy(buffers_.current, sign * dx, sign * dy);
        return true;
    }

    bool copyFar(const std::vector<Pixel>& source) {
        if (!has(0, 2)) return false;
        copy(source, static_cast<int8_t>(next_[0]), static_cast<int8_t>(next_[1]));
        next_ += 2;
        return true;
    }

    void fillCell(int x, int y, int width, int height, Pixel color) {
        for (int line = 0; line < height; ++line) std::fill_n(pixel(x, y + line), width, color);
    }

    // So many colors, then an index for each cell of the part, lowest bits first.
    template <int count>
    bool pattern(Part part, int cellWidth = 1, int cellHeight = 1) {
        constexpr int bits = count / 2;
        const int cellCount = part.width / cellWidth * (part.height / cellHeight);
        if (!has(count, static_cast<size_t>(cellCount * bits / 8))) return false;
        std::array<Pixel, count> colors;
        for (Pixel& color : colors) color = takeColor();
        unsigned indices = 0;
        int left = 0;
        for (int y = part.y; y < part.y + part.height; y += cellHeight)
            for (int x = part.x; x < part.x + part.width; x += cellWidth) {
                if (left == 0) indices = *next_++, left = 8;
                const Pixel color = colors[indices & (count - 1)];
                if (cellWidth * cellHeight == 1)
                    *pixel(x, y) = color;
                else
                    fillCell(x, y, cellWidth, cellHeight, color);
                indices >>= bits;
                left -= bits;
            }
        return true;
    }

    template <int count>
    bool parts() {
        if (!has(2, 0)) return false;
        if (ordered(0))
            return pattern<count>({0, 0, 4, 4}) && pattern<count>({0, 4, 4, 4}) &&
                   pattern<count>({4, 0, 4, 4}) && pattern<count>({4, 4, 4, 4});
        constexpr size_t half = count * sizeof(Pixel) + 2 * count;
        if (!has(2, half)) return false;
        if (ordered(half)) return pattern<count>({0, 0, 4, 8}) && pattern<count>({4, 0, 4, 8});
        return pattern<count>({0, 0, 8, 4}) && pattern<count>({0, 4, 8, 4});
    }

    bool fourColors() {
        if (!has(4, 0)) return false;
        const bool second = ordered(2 * sizeof(Pixel));
        if (ordered(0)) return second ? pattern<4>(whole) : pattern<4>(whole, 2, 2);
        return second ? pattern<4>(whole, 2, 1) : pattern<4>(whole, 1, 2);
    }

    bool cells(int size) {
        if (!has(static_cast<size_t>(side / size * (side / size)), 0)) return false;
        if (size == 1 && !wide) {
            for (int y = 0; y < side; ++y, next_ += side) std::memcpy(pixel(0, y), next_, side);
            return true;
        }
        for (int y = 0; y < side; y += size)
            for (int x = 0; x < side; x += size) fillCell(x, y, size, size, takeColor());
        return true;
    }

    bool checkerboard() {
        if (!has(2, 0)) return false;
        const Pixel colors[] = {takeColor(), takeColor()};
        for (int y = 0; y < side; ++y)
            for (int x = 0; x < side; ++x) *pixel(x, y) = colors[(x + y) % 2];
        return true;
    }

    RlvBuffers<Pixel>& buffers_;
    ptrdiff_t pitch_, at_ = 0;
    const uint8_t *next_, *end_;
    ByteReader motion_;
};

struct BlockWord {
    ptrdiff_t at;
    uint16_t word;
};

// First all raw blocks, then the copies, which may take from them.
template <class Pixel>
bool runWords(RlvBuffers<Pixel>& buffers, std::span<const BlockWord> blocks, RlvBytes raw) {
    constexpr int rawMethod = 11, fromCurrent = 16384, fromPrevious = 49152;
    BlockDecoder<Pixel> decoder(buffers, raw, {});
    for (const auto [at, word] : blocks)
        if (word == 0 && !decoder.decode(rawMethod, at)) return false;
    for (const auto [at, word] : blocks) {
        if (word & 0x8000)
            copyBlock(buffers, at, buffers.previous, word - fromPrevious);
        else if (word != 0)
            copyBlock(buffers, at, buffers.current, word - fromCurrent);
    }
    return true;
}

}  // namespace

template <class Pixel>
bool rlvDecodeBlocks(RlvBuffers<Pixel>& buffers, RlvArea area, RlvBytes map, RlvBytes data) {
    constexpr bool wide = BlockDecoder<Pixel>::wide;
    if (!fits(buffers, area)) return false;
    RlvBytes motion;
    if (wide) {
        const size_t start = ByteReader(data).u16le();
        if (data.size() < 2 || start > data.size()) return false;
        motion = data.subspan(start);
        data = data.subspan(2);
    }
    BlockDecoder<Pixel> decoder(buffers, data, motion);
    const int pairsInRow = area.width / 2, pairs = pairsInRow * area.height;
    // Some encoders give skipped pairs an entry in the map, and some don't.
    const bool mapsSkipped = std::ssize(map) >= pairs;
    size_t entry = 0;
    for (int pair = 0; pair < pairs; ++pair) {
        if (entry >= map.size()) return false;
        const int first = map[entry] & 15, second = map[entry] >> 4;
        ++entry;
        if (!wide && first == 6) {
            pair += second + 1;
            if (mapsSkipped) entry += static_cast<size_t>(second) + 1;
            continue;
        }
        const ptrdiff_t at = blockStart(buffers, area, pair % pairsInRow * 2, pair / pairsInRow);
        if (!decoder.decode(first, at) || !decoder.decode(second, at + side)) return false;
    }
    return true;
}

template <class Pixel>
bool rlvDecodeWords(RlvBuffers<Pixel>& buffers, RlvArea area, RlvBytes data) {
    if (!fits(buffers, area)) return false;
    ByteReader words(data);
    std::vector<BlockWord> blocks;
    for (int row = 0; row < area.height; ++row)
        for (int column = 0; column < area.width; ++column)
            blocks.push_back({blockStart(buffers, area, column, row), words.u16le()});
    return !words.failed() && runWords(buffers, blocks, data.subspan(words.position()));
}

template <class Pixel>
bool rlvDecodeFlagged(RlvBuffers<Pixel>& buffers, RlvArea area, RlvBytes flagBytes,
                      RlvBytes wordBytes, RlvBytes data) {
    if (!fits(buffers, area)) return false;
    ByteReader flags(flagBytes), words(wordBytes);
    std::vector<BlockWord> blocks;
    uint16_t bits = 0;  // from the top; the lowest set bit is their end
    for (int row = 0; row < area.height; ++row)
        for (int column = 0; column < area.width; ++column) {
            while ((bits & 0x7FFF) == 0 && !flags.failed()) bits = flags.u16le();
            if (bits & 0x8000)
                blocks.push_back({blockStart(buffers, area, column, row), words.u16le()});
            bits = static_cast<uint16_t>(bits << 1);
        }
    return !flags.failed() && !words.failed() && runWords(buffers, blocks, data);
}

template bool rlvDecodeBlocks(RlvBuffers<uint8_t>&, RlvArea, RlvBytes, RlvBytes);
template bool rlvDecodeBlocks(RlvBuffers<uint16_t>&, RlvArea, RlvBytes, RlvBytes);
template bool rlvDecodeWords(RlvBuffers<uint8_t>&, RlvArea, RlvBytes);
template bool rlvDecodeWords(RlvBuffers<uint16_t>&, RlvArea, RlvBytes);
template bool rlvDecodeFlagged(RlvBuffers<uint8_t>&, RlvArea, RlvBytes, RlvBytes, RlvBytes);
template bool rlvDecodeFlagged(RlvBuffers<uint16_t>&, RlvArea, RlvBytes, RlvBytes, RlvBytes);
