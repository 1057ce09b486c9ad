// Pictures from files: 8-bit ones for windows and screens, and 16-bit ones for textures.
//
// The file's extension picks the reader: PCX, BMP, or a loader that someone installed for the
// others. Names given as text are mapped to their folder first, a GamePath is taken as it is.
#pragma once

#include "engine3d/library.h"
#include "game/core/paths.h"

#include <array>
#include <cstdint>
#include <functional>
#include <span>
#include <string_view>
#include <vector>

using ImagePalette = std::array<uint8_t, 768>;  // 256 entries of red, green, blue, 0 to 255 each

// Palette indices, row after row from the top. A BMP file has 16-bit texture pixels beside them.
using Image = ObjectImage;

Image imageLoad(std::string_view name);
Image imageLoad(const GamePath& path);
// The same, with the pixels turned into those of the game's palette.
Image imageLoadRemapped(std::string_view name);
Image imageLoadRemapped(const GamePath& path);
// Texture pixels; the grey levels of the alpha picture become the alpha. Its name may be empty.
Image imageLoadWithAlpha(std::string_view colorName, std::string_view alphaName, bool forceAlpha);

// The palette of the picture that was loaded last.
const ImagePalette& imageGetPalette();
// Null when the picture can't be loaded.
const ImagePalette* imageLoadPalette(std::string_view name);

// Turns palette indices into those of the nearest colours in the colour tables. 0 stays.
void imageRemapToPalette(std::span<uint8_t> pixels, std::span<const uint8_t, 768> palette);
void imageRemapToPalette6(std::span<uint8_t> pixels, std::span<const uint8_t, 768> palette);

// Keeps the rows and columns up to the first pixel of colour 0.
void imageTrimToContent(Image& image);

void imageSetNameHook(std::function<GamePath(std::string_view name)>);
// For extensions other than pcx and bmp. The loader fills in the picture's palette.
void imageSetLoader(std::function<Image(const GamePath& path, ImagePalette& palette)>);

// Red, green and blue of each pixel, row after row from the top.
struct RgbImage {
    int width = 0, height = 0;
    std::vector<uint8_t> pixels;

    explicit operator bool() const { return !pixels.empty(); }
};

// Packs a picture, with an alpha picture of the same size or none, into texture pixels. A format
// of 0 leaves the choice to the alpha levels that occur.
Image imageRgbToIndexed(const RgbImage& color, const RgbImage& alpha, int format, bool forceAlpha);
