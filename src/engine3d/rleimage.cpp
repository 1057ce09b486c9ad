#include "engine3d/rleimage.h"

#include "base/state.h"
#include "engine3d/bufferaccess.h"
#include "engine3d/rleruns.h"
#include "engine3d/textureformat.h"
#include "Wbx/color.h"
#include "Wbx/video.h"

#include <array>
#include <cstring>

namespace {

// Calls draw(pixel, value) for every opaque pixel that lies on the screen.
template <class Draw>
bool drawOnScreen(const RleImage& image, int x, int y, int lockMode, Draw draw) {
    const BufferAccess screen(lockMode);
    if (!screen) return false;
    forEachRun(image, [&](int left, int row, int count, const uint8_t* pixels) {
        screen.span(x + left, y + row, count,
                    [&](uint16_t& pixel, int i) { draw(pixel, pixels[i]); });
    });
    return true;
}

// The colour at half of the pixel's value as level: 255 is nearly the colour itself.
uint8_t shaded(int colour, uint8_t pixel) {
    return colorTables().intensity[static_cast<size_t>(colour & 0xFF) * 256 + pixel / 2];
}

void putColour(uint16_t& pixel, uint8_t index) { pixel = screenColor16[index]; }

struct CoverageTables {
    std::array<uint16_t, 65536> shade{};
    std::array<uint16_t, 8> mask{};
    bool built = false;
};
ProgramState<CoverageTables> coverage;

void buildCoverageTables() {
    if (coverage->built) return;
    coverage->built = true;
    const PixelFormat f = d3d_GetPixelFormat(screenFormat);
    const int shifts[] = {f.redShift, f.greenShift, f.blueShift};
    for (int k = 0; k < 8; ++k)
        for (int channel = 0; channel < 3; ++channel)
            if (k & (4 >> channel))
                coverage->mask[static_cast<size_t>(k)] |=
                    static_cast<uint16_t>(1 << shifts[channel]);
    for (int value = 0; value < 65536; ++value) {
        int step = 0;
        for (const int shift : shifts) step = step << 1 | (value >> shift & 1);
        coverage->shade[static_cast<size_t>(value)] = f.make(
            [&](int shift, int max) { return (value >> shift & max & ~1) * (7 - step) / 8; });
    }
}

}  // namespace

std::span<const uint16_t, 65536> d3d_GetLowBitShadeTable() {
    buildCoverageTables();
    return coverage->shade;
}

std::span<const uint16_t, 8> d3d_GetLowBitMaskTable() {
    buildCoverageTables();
    return coverage->mask;
}

RleImage imageEncodeRle(const uint8_t* pixels, int width, int height) {
    if (!pixels || width <= 0 || height <= 0) return {};
    RleImage image{width, height, {}};
    const auto putCount = [&](uint32_t word) {
        const auto* bytes = reinterpret_cast<const uint8_t*>(&word);
        image.data.insert(image.data.end(), bytes, bytes + 4);
    };
    for (int y = 0; y < height; ++y, pixels += width) {
        for (int x = 0, end; x < width; x = end) {
            const bool opaque = pixels[x] != 0;
            for (end = x + 1; end < width && (pixels[end] != 0) == opaque;) ++end;
            const auto count = static_cast<uint32_t>(end - x);
            putCount(opaque ? count : count | transparentRun);
            if (!opaque) continue;
            image.data.insert(image.data.end(), pixels + x, pixels + end);
            image.data.resize((image.data.size() + 3) & ~size_t{3});
        }
    }
    return image;
}

int imageRleGetPixel(const RleImage& image, int x, int y) {
    if (x < 0 || y < 0 || x >= image.width || y >= image.height) return 0;
    int found = 0;
    forEachRun(image, [&](int left, int row, int count, const uint8_t* pixels) {
        if (row == y && x >= left && x < left + count) found = pixels[x - left];
    });
    return found;
}

void imageRleDraw8(const RleImage& image, uint8_t* buffer, int pitch, ImageBounds bounds) {
    forEachRun(image, [&](int x, int y, int count, const uint8_t* pixels) {
        if (x >= bounds.width || y >= bounds.height) return;
        std::copy_n(pixels, std::min(count, bounds.width - x),
                    buffer + static_cast<ptrdiff_t>(pitch) * y + x);
    });
}

void imageRleFill8(const RleImage& image, uint8_t* buffer, int pitch, ImageBounds bounds) {
    forEachRun(image, [&](int x, int y, int count, const uint8_t*) {
        if (x >= bounds.width || y >= bounds.height) return;
        std::fill_n(buffer + static_cast<ptrdiff_t>(pitch) * y + x,
                    std::min(count, bounds.width - x), colorRgb15ToIndex(0));
    });
}

void blitRleShaded8(const RleImage& image, uint8_t* buffer, int pitch, int colour) {
    forEachRun(image, [&](int x, int y, int count, const uint8_t* pixels) {
        uint8_t* out = buffer + static_cast<ptrdiff_t>(pitch) * y + x;
        for (int i = 0; i < count; ++i) out[i] = shaded(colour, pixels[i]);
    });
}

void blitShaded8(const uint8_t* pixels, int width, int height, uint8_t* buffer, int pitch,
                 int colour) {
    for (int y = 0; y < height; ++y, pixels += width, buffer += pitch)
        for (int x = 0; x < width; ++x) buffer[x] = shaded(colour, pixels[x]);
}

bool blitRleToBackBuffer(const RleImage& image, int x, int y) {
    return drawOnScreen(image, x, y, lockColour, putColour);
}
bool blitRleToBackBufferEx(const RleImage& image, int x, int y) {
    return drawOnScreen(image, x, y, lockFrontBuffer, putColour);
}

bool blitRleShadedToBackBuffer(const RleImage& image, int x, int y, int colour) {
    return drawOnScreen(image, x, y, lockColour, [colour](uint16_t& pixel, uint8_t value) {
        pixel = screenColor16[shaded(colour, value)];
    });
}

bool blitRlePaletteToBackBuffer(const RleImage& image, int x, int y,
                                std::span<const uint32_t, 256> palette) {
    return drawOnScreen(image, x, y, lockColour, [&](uint16_t& pixel, uint8_t value) {
        pixel = static_cast<uint16_t>(palette[value]);
    });
}

bool blitRleCoverageToBackBuffer(const RleImage& image, int x, int y, int colour, float intensity) {
    const auto shade = d3d_GetLowBitShadeTable();
    const auto mask = d3d_GetLowBitMaskTable();
    const PixelFormat f = d3d_GetPixelFormat(screenFormat);
    const int value = screenColor16[static_cast<size_t>(colour & 0xFF)];
    std::array<uint16_t, 8> share{};  // step / 8 of the colour
    for (int step = 0; step < 8; ++step)
        share[static_cast<size_t>(step)] =
            f.make([&](int shift, int max) { return (value >> shift & max) * step / 8; });
    const float scale = std::clamp(intensity, 0.0f, 1.0f) / 32;
    return drawOnScreen(image, x, y, lockColour, [&](uint16_t& pixel, uint8_t covered) {
        const auto step = static_cast<size_t>(static_cast<float>(covered) * scale);
        pixel = static_cast<uint16_t>(shade[(pixel & ~mask[7]) | mask[step]] + share[step]);
    });
}

bool blitImageToBackBuffer(const uint8_t* pixels, std::span<const uint16_t, 256> palette, int width,
                           int height, int x, int y) {
    const BufferAccess screen(lockFrontBuffer);
    if (!screen) return false;
    for (int row = 0; row < height; ++row, pixels += width)
        screen.span(x, y + row, width, [&](uint16_t& pixel, int i) { pixel = palette[pixels[i]]; });
    return true;
}
