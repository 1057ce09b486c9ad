#include "engine3d/backbuffer.h"

#include "engine3d/bufferaccess.h"
#include "engine3d/library.h"
#include "engine3d/textureformat.h"
#include "Wbx/video.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstring>

namespace {

constexpr int movieFrameWidth = 640;

// Mixes two pixels, channel by channel, in 256ths of the first.
uint16_t mix(const PixelFormat& format, int first, int second, int share) {
    return format.make([&](int shift, int max) {
        const int a = first >> shift & max, b = second >> shift & max;
        return (a * share + b * (256 - share)) >> 8;
    });
}

// Walks the runs of a movie sprite and calls use(row, column, count, alpha) for each that shows;
// alpha is null for an opaque one. Damaged data ends the walk.
template <class Use>
void forEachMovieRun(std::span<const uint8_t> runs, int width, int rows, Use use) {
    size_t at = 0;
    for (int row = 0; row < rows; ++row) {
        for (int column = 0; column < width;) {
            if (at + 2 > runs.size()) return;
            const int header = runs[at] << 8 | runs[at + 1];
            at += 2;
            const int count = header & (header & 0x8000 ? 0x7FFF : 0x3FFF);
            if (count == 0) continue;
            if (header & 0x4000) {
                use(row, column, count, nullptr);
            } else if (!(header & 0x8000)) {
                if (at + static_cast<size_t>(count) > runs.size()) return;
                use(row, column, count, &runs[at]);
                at += static_cast<size_t>(count + (count & 1));
            }
            column += count;
        }
    }
}

struct MovieWindow {
    int firstColumn, firstRow, lastColumn, endRow;
};

bool drawMovieRuns(const uint8_t* pixels, int pitch, int width, int x, int y,
                   std::span<const uint8_t> runs, const MovieWindow& window) {
    const BufferAccess screen(lockColour);
    if (!screen) return false;
    const PixelFormat format = d3d_GetPixelFormat(screenFormat);
    forEachMovieRun(
        runs, width, window.endRow, [&](int row, int column, int count, const uint8_t* alpha) {
            if (row < window.firstRow) return;
            const int first = std::max(window.firstColumn - column, 0);
            const int end = std::min({count, window.lastColumn + 1 - column, width - column});
            const uint8_t* source = pixels + static_cast<ptrdiff_t>(pitch) * row + column;
            screen.span(x + column + first, y + row, end - first, [&](uint16_t& pixel, int i) {
                const uint16_t own = screenColor16[source[first + i]];
                pixel = alpha ? mix(format, pixel, own, alpha[first + i]) : own;
            });
        });
    return true;
}

// Adds the runs to what they meet, word by word.
template <class Combine>
void forEachRunWord(const RunRecord& record, Combine combine) {
    auto* const pixels = reinterpret_cast<std::byte*>(record.destination);
    constexpr ptrdiff_t wordSize = sizeof(uint32_t);
    const ptrdiff_t begin = record.bounds.data() - pixels;
    const ptrdiff_t end = begin + static_cast<ptrdiff_t>(record.bounds.size());
    ptrdiff_t to = 0;
    for (size_t at = 0; at < record.runs.size();) {
        const size_t count = record.runs[at++];
        if (count > record.runs.size() - at) return;
        for (size_t i = 0; i < count; ++i, to += wordSize) {
            if (!record.bounds.empty() && (to < begin || to + wordSize > end)) continue;
            uint32_t word;
            std::memcpy(&word, pixels + to, sizeof word);
            word = combine(word, record.runs[at + i]);
            std::memcpy(pixels + to, &word, sizeof word);
        }
        at += count;
        if (at >= record.runs.size()) return;
        const uint32_t skip = record.runs[at++];
        if (skip == runListEnd) return;
        to += skip;
    }
}

}  // namespace

bool d3d_Blit8To16(const uint8_t* pixels, int width, int height, int pitch, int x, int y) {
    const BufferAccess screen(lockColour);
    if (!screen) return false;
    for (int row = 0; row < height; ++row, pixels += pitch)
        screen.span(x, y + row, width, [&](uint16_t& pixel, int i) {
            if (pixels[i]) pixel = screenColor16[pixels[i]];
        });
    return true;
}

bool d3d_BlendColourByCoverage(const uint8_t* coverage, int width, int height, int pitch, int x,
                               int y, int colour) {
    const BufferAccess screen(lockColour);
    if (!screen) return false;
    const PixelFormat format = d3d_GetPixelFormat(screenFormat);
    const uint16_t own = screenColor16[static_cast<size_t>(colour & 0xFF)];
    for (int row = 0; row < height; ++row, coverage += pitch)
        screen.span(x, y + row, width, [&](uint16_t& pixel, int i) {
            if (coverage[i]) pixel = mix(format, own, pixel, std::min<int>(coverage[i], 16) * 16);
        });
    return true;
}

bool d3d_BlitRleAlpha(const uint8_t* pixels, int width, int rows, int pitch, int x, int y,
                      std::span<const uint8_t> runs) {
    return drawMovieRuns(pixels, pitch, width, x, y, runs, {0, 0, width - 1, rows});
}

bool d3d_BlitMovieSprite(const uint8_t* pixels, int width, int x, int y,
                         std::span<const uint8_t> runs, int firstColumn, int firstRow,
                         int lastColumn, int lastRow) {
    return drawMovieRuns(pixels, width, width, x, y, runs,
                         {firstColumn, firstRow, lastColumn, lastRow});
}

// --- Gamma --------------------------------------------------------------------------------------

double d3d_GetGamma() {
    RendererCaps caps;
    d3d_GetSurfaces(caps);
    if (!caps.frontBuffer) return -2;
    std::array<uint16_t, 768> ramp{};
    if (caps.frontBuffer->GetDeviceGammaRamp(ramp) < 0 || ramp[0] == 0) return -4;
    return std::exp(std::log(static_cast<double>(ramp[128]) / ramp[0]) / 128);
}

bool d3d_SetGamma(double ratio) {
    RendererCaps caps;
    d3d_GetSurfaces(caps);
    if (!caps.frontBuffer || !(ratio > 0)) return false;
    // Full brightness at the top, and each level the ratio's part of the one above it.
    std::array<uint16_t, 768> ramp{};
    double value = 65535;
    for (size_t level = 256; level-- > 0; value /= ratio)
        for (size_t channel = 0; channel < 3; ++channel)
            ramp[channel * 256 + level] =
                static_cast<uint16_t>(std::clamp(std::round(value), 0.0, 65535.0));
    return caps.frontBuffer->SetDeviceGammaRamp(ramp) >= 0;
}

// --- Particles ----------------------------------------------------------------------------------

void runsAddHalf(const RunRecord& record) {
    forEachRunWord(record, [&](uint32_t there, uint32_t source) {
        return (there >> 1 & record.mask) + source;
    });
}

void runsAddSaturate(const RunRecord& record) {
    forEachRunWord(record,
                   [](uint32_t there, uint32_t source) { return there | (there + source); });
}

void runsAndDiff(const RunRecord& record) {
    forEachRunWord(record,
                   [](uint32_t there, uint32_t source) { return there & (there - source); });
}

// --- Spans --------------------------------------------------------------------------------------

void blitScaledSpan640(uint16_t* destination, int width, int rows, int32_t sourceX, int32_t sourceY,
                       int32_t stepX, int32_t stepY) {
    const std::span<const uint16_t> pixels = objectLibServices().movieFrameBuffer();
    const int pitch = d3d_BackBuffer().colourPitch;
    for (int row = 0; row < rows; ++row, sourceY += stepY) {
        const auto start = static_cast<ptrdiff_t>(sourceY >> 16) * movieFrameWidth;
        for (int i = 0; i < width; ++i) {
            const ptrdiff_t at = start + ((sourceX + int64_t{stepX} * i) >> 16);
            if (at >= 0 && static_cast<size_t>(at) < pixels.size())
                destination[i] = pixels[static_cast<size_t>(at)];
        }
        destination =
            reinterpret_cast<uint16_t*>(reinterpret_cast<std::byte*>(destination) + pitch);
    }
}
