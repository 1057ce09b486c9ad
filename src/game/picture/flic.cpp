#include "game/picture/flic.h"

#include "base/log.h"
#include "base/reader.h"
#include "base/ref.h"
#include "base/state.h"
#include "engine3d/texturecache.h"
#include "game/core/clock.h"
#include "game/core/files.h"
#include "game/core/paths.h"
#include "Wbx/debug.h"
#include "Wbx/draw.h"

#include <algorithm>
#include <array>
#include <vector>

struct FlicAnimation : Referable {
    DbFilePtr file;  // none once the animation is preloaded
    std::vector<uint8_t> pixels;
    FlicFrame frame;

    std::vector<uint8_t> preloaded;  // from the first frame on
    size_t position = 0;             // in it

    int frameCount = 0, current = 0;
    int64_t lastTime = 0;  // when frames were last taken, in milliseconds
    int64_t speed = 0;     // milliseconds a frame
    uint32_t firstFrame = 0;
    std::array<uint8_t, 768> palette{};
    std::array<uint16_t, 256> colors{};
    int flags = flicLoop;
    void (*ended)(int frames, int flags) = nullptr;
};

namespace {

constexpr size_t fileHeaderSize = 128, frameHeaderSize = 16, chunkHeaderSize = 6;
constexpr size_t usualFrameSize = 32768;
constexpr int mostFramesAtOnce = 4;
constexpr int longestSide = 4096;  // more than any screen has

enum class Chunk : uint16_t {
    color256 = 4,
    deltaFlc = 7,
    color64 = 11,
    black = 13,
    byteRun = 15,
    copy = 16,
};

struct FlicState {
    std::vector<uint8_t> workBuffer;
    const void* holder = nullptr;
    bool still = false;
};
ProgramState<FlicState> state;

int64_t now() { return int64_t(clockGetRealTime() * 1000); }

// --- Decoding ------------------------------------------------------------------------------------

// One row of the picture, which takes no more than fits into it.
class RowWriter {
public:
    RowWriter(FlicAnimation& flic, int row)
        : row_(flic.pixels.data() + size_t(row) * size_t(flic.frame.width)),
          width_(size_t(flic.frame.width)) {}

    bool full() const { return column_ >= width_; }
    void skip(size_t count) { column_ += count; }
    void put(uint8_t pixel) {
        if (!full()) row_[column_] = pixel;
        ++column_;
    }
    void putLast(uint8_t pixel) { row_[width_ - 1] = pixel; }

private:
    uint8_t* row_;
    size_t width_, column_ = 0;
};

void readColors(FlicAnimation& flic, ByteReader& data, int divisor) {
    size_t index = 0;
    for (int packets = data.u16le(); packets > 0 && !data.failed(); --packets) {
        index += data.u8();
        size_t count = data.u8();
        if (count == 0) count = flic.colors.size();
        for (; count > 0 && index < flic.colors.size(); --count, ++index) {
            const auto triplet = data.bytes(3);
            if (triplet.empty()) return;
            float parts[3];
            for (size_t i = 0; i < 3; ++i) {
                flic.palette[index * 3 + i] = uint8_t(triplet[i] / divisor);
                parts[i] = float(std::min(triplet[i] / divisor, 63)) / 63;
            }
            flic.colors[index] = d3d_MakeColour(parts[0], parts[1], parts[2]);
        }
    }
}

void readByteRuns(FlicAnimation& flic, ByteReader& data) {
    for (int y = 0; y < flic.frame.height; ++y) {
        data.skip(1);  // how many runs, which wide pictures can't tell
        RowWriter row(flic, y);
        while (!row.full() && !data.failed()) {
            const auto count = int8_t(data.u8());
            if (count < 0) {
                for (const uint8_t pixel : data.bytes(size_t(-count))) row.put(pixel);
            } else {
                const uint8_t pixel = data.u8();
                for (int i = 0; i < count; ++i) row.put(pixel);
            }
        }
    }
}

void readDelta(FlicAnimation& flic, ByteReader& data) {
    int y = 0;
    for (int lines = data.u16le(); lines > 0; --lines, ++y) {
        int lastPixel = -1;
        int word = data.u16le();
        for (; word & 0x8000; word = data.u16le()) {
            if (word & 0x4000)
                y += 0x10000 - word;
            else
                lastPixel = word & 0xFF;
        }
        if (data.failed() || y >= flic.frame.height) return;

        RowWriter row(flic, y);
        for (int packets = word; packets > 0 && !data.failed(); --packets) {
            row.skip(data.u8());
            const auto count = int8_t(data.u8());
            if (count >= 0) {
                for (const uint8_t pixel : data.bytes(size_t(count) * 2)) row.put(pixel);
                continue;
            }
            const uint8_t first = data.u8(), second = data.u8();
            for (int i = 0; i < -count; ++i) {
                row.put(first);
                row.put(second);
            }
        }
        // An odd width leaves a pixel over that no pair can bring.
        if (lastPixel >= 0) row.putLast(uint8_t(lastPixel));
    }
}

void decodeChunks(FlicAnimation& flic, std::span<const uint8_t> frame, int count) {
    for (; count > 0 && frame.size() >= chunkHeaderSize; --count) {
        ByteReader header(frame);
        const size_t size = std::min<size_t>(header.u32le(), frame.size());
        const auto type = Chunk(header.u16le());
        if (size < chunkHeaderSize) return;
        ByteReader data(frame.subspan(chunkHeaderSize, size - chunkHeaderSize));
        switch (type) {
            case Chunk::color256:
                readColors(flic, data, 4);
                break;
            case Chunk::color64:
                readColors(flic, data, 1);
                break;
            case Chunk::deltaFlc:
                readDelta(flic, data);
                break;
            case Chunk::byteRun:
                readByteRuns(flic, data);
                break;
            case Chunk::black:
                std::ranges::fill(flic.pixels, uint8_t(0));
                break;
            case Chunk::copy:
                std::ranges::copy(data.bytes(std::min(data.size(), flic.pixels.size())),
                                  flic.pixels.begin());
                break;
        }
        frame = frame.subspan(size);
    }
}

// --- Frames --------------------------------------------------------------------------------------

void rewindFlic(FlicAnimation& flic) {
    flic.current = 0;
    flic.position = 0;
    if (flic.file) dbfSeek(flic.file, flic.firstFrame, dbfFromStart);
}

// The next bytes of the file or of what was preloaded; false, and a message, when there are fewer.
bool takeBytes(FlicAnimation& flic, size_t size, std::span<const uint8_t>& bytes,
               const char* message) {
    if (flic.file) {
        auto& buffer = state->workBuffer;
        if (dbfLength(flic.file) - dbfTell(flic.file) >= int64_t(size)) {
            if (buffer.size() < size) buffer.resize(size);
            if (dbfRead(buffer.data(), 1, size, flic.file) == size) {
                bytes = std::span(buffer).first(size);
                return true;
            }
        }
        debugPrintString(message);
        return false;
    }
    if (flic.preloaded.empty())
        debugPrintString("No file in flicRead()\n");
    else if (flic.preloaded.size() - flic.position < size)
        debugPrintString("File read error, flicRead()\n");
    else {
        bytes = std::span(flic.preloaded).subspan(flic.position, size);
        flic.position += size;
        return true;
    }
    return false;
}

bool readFrame(FlicAnimation& flic) {
    constexpr const char* dataError = "Data read error, flicNextFrame()\n";
    std::span<const uint8_t> bytes;
    if (!takeBytes(flic, frameHeaderSize, bytes, "Header read error, flicNextFrame()\n"))
        return false;
    ByteReader header(bytes);
    const size_t size = header.u32le();
    header.skip(2);  // type
    const int chunks = header.u16le();
    if (size < frameHeaderSize || !takeBytes(flic, size - frameHeaderSize, bytes, dataError)) {
        debugPrintString(dataError);
        return false;
    }
    decodeChunks(flic, bytes, chunks);
    return true;
}

}  // namespace

int flicInit() {
    state->workBuffer.resize(usualFrameSize);
    return 0;
}

int flicShutdown() {
    state->workBuffer = {};
    return 0;
}

FlicPtr flicLoad(std::string_view name) {
    DbFilePtr file = fileOpen(mainResolvePath(name), "rb");
    if (!file) {
        logMissing("animation", mainResolvePath(name).text());
        return {};
    }
    std::array<uint8_t, fileHeaderSize> bytes;
    if (dbfRead(bytes.data(), bytes.size(), 1, file) != 1) {
        debugPrintString("Header read failed, flicLoad()\n");
        return {};
    }
    ByteReader header(bytes);
    FlicPtr flic(new FlicAnimation);
    header.seek(6);
    flic->frameCount = header.u16le();
    flic->frame.width = flic->frame.stride = header.u16le();
    flic->frame.height = header.u16le();
    header.seek(16);
    flic->speed = header.u32le();
    header.seek(80);
    flic->firstFrame = header.u32le();
    const auto [smaller, larger] = std::minmax(flic->frame.width, flic->frame.height);
    if (flic->frameCount == 0 || smaller == 0 || larger > longestSide) return {};

    flic->pixels.resize(size_t(flic->frame.width) * size_t(flic->frame.height));
    flic->frame.pixels = flic->pixels.data();
    flic->lastTime = now() - 1 - flic->speed;  // the first frame is due at once
    flic->file = std::move(file);
    rewindFlic(*flic);
    return flic;
}

void flicPreload(FlicAnimation* flic) {
    if (!flic) return;
    rewindFlic(*flic);
    if (!flic->file) return;
    const int64_t size = dbfLength(flic->file) - flic->firstFrame;
    if (size <= 0) return;
    std::vector<uint8_t> bytes((size_t(size)));
    if (dbfRead(bytes.data(), 1, bytes.size(), flic->file) != bytes.size()) {
        rewindFlic(*flic);
        return;
    }
    flic->preloaded = std::move(bytes);
    flic->file.reset();
}

void flicPreloadIfFits(FlicAnimation* flic, int64_t limit) {
    if (flic && flic->file && dbfLength(flic->file) <= limit) flicPreload(flic);
}

int flicClose(FlicAnimation* flic) {
    if (!flic) return flicNoAnimation;
    delete flic;
    return 0;
}

int flicFramesDue(FlicAnimation* flic) {
    if (!flic) return -1;
    const int64_t time = now();
    // A speed of 0 asks for a frame whenever one is taken.
    const int64_t due = flic->speed > 0 ? (time - flic->lastTime) / flic->speed : 1;
    if (due < 1) return -1;
    flic->lastTime = time;
    return int(std::min<int64_t>(due, mostFramesAtOnce));
}

int flicRead(FlicAnimation* flic, const FlicFrame& destination) {
    if (!flic) return flicNoAnimation;
    int due = flicFramesDue(flic);
    if (state->still) {
        if (flic->current != 0) return flicHeld;
        due = 1;
    }
    if (state->holder) return flicHeld;
    if (due < 1) return flicNotDue;

    for (; due > 0; --due) {
        if (flic->current == flic->frameCount) {
            // The callback may close the animation.
            const Ref<FlicAnimation> alive(flic);
            if (flic->ended) flic->ended(flic->frameCount, flic->flags);
            if (!alive) return flicNoAnimation;
            if (!(flic->flags & flicLoop)) return flicEnded;
            rewindFlic(*flic);
        }
        if (!readFrame(*flic)) return flicReadError;
        ++flic->current;
    }

    if (destination.pixels) {
        const auto copy = flic->flags & flicTransparent ? drawCopyTransparent : drawCopy;
        copy(flic->frame.pixels, std::min(flic->frame.width, destination.width),
             std::min(flic->frame.height, destination.height), flic->frame.stride,
             destination.pixels, destination.stride);
    }
    return flicOk;
}

const FlicFrame* flicGetFrame(const FlicAnimation* flic) { return flic ? &flic->frame : nullptr; }
const uint16_t* flicGetPalette(const FlicAnimation* flic) {
    return flic ? flic->colors.data() : nullptr;
}

void flicSetFlags(FlicAnimation* flic, int flags) {
    if (flic) flic->flags |= flags;
}
void flicClearFlags(FlicAnimation* flic, int flags) {
    if (flic) flic->flags &= ~flags;
}
int flicTestFlags(const FlicAnimation* flic, int flags) { return flic ? flic->flags & flags : 0; }
void flicSetEndCallback(FlicAnimation* flic, void (*callback)(int frames, int flags)) {
    if (flic) flic->ended = callback;
}

void flicSetHold(const void* holder) { state->holder = holder; }
void flicSingleStepOn() { state->still = true; }
void flicSingleStepOff() { state->still = false; }
