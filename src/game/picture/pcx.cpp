#include "game/picture/pcx.h"

#include "base/reader.h"
#include "game/core/debug.h"
#include "game/core/files.h"

#include <algorithm>

namespace {

constexpr size_t paletteSize = 768;
constexpr uint8_t paletteMark = 12;
constexpr uint8_t runMark = 0xC0;

struct PcxHeader {
    int version, bits, planes;
    int width, height;
    size_t lineSize;
};

PcxHeader readHeader(ByteReader& file) {
    PcxHeader header{};
    file.skip(1);  // manufacturer
    header.version = file.u8();
    file.skip(1);  // encoding
    header.bits = file.u8();
    const int left = file.u16le(), top = file.u16le(), right = file.u16le(), bottom = file.u16le();
    header.width = right - left + 1;
    header.height = bottom - top + 1;
    file.skip(2 * 2 + 48 + 1);  // resolutions, the palette of 16 colours, a reserved byte
    header.planes = file.u8();
    header.lineSize = file.u16le();
    file.skip(3 * 2 + 54);  // kind of palette, screen size, filler
    return header;
}

// A run may go on in the next line. Lines can be longer than the picture is wide.
void decode(ByteReader& file, const PcxHeader& header, std::vector<uint8_t>& pixels) {
    const auto width = size_t(header.width);
    const size_t total = header.lineSize * size_t(header.height);
    size_t at = 0;
    while (at < total && !file.atEnd()) {
        uint8_t value = file.u8();
        size_t count = 1;
        if ((value & runMark) == runMark) {
            count = value & ~runMark;
            value = file.u8();
        }
        for (const size_t end = std::min(at + count, total); at < end; ++at) {
            const size_t column = at % header.lineSize;
            if (column < width) pixels[at / header.lineSize * width + column] = value;
        }
    }
}

}  // namespace

Image pcxRead8(const GamePath& path, ImagePalette& palette) {
    const auto bytes = fileLoadWhole(path);
    if (!bytes) return {};
    ByteReader file(*bytes);
    const PcxHeader header = readHeader(file);
    if (header.bits != 8) debugPrint("*** Warning *** %s is not an 8bpp pcx file.\n", path.c_str());
    if (file.failed() || header.width < 1 || header.height < 1 || header.lineSize == 0 ||
        header.planes != 1)
        return {};

    // Two bytes make 63 pixels at most: a size beyond that is damage, and no reason to take memory.
    Image image;
    image.width = header.width;
    image.height = header.height;
    const size_t size = size_t(header.width) * size_t(header.height);
    if (size / 32 > file.remaining()) return {};
    image.pixels.resize(size);
    decode(file, header, image.pixels);

    palette.fill(255);
    const std::span<const uint8_t> tail = *bytes;
    if (header.version == 5 && tail.size() > paletteSize &&
        tail[tail.size() - paletteSize - 1] == paletteMark)
        std::ranges::copy(tail.last(paletteSize), palette.begin());
    return image;
}

RgbImage imagePcxToRgb(const GamePath& path) {
    ImagePalette palette;
    const Image indexed = pcxRead8(path, palette);
    RgbImage image{indexed.width, indexed.height, {}};
    image.pixels.reserve(indexed.pixels.size() * 3);
    for (const uint8_t pixel : indexed.pixels) {
        const auto entry = palette.begin() + pixel * 3;
        image.pixels.insert(image.pixels.end(), entry, entry + 3);
    }
    return image;
}
