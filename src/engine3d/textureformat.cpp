#include "engine3d/textureformat.h"

#include "base/state.h"
#include "base/text.h"
#include "engine3d/renderer.h"
#include "Wbx/video.h"

#include <algorithm>
#include <array>
#include <bit>

namespace {

constexpr int formatSlotCount = 5;
constexpr int mostFormats = 32;

struct Formats {
    std::array<TextureFormat, formatSlotCount> slots;
    std::array<bool, formatSlotCount> found{};
    int count = 0;
};
ProgramState<Formats> formats;

bool hasBits(const TextureFormat& format, int red, int green, int blue, int alpha) {
    return format.red.bits == red && format.green.bits == green && format.blue.bits == blue &&
           format.alpha.bits == alpha;
}

PixelFormat pixelFormat(const TextureChannel& red, const TextureChannel& green,
                        const TextureChannel& blue, const TextureChannel& alpha) {
    return {red.shift,  red.max,  green.shift, green.max,
            blue.shift, blue.max, alpha.shift, alpha.max};
}

}  // namespace

TextureChannel::TextureChannel(uint32_t mask)
    : bits(std::popcount(mask)),
      shift(mask ? std::countr_zero(mask) : 0),
      max(static_cast<int>(mask >> shift)) {}

void d3d_ResetTextureFormats() { *formats = {}; }
int d3d_TextureFormatCount() { return formats->count; }
bool d3d_HasTextureFormat(int slot) {
    return slot >= 0 && slot < formatSlotCount && formats->found[static_cast<size_t>(slot)];
}

bool d3d_EnumTextureFormatCallback(const DDSURFACEDESC& offered) {
    const DDPIXELFORMAT& pixel = offered.pixelFormat;
    d3d_Tell(textFormat("Contemplating %x:  %x, %x, %x, %x:\n", pixel.flags, pixel.redMask,
                        pixel.greenMask, pixel.blueMask, pixel.alphaMask));
    TextureFormat format;
    format.desc = offered;
    if (pixel.flags & DDPF_PALETTEINDEXED8) {
        format.paletteSize = 256;
        d3d_Tell("Palette 256\n");
    } else if (pixel.flags & DDPF_PALETTEINDEXED4) {
        format.paletteSize = 16;
        d3d_Tell("Palette 16\n");
    } else if (pixel.flags & 0x800) {  // one bit for each texel
        format.paletteSize = 2;
        d3d_Tell("Monochromatic format.\n");
    } else {
        format.red = TextureChannel(pixel.redMask);
        format.green = TextureChannel(pixel.greenMask);
        format.blue = TextureChannel(pixel.blueMask);
        const int red = format.red.bits, green = format.green.bits, blue = format.blue.bits;
        if (pixel.flags & DDPF_ALPHAPIXELS) {
            format.alpha = TextureChannel(pixel.alphaMask);
            d3d_Tell(textFormat("%2u-bit True color RGBA %d%d%d%d\n", pixel.bitCount, red, green,
                                blue, format.alpha.bits));
        } else {
            d3d_Tell(
                textFormat("%2u-bit True color RGB  %d%d%d\n", pixel.bitCount, red, green, blue));
        }
    }
    const auto take = [&](size_t slot) {
        formats->slots[slot] = format;
        formats->found[slot] = true;
    };
    if (!formats->found[0] && format.red.bits == 5 && format.blue.bits == 5) take(0);
    if (hasBits(format, 5, 5, 5, 1)) take(1);
    if (hasBits(format, 4, 4, 4, 4)) {
        if (!formats->found[1]) take(1);
        take(2);
        take(3);
        take(4);
    }
    d3d_Tell(textFormat("Format %x, %x, %x, %x:\n<%x %x>, <%x %x>, <%x %x>, <%x %x>.\n",
                        format.red.bits, format.green.bits, format.blue.bits, format.alpha.bits,
                        format.red.shift, format.red.scale(), format.green.shift,
                        format.green.scale(), format.blue.shift, format.blue.scale(),
                        format.alpha.shift, format.alpha.scale()));
    return ++formats->count < mostFormats;
}

const TextureFormat& d3d_GetTextureFormat(int formatIndex) {
    return formats->slots[static_cast<size_t>(std::clamp(formatIndex, 0, formatSlotCount - 1))];
}

PixelFormat d3d_GetPixelFormat(int format) {
    if (format == screenFormat) {
        const auto masks = screenPixelFormat;
        // Before there is a screen its colours are those that every 16-bit mode has.
        if (!masks.redMask) return {11, 31, 5, 63, 0, 31, 0, 0};
        return pixelFormat(TextureChannel(masks.redMask), TextureChannel(masks.greenMask),
                           TextureChannel(masks.blueMask), {});
    }
    const TextureFormat& found = d3d_GetTextureFormat(format);
    return pixelFormat(found.red, found.green, found.blue, found.alpha);
}

uint16_t d3d_MakeColour(float red, float green, float blue) {
    const PixelFormat format = d3d_GetPixelFormat(screenFormat);
    const auto channel = [](float value, int max, int shift) {
        return static_cast<int>(std::clamp(value, 0.0f, 1.0f) * static_cast<float>(max)) << shift;
    };
    return static_cast<uint16_t>(channel(red, format.redMax, format.redShift) |
                                 channel(green, format.greenMax, format.greenShift) |
                                 channel(blue, format.blueMax, format.blueShift));
}

void d3d_UnpackColour(uint32_t pixel, int format, int& red, int& green, int& blue) {
    const PixelFormat f = d3d_GetPixelFormat(format);
    const auto channel = [pixel](int shift, int max) {
        return max ? (static_cast<int>(pixel >> shift) & max) * 255 / max : 0;
    };
    red = channel(f.redShift, f.redMax);
    green = channel(f.greenShift, f.greenMax);
    blue = channel(f.blueShift, f.blueMax);
}
