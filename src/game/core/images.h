// Pictures from files: 8-bit ones for windows and screens, and textures with or without alpha.
//
// The file's extension picks the reader: PCX, BMP, or a loader that someone installed for the
// others. Names given as text are mapped to their folder first, a GamePath is taken as it is.
#pragma once

#include "game/core/paths.h"

#include <array>
#include <cstdint>
#include <functional>
#include <span>
#include <string_view>
#include <vector>

using ImagePalette = std::array<uint8_t, 768>;  // 256 entries of red, green, blue, 0 to 255 each

// Palette indices, row after row from the top. Without pixels there is no picture.
struct Image {
    int width = 0, height = 0;
    std::vector<uint8_t> pixels;

    explicit operator bool() const { return !pixels.empty(); }
};

// The same with three bytes a pixel: red, green, blue.
struct RgbImage {
    int width = 0, height = 0;
    std::vector<uint8_t> pixels;

    explicit operator bool() const { return !pixels.empty(); }
};

// 16-bit pixels in one of the renderer's texture formats.
struct TextureImage {
    int width = 0, height = 0;
    int format = 0;  // 0 without alpha, 1 with alpha on or off, 4 with levels of it
    std::vector<uint16_t> pixels;

    explicit operator bool() const { return !pixels.empty(); }
};

Image imageLoad(std::string_view name);
Image imageLoad(const GamePath& path);
// The same, with the pixels turned into those of the game's palette.
Image imageLoadRemapped(std::string_view name);
Image imageLoadRemapped(const GamePath& path);
// The alpha picture's grey levels become the alpha; its name may be empty.
TextureImage imageLoadWithAlpha(std::string_view colorName, std::string_view alphaName,
                                bool forceAlpha);

// The palette of the 8-bit picture that was loaded last.
const ImagePalette& imageGetPalette();
// Null when the picture can't be loaded.
const ImagePalette* imageLoadPalette(std::string_view name);

// Turns palette indices into those of the colours nearest to them in the colour tables. 0 stays.
void imageRemapToPalette(std::span<uint8_t> pixels, std::span<const uint8_t, 768> palette);
void imageRemapToPalette6(std::span<uint8_t> pixels, std::span<const uint8_t, 768> palette);

void imageSetNameHook(std::function<GamePath(std::string_view name)>);
// For extensions other than pcx and bmp.
void imageSetLoader(std::function<Image(const GamePath& path, ImagePalette& palette)>);

// --- The readers -------------------------------------------------------------------------------

Image pcxRead8(const GamePath& path, ImagePalette& palette);
RgbImage imagePcxToRgb(const GamePath& path);
RgbImage bmpRead(const GamePath& path);

// A channel of a 16-bit surface: its bits after the shift.
struct BmpChannel {
    uint32_t mask;
    int shift;
};
// Writes a 16-bit surface, top row first, as a 24-bit file. 1, or 0 when that fails.
[[nodiscard]] int bmpWrite(std::string_view name, int width, int height, int pitch,
                           const uint8_t* pixels, BmpChannel red, BmpChannel green,
                           BmpChannel blue);

// Packs a picture, and an alpha picture of the same size or none, into texture pixels. The format
// is chosen by the alpha levels when `format` is 0.
TextureImage imageRgbToIndexed(const RgbImage& color, const RgbImage& alpha, int format,
                               bool forceAlpha);
