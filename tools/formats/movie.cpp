#include "tools/formats/movie.h"

#include "game/frontend/movie/sounddifference.h"

#include <algorithm>
#include <cstdlib>

namespace make {
namespace {

constexpr int side = 8, largestStrip = 60000, framesAhead = 10;

enum Opcode : uint8_t {
    endOfMovie = 0,
    endOfChunk = 1,
    timer = 2,
    setUpAudio = 3,
    synchronise = 4,
    setUpVideo = 5,
    showFrame = 7,
    audio = 8,
    paletteEntries = 12,
    blockMap = 15,
    videoBlocks = 17,
};

ByteWriter words(std::initializer_list<int> values) {
    ByteWriter data;
    for (const int value : values) data.u16le(static_cast<uint16_t>(value));
    return data;
}

class MovieFile {
public:
    MovieFile() {
        file_.text({"Quenmarch RLV File\x1A", 20});
        file_.bytes(words({26, 0x0100, 0x1133}).data);
    }

    void record(Opcode opcode, const ByteWriter& data = {}, uint8_t version = 0) {
        chunk_.u16le(static_cast<uint16_t>(data.data.size()));
        chunk_.u8(opcode);
        chunk_.u8(version);
        chunk_.bytes(data.data);
        if (opcode > endOfChunk) return;
        file_.bytes(words({static_cast<int>(chunk_.data.size()), 0}).data);
        file_.bytes(chunk_.data);
        chunk_ = {};
    }
    const Bytes& bytes() const { return file_.data; }

private:
    ByteWriter file_, chunk_;
};

// --- Pictures -----------------------------------------------------------------------------------

using Block = std::array<uint8_t, side * side>;

Block blockOf(const Picture& picture, int x, int y) {
    Block block;
    for (int line = 0; line < side; ++line)
        std::copy_n(&picture.pixels[static_cast<size_t>((y + line) * picture.width + x)], side,
                    block.begin() + line * side);
    return block;
}

// Rising colors choose the layout with an index for each pixel.
void putPattern(ByteWriter& data, const Block& block, Bytes colors) {
    colors.resize(colors.size() == 2 ? 2 : 4, colors.back());
    data.bytes(colors);
    const size_t bits = colors.size() / 2;
    for (size_t pixel = 0; pixel < block.size();) {
        unsigned indices = 0;
        for (size_t shift = 0; shift < 8; shift += bits)
            indices |=
                static_cast<unsigned>(std::ranges::find(colors, block[pixel++]) - colors.begin())
                << shift;
        data.u8(static_cast<uint8_t>(indices));
    }
}

// Returns the method: the shortest of those that keep the block as it is.
int putBlock(ByteWriter& data, const Picture& frame, const Picture& before, int x, int y) {
    const Block block = blockOf(frame, x, y);
    if (block == blockOf(before, x, y)) return 0;
    Bytes colors(block.begin(), block.end());
    std::ranges::sort(colors);
    colors.erase(std::unique(colors.begin(), colors.end()), colors.end());
    if (colors.size() == 1) return data.u8(colors[0]), 14;
    for (int dy = -2; dy <= 2; ++dy)
        for (int dx = -4; dx <= 4; ++dx)
            if (x + dx >= 0 && x + dx + side <= frame.width && y + dy >= 0 &&
                y + dy + side <= frame.height && block == blockOf(before, x + dx, y + dy))
                return data.u8(static_cast<uint8_t>((dy + 8) * 16 + dx + 8)), 4;
    if (colors.size() > 4) return data.bytes(block), 11;
    putPattern(data, block, colors);
    return colors.size() == 2 ? 7 : 9;
}

// A chunk holds less than a whole picture, so that comes in strips.
void putFrame(MovieFile& file, const Picture& frame, const Picture& before) {
    const int stripHeight = largestStrip / (frame.width * side) * side;
    for (int top = 0; top < frame.height; top += stripHeight) {
        const int height = std::min(stripHeight, frame.height - top);
        ByteWriter map;
        ByteWriter data = words({0, 0, 0, top / side, frame.width / side, height / side, top == 0});
        for (int y = top; y < top + height; y += side)
            for (int x = 0; x < frame.width; x += 2 * side) {
                const int first = putBlock(data, frame, before, x, y);
                map.u8(
                    static_cast<uint8_t>(first | putBlock(data, frame, before, x + side, y) << 4));
            }
        file.record(blockMap, map);
        file.record(videoBlocks, data, 3);
        file.record(endOfChunk);
    }
}

void putPalette(MovieFile& file) {
    ByteWriter data = words({0, 256});
    for (const Colour colour : sharedPalette())
        for (const uint8_t part : {colour.r, colour.g, colour.b}) data.u8(part >> 2);
    file.record(paletteEntries, data);
}

// --- Sound --------------------------------------------------------------------------------------

// The rising differences and their negatives; never one that wraps round.
uint8_t nearestCode(int last, int wanted) {
    constexpr int rising = 120;
    const int distance = std::abs(wanted - last), sign = wanted < last ? -1 : 1;
    int code = 0;
    while (code + 1 < rising &&
           rlvSoundDifference(uint8_t(code)) + rlvSoundDifference(uint8_t(code + 1)) <
               2 * distance &&
           std::abs(last + sign * rlvSoundDifference(uint8_t(code + 1))) <= 32767)
        ++code;
    return static_cast<uint8_t>(sign * code);
}

void putSound(MovieFile& file, const Samples& stereo, size_t first, size_t count) {
    ByteWriter data = words({0, 1, static_cast<int>(2 * count)});
    int last[2] = {};
    for (size_t i = 0; i < count; ++i) {
        const int wanted = first + i < stereo.size() ? stereo[first + i] : 0;
        if (i < 2) {
            data.u16le(static_cast<uint16_t>(last[i] = wanted));
            continue;
        }
        const uint8_t code = nearestCode(last[i % 2], wanted);
        data.u8(code);
        last[i % 2] += rlvSoundDifference(code);
    }
    file.record(audio, data);
}

// --- Masks --------------------------------------------------------------------------------------

void putMaskRow(ByteWriter& runs, std::span<const uint8_t> row) {
    constexpr int clear = 0x8000, opaque = 0x4000;
    const auto kindOf = [](uint8_t alpha) {
        return alpha == 0 ? clear : alpha == 255 ? opaque : 0;
    };
    while (!row.empty()) {
        const int kind = kindOf(row[0]);
        size_t length = 1;
        while (length < row.size() && kindOf(row[length]) == kind) ++length;
        runs.u16be(static_cast<uint16_t>(kind | static_cast<int>(length)));
        if (kind == 0) {
            runs.bytes(row.first(length));
            runs.zeros(length % 2);
        }
        row = row.subspan(length);
    }
}

}  // namespace

Bytes packMovie(const Film& film) {
    constexpr int stereoCompressed16 = 7;
    const Picture& first = film.frames.front();
    const auto perFrame = static_cast<size_t>(2 * sampleRate / film.framesPerSecond);
    const bool sounds = !film.stereo.empty();

    MovieFile file;
    ByteWriter period;
    period.u32le(static_cast<uint32_t>(1'000'000 / film.framesPerSecond));
    period.u16le(1);
    file.record(timer, period);
    file.record(setUpVideo, words({first.width / side, first.height / side}));
    if (!film.isSprite) putPalette(file);
    if (sounds) {
        ByteWriter format = words({0, stereoCompressed16, sampleRate});
        format.u32le(static_cast<uint32_t>(2 * perFrame * (framesAhead + 1)));
        file.record(setUpAudio, format, 1);
        for (size_t frame = 0; frame < framesAhead; ++frame)
            putSound(file, film.stereo, frame * perFrame, perFrame);
    }
    file.record(endOfChunk);

    const Picture black(first.width, first.height);
    for (size_t frame = 0; frame < film.frames.size(); ++frame) {
        putFrame(file, film.frames[frame], frame > 0 ? film.frames[frame - 1] : black);
        if (sounds) putSound(file, film.stereo, (frame + framesAhead) * perFrame, perFrame);
        file.record(synchronise);
        file.record(showFrame, words({0, frame == 0 && !film.isSprite ? 256 : 0}));
        file.record(endOfChunk);
    }
    file.record(endOfMovie);
    return file.bytes();
}

Bytes packMovieMasks(const std::vector<Picture>& masks) {
    ByteWriter frames;
    size_t largest = 0;
    for (const Picture& mask : masks) {
        ByteWriter runs;
        const auto width = static_cast<size_t>(mask.width);
        for (size_t at = 0; at < mask.pixels.size(); at += width)
            putMaskRow(runs, std::span(mask.pixels).subspan(at, width));
        frames.u32be(static_cast<uint32_t>(runs.data.size()));
        frames.bytes(runs.data);
        largest = std::max(largest, runs.data.size());
    }
    ByteWriter file;
    file.text("MRA0");
    file.zeros(4);
    file.u32be(static_cast<uint32_t>(largest));
    file.u16be(static_cast<uint16_t>(masks.front().width));
    file.u16be(static_cast<uint16_t>(masks.front().height));
    file.bytes(frames.data);
    return file.data;
}

}  // namespace make
