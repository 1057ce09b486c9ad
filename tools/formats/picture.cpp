#include "tools/formats/picture.h"

namespace make {

Bytes packPcx(const Picture& picture, const Palette& palette) {
    constexpr uint32_t version5 = 5, runLengths = 1, bits = 8, paletteFollows = 12;
    const int lineBytes = picture.width + (picture.width & 1);

    ByteWriter pen;
    pen.u8(10);
    pen.u8(version5);
    pen.u8(runLengths);
    pen.u8(bits);
    pen.u16le(0);
    pen.u16le(0);
    pen.u16le(static_cast<uint32_t>(picture.width - 1));
    pen.u16le(static_cast<uint32_t>(picture.height - 1));
    pen.u16le(72);
    pen.u16le(72);
    pen.zeros(48 + 1);
    pen.u8(1);
    pen.u16le(static_cast<uint32_t>(lineBytes));
    pen.u16le(1);
    pen.zeros(4 + 54);

    for (int y = 0; y < picture.height; y++) {
        const auto pixel = [&](int x) { return x < picture.width ? picture.at(x, y) : uint8_t{0}; };
        for (int x = 0; x < lineBytes;) {
            const uint8_t value = pixel(x);
            uint32_t run = 1;
            while (run < 63 && x + static_cast<int>(run) < lineBytes &&
                   pixel(x + static_cast<int>(run)) == value) {
                run++;
            }
            if (run > 1 || value >= 0xC0) pen.u8(0xC0 | run);
            pen.u8(value);
            x += static_cast<int>(run);
        }
    }

    pen.u8(paletteFollows);
    for (const Colour c : palette) putColour(pen, c);
    return std::move(pen.data);
}

Bytes packBmp(const Photo& photo) {
    const auto width = static_cast<uint32_t>(photo.width),
               height = static_cast<uint32_t>(photo.height);
    const uint32_t padding = width % 4;  // a row fills whole words
    const uint32_t size = (3 * width + padding) * height;

    ByteWriter pen;
    pen.u16le('B' | 'M' << 8);
    pen.u32le(54 + size);
    pen.u32le(0);
    pen.u32le(54);
    pen.u32le(40);
    pen.u32le(width);
    pen.u32le(height);
    pen.u16le(1);
    pen.u16le(24);
    pen.u32le(0);
    pen.u32le(size);
    pen.zeros(16);
    for (int y = photo.height - 1; y >= 0; y--) {
        for (int x = 0; x < photo.width; x++) {
            const Colour c = photo.pixels[static_cast<size_t>(y) * width + static_cast<size_t>(x)];
            putColour(pen, {c.b, c.g, c.r});
        }
        pen.zeros(padding);
    }
    return std::move(pen.data);
}

}  // namespace make
