// The device's texture formats, and the pixels of any 16-bit format.
//
// While a device enumerates its formats, they are sorted into five slots. A texture's format index
// selects one: 0 opaque, 1 a single bit of alpha, 2 and above four bits.
#pragma once

#include "platform/directdraw.h"

#include <cstdint>

struct TextureChannel {
    int bits = 0, shift = 0, max = 0;

    TextureChannel() = default;
    explicit TextureChannel(uint32_t mask);
    int scale() const { return max ? 255 / max : 1; }
};

struct TextureFormat {
    DDSURFACEDESC desc;
    TextureChannel red, green, blue, alpha;
    int paletteSize = 0;
};

void d3d_ResetTextureFormats();
// False when no further format is wanted.
bool d3d_EnumTextureFormatCallback(const DDSURFACEDESC& offered);
int d3d_TextureFormatCount();
bool d3d_HasTextureFormat(int slot);  // 0..4
const TextureFormat& d3d_GetTextureFormat(int formatIndex);

struct PixelFormat {
    int redShift = 0, redMax = 0;
    int greenShift = 0, greenMax = 0;
    int blueShift = 0, blueMax = 0;
    int alphaShift = 0, alphaMax = 0;

    // A pixel of which each channel is value(shift, max), 0 to max.
    template <class Value>
    uint16_t make(Value value) const {
        return static_cast<uint16_t>(
            value(redShift, redMax) << redShift | value(greenShift, greenMax) << greenShift |
            value(blueShift, blueMax) << blueShift | value(alphaShift, alphaMax) << alphaShift);
    }
};

constexpr int screenFormat = -1;
PixelFormat d3d_GetPixelFormat(int format);                   // the screen's, or that of slot 0..4
uint16_t d3d_MakeColour(float red, float green, float blue);  // 0..1 each, as a screen pixel
void d3d_UnpackColour(uint32_t pixel, int format, int& red, int& green, int& blue);  // 0..255
