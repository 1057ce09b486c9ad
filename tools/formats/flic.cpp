#include "tools/formats/flic.h"

#include <algorithm>

namespace make {
namespace {

constexpr uint32_t animation = 0xAF12, frameMark = 0xF1FA;
enum ChunkType : uint32_t { colours = 4, changes = 7, wholePicture = 15 };

// Chunks and frames begin with their length, their own head included.
Bytes withHead(uint32_t type, const Bytes& data) {
    ByteWriter pen;
    pen.u32le(static_cast<uint32_t>(data.size() + 6));
    pen.u16le(type);
    pen.bytes(data);
    return std::move(pen.data);
}

Bytes packPalette(const Palette& palette) {
    ByteWriter pen;
    pen.u16le(1);
    pen.u8(0);
    pen.u8(0);  // one packet, from the first colour on, all 256 of them
    for (const Colour c : palette) putColour(pen, c);
    return withHead(colours, std::move(pen.data));
}

Bytes packWhole(const Picture& frame) {
    constexpr int longest = 127;

    ByteWriter pen;
    for (int y = 0; y < frame.height; y++) {
        pen.u8(0);
        const auto runAt = [&](int x) {
            int run = 1;
            while (run < longest && x + run < frame.width && frame.at(x + run, y) == frame.at(x, y))
                run++;
            return run;
        };
        for (int x = 0; x < frame.width;) {
            if (const int run = runAt(x); run > 2) {
                pen.u8(static_cast<uint32_t>(run));
                pen.u8(frame.at(x, y));
                x += run;
                continue;
            }
            int end = x + 1;
            while (end < frame.width && end - x < longest && runAt(end) <= 2) end++;
            pen.u8(static_cast<uint32_t>(x - end));
            for (; x < end; x++) pen.u8(frame.at(x, y));
        }
    }
    return withHead(wholePicture, std::move(pen.data));
}

// A line's changed pixels, two by two. The last one of an odd width stands alone.
Bytes packLine(const Picture& before, const Picture& frame, int y) {
    constexpr int longest = 127, farthest = 254;

    const auto changed = [&](int x) {
        return frame.at(x, y) != before.at(x, y) || frame.at(x + 1, y) != before.at(x + 1, y);
    };
    const auto alike = [&](int a, int b) {
        return frame.at(a, y) == frame.at(b, y) && frame.at(a + 1, y) == frame.at(b + 1, y);
    };
    const int pairsEnd = frame.width & ~1;
    const bool lastAlone =
        pairsEnd < frame.width && frame.at(pairsEnd, y) != before.at(pairsEnd, y);

    ByteWriter packets;
    uint32_t count = 0;
    int position = 0;
    const auto packet = [&](int target, int pairs) {
        for (; target - position > farthest; position += farthest, count++) {
            packets.u8(farthest);
            packets.u8(0);
        }
        packets.u8(static_cast<uint32_t>(target - position));
        packets.u8(static_cast<uint32_t>(pairs));
        position = target;
        count++;
    };
    for (int x = 0; x < pairsEnd;) {
        if (!changed(x)) {
            x += 2;
            continue;
        }
        int same = 1;
        while (same < longest && x + 2 * same < pairsEnd && alike(x, x + 2 * same)) same++;
        int pairs = 1;
        if (same > 2) {
            packet(x, -same);
            packets.u8(frame.at(x, y));
            packets.u8(frame.at(x + 1, y));
            pairs = same;
        } else {
            while (pairs < longest && x + 2 * pairs < pairsEnd && changed(x + 2 * pairs)) pairs++;
            packet(x, pairs);
            for (int i = 0; i < 2 * pairs; i++) packets.u8(frame.at(x + i, y));
        }
        x += 2 * pairs;
        position = x;
    }
    if (lastAlone && position < pairsEnd) packet(pairsEnd, 0);
    if (count == 0 && !lastAlone) return {};

    ByteWriter pen;
    if (lastAlone) pen.u16le(0x8000u | frame.at(pairsEnd, y));
    pen.u16le(count);
    pen.bytes(packets.data);
    return std::move(pen.data);
}

Bytes packChanges(const Picture& before, const Picture& frame) {
    ByteWriter lines;
    uint32_t count = 0;
    int skipped = 0;
    for (int y = 0; y < frame.height; y++) {
        const Bytes line = packLine(before, frame, y);
        if (line.empty()) {
            skipped++;
            continue;
        }
        if (skipped > 0) lines.u16le(static_cast<uint16_t>(-skipped));
        skipped = 0;
        lines.bytes(line);
        count++;
    }
    if (count == 0) return {};
    ByteWriter pen;
    pen.u16le(count);
    pen.bytes(lines.data);
    return withHead(changes, std::move(pen.data));
}

Bytes packFrame(const std::vector<Bytes>& chunks) {
    ByteWriter pen;
    pen.u16le(static_cast<uint32_t>(chunks.size()));
    pen.zeros(8);
    for (const Bytes& chunk : chunks) pen.bytes(chunk);
    return withHead(frameMark, std::move(pen.data));
}

}  // namespace

Bytes packFlic(const std::vector<Picture>& frames, int millisecondsPerFrame,
               const Palette& palette) {
    constexpr uint32_t headSize = 128;

    std::vector<Bytes> packed{packFrame({packPalette(palette), packWhole(frames[0])})};
    for (size_t i = 1; i < frames.size(); i++) {
        const Bytes chunk = packChanges(frames[i - 1], frames[i]);
        packed.push_back(chunk.empty() ? packFrame({}) : packFrame({chunk}));
    }
    size_t size = headSize;
    for (const Bytes& frame : packed) size += frame.size();

    ByteWriter pen;
    pen.u32le(static_cast<uint32_t>(size));
    pen.u16le(animation);
    pen.u16le(static_cast<uint32_t>(frames.size()));
    pen.u16le(static_cast<uint32_t>(frames[0].width));
    pen.u16le(static_cast<uint32_t>(frames[0].height));
    pen.u16le(8);
    pen.u16le(3);
    pen.u32le(static_cast<uint32_t>(millisecondsPerFrame));
    pen.zeros(60);
    pen.u32le(headSize);
    pen.u32le(headSize + static_cast<uint32_t>(packed[0].size()));
    pen.zeros(40);
    for (const Bytes& frame : packed) pen.bytes(frame);
    return std::move(pen.data);
}

}  // namespace make
