#include "game/picture/images.h"

#include "base/log.h"
#include "base/state.h"
#include "base/text.h"
#include "engine3d/texture.h"
#include "engine3d/texturecache.h"
#include "game/core/debug.h"
#include "game/core/files.h"
#include "game/picture/bmp.h"
#include "game/picture/pcx.h"
#include "Wbx/color.h"

#include <algorithm>

namespace {

struct ImageState {
    std::function<GamePath(std::string_view)> mapName = [](std::string_view name) {
        return GamePath(std::string(name));
    };
    std::function<Image(const GamePath&, ImagePalette&)> loader;
    ImagePalette palette{};
};
ProgramState<ImageState> state;

constexpr int opaqueFormat = 0, bitAlphaFormat = 1, levelAlphaFormat = 4;

RgbImage loadRgb(std::string_view name) {
    if (name.empty()) return {};
    const GamePath path = state->mapName(name);
    if (textEndsNoCase(path, ".pcx")) return imagePcxToRgb(path);
    if (textEndsNoCase(path, ".bmp")) return bmpRead(path);
    return {};
}

// A picture in true colours, for textures as well as for windows.
Image loadBmp(const GamePath& path) {
    const RgbImage rgb = bmpRead(path);
    if (!rgb) return {};
    Image image = imageRgbToIndexed(rgb, {}, opaqueFormat, false);
    image.pixels.resize(image.texels.size());
    for (size_t i = 0; i < image.pixels.size(); ++i) {
        const uint8_t* color = &rgb.pixels[i * 3];
        image.pixels[i] =
            colorRgb15ToIndex(color[0] >> 3 << 10 | color[1] >> 3 << 5 | color[2] >> 3);
    }
    std::ranges::transform(colorGetTablePalette(), state->palette.begin(),
                           [](uint8_t value) { return uint8_t(value * 4); });
    return image;
}

Image loadByKind(const GamePath& path) {
    if (textEndsNoCase(path, ".pcx")) return pcxRead8(path, state->palette);
    if (textEndsNoCase(path, ".bmp")) return loadBmp(path);
    return state->loader ? state->loader(path, state->palette) : Image();
}

// Why the game has to do without a picture.
void tellUnread(const GamePath& path) {
    if (!fileExists(path)) return logMissing("picture", path.text());
    logDataFault(path.text(), 0, {},
                 textEndsNoCase(path, ".bmp")
                     ? "this is no uncompressed BMP picture of 24 bits with a header of 40 bytes"
                     : "this is no PCX picture of 256 colours");
}

// Each component of a palette entry, shifted right, gives five bits of the colour to look for.
void remap(std::span<uint8_t> pixels, std::span<const uint8_t, 768> palette, int shift) {
    std::array<uint8_t, 256> map{};
    for (size_t i = 1; i < map.size(); ++i) {
        const uint8_t* entry = &palette[i * 3];
        map[i] = colorRgb15ToIndex((entry[0] >> shift & 31) << 10 | (entry[1] >> shift & 31) << 5 |
                                   (entry[2] >> shift & 31));
    }
    for (uint8_t& pixel : pixels) pixel = map[pixel];
}

}  // namespace

Image imageLoad(std::string_view name) { return imageLoad(state->mapName(name)); }

Image imageLoad(const GamePath& path) {
    Image image = loadByKind(path);
    if (!image && !path.text().empty()) tellUnread(path);
    return image;
}

Image imageLoadRemapped(std::string_view name) { return imageLoadRemapped(state->mapName(name)); }

Image imageLoadRemapped(const GamePath& path) {
    Image image = imageLoad(path);
    if (image.texels.empty()) imageRemapToPalette(image.pixels, state->palette);
    return image;
}

Image imageLoadWithAlpha(std::string_view colorName, std::string_view alphaName, bool forceAlpha) {
    const RgbImage color = loadRgb(colorName), alpha = loadRgb(alphaName);
    if (!color) {
        if (!colorName.empty()) tellUnread(state->mapName(colorName));
        return {};
    }
    if (!alpha && !alphaName.empty()) tellUnread(state->mapName(alphaName));
    if (alpha && (alpha.width != color.width || alpha.height != color.height)) {
        debugPrintLevel(2, "Alpha channel / color channel size mismatch.\n");
        debugPrintLevel(2, "(%s and %s).\n", std::string(colorName).c_str(),
                        std::string(alphaName).c_str());
        return {};
    }
    Image image =
        imageRgbToIndexed(color, alpha, forceAlpha ? levelAlphaFormat : opaqueFormat, forceAlpha);
    return image;
}

const ImagePalette& imageGetPalette() { return state->palette; }

const ImagePalette* imageLoadPalette(std::string_view name) {
    return imageLoad(name) ? &state->palette : nullptr;
}

void imageRemapToPalette(std::span<uint8_t> pixels, std::span<const uint8_t, 768> palette) {
    remap(pixels, palette, 3);
}
void imageRemapToPalette6(std::span<uint8_t> pixels, std::span<const uint8_t, 768> palette) {
    remap(pixels, palette, 1);
}

void imageTrimToContent(Image& image) {
    const auto rowSize = size_t(image.width);
    auto out = image.pixels.begin();
    int width = 0, height = 0;
    for (; height < image.height; ++height) {
        const auto row = image.pixels.begin() + ptrdiff_t(size_t(height) * rowSize);
        if (*row == 0) break;
        const auto end = std::find(row, row + image.width, 0);
        width = int(end - row);
        out = std::copy(row, end, out);
    }
    image.pixels.erase(out, image.pixels.end());
    image.width = width;
    image.height = height;
}

void imageSetNameHook(std::function<GamePath(std::string_view)> hook) {
    state->mapName = std::move(hook);
}
void imageSetLoader(std::function<Image(const GamePath&, ImagePalette&)> loader) {
    state->loader = std::move(loader);
}

Image imageRgbToIndexed(const RgbImage& color, const RgbImage& alpha, int format, bool forceAlpha) {
    Image image;
    if (!color) return image;
    const size_t count = color.pixels.size() / 3;

    std::vector<uint8_t> levels(alpha ? count : 0);
    for (size_t i = 0; i < levels.size(); ++i) {
        const uint8_t* pixel = &alpha.pixels[i * 3];
        levels[i] = uint8_t((11 * pixel[0] + 30 * pixel[1] + 59 * pixel[2]) / 100);
    }
    const auto isBetween = [](uint8_t level) { return level > 15 && level < 240; };
    if (!alpha)
        format = opaqueFormat;
    else if (format == 0)
        format = std::ranges::any_of(levels, isBetween) ? levelAlphaFormat : bitAlphaFormat;
    if (forceAlpha) format = levelAlphaFormat;

    const PixelFormat packing = d3d_GetPixelFormat(format);
    const auto pack = [](uint8_t value, int shift, int most) {
        return value * most / 255 << shift;
    };
    image.width = color.width;
    image.height = color.height;
    image.formatIndex = format;
    image.texels.resize(count);
    for (size_t i = 0; i < count; ++i) {
        const uint8_t* pixel = &color.pixels[i * 3];
        int texel = pack(pixel[0], packing.redShift, packing.redMax) |
                    pack(pixel[1], packing.greenShift, packing.greenMax) |
                    pack(pixel[2], packing.blueShift, packing.blueMax);
        if (alpha) texel |= pack(levels[i], packing.alphaShift, packing.alphaMax);
        if (forceAlpha) texel |= 0x8000;
        image.texels[i] = uint16_t(texel);
    }
    return image;
}
