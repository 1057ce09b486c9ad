#include "Wbx/scheme.h"

#include "base/reader.h"
#include "base/state.h"
#include "base/text.h"
#include "Wbx/color.h"
#include "Wbx/database.h"

#include <algorithm>
#include <array>
#include <sstream>

namespace {

constexpr std::array<int, 6> defaultColors{0x294A, 0x3DEF, 0x2108, 0x5294, 0x7FEB, 0x7C00};

struct Scheme {
    std::array<int, 6> colors = defaultColors;  // 15 bits, from colorFace on
    std::optional<FillTexture> texture;
};

ProgramState<Scheme> scheme;

int percentToComponent(int percent) { return (std::clamp(percent, 0, 100) * 32 - 1) / 100; }

// The data of the next chunk with this name; empty when there is none.
std::span<const uint8_t> findChunk(ByteReader& file, std::string_view name) {
    while (file.remaining() >= 8) {
        const std::string found = file.text(4);
        const uint32_t size = file.u32be();
        const auto data = file.bytes(std::min<size_t>(size, file.remaining()));
        if (size & 1 && !file.atEnd()) file.skip(1);
        if (found == name) return data;
    }
    return {};
}

// Runs of equal and of different bytes. False when they end before the picture is full.
bool unpackRuns(std::span<const uint8_t> data, std::span<uint8_t> pixels) {
    ByteReader source(data);
    size_t done = 0;
    while (done < pixels.size()) {
        const uint8_t code = source.u8();
        const size_t count =
            std::min<size_t>(code < 128 ? code + 1u : 257u - code, pixels.size() - done);
        const auto run = source.bytes(code < 128 ? count : 1);
        if (source.failed()) return false;
        for (size_t i = 0; i < count; ++i) pixels[done++] = run[code < 128 ? i : 0];
    }
    return true;
}

}  // namespace

int winsysColorIndex(int color) {
    const int flags = color & ~0xFFFF;
    int low = color & 0xFFFF;
    if (low == colorFill) {
        if (scheme->texture) return color;
        low = colorFace;
    }
    if (low < 256) return color;
    const size_t role = static_cast<size_t>(low - colorFace);
    const int index =
        role < scheme->colors.size() ? colorRgb15ToIndex(scheme->colors[role]) : low & 0xFF;
    return index | flags;
}

int winsysBlackIndex() { return colorRgb15ToIndex(0); }

const FillTexture* winsysFillTexture() { return scheme->texture ? &*scheme->texture : nullptr; }

void winsysResetColorScheme() { *scheme = Scheme(); }

int winsysLoadColorScheme(std::string_view name) {
    const DbFilePtr file = dbfOpen(name, "rt");
    std::string line;
    if (!file || !dbfReadLine(line, 80, file)) return -1;
    scheme->texture = winsysLoadFillTexture(textTrim(line));
    for (int& color : scheme->colors) {
        int red = 0, green = 0, blue = 0;
        if (!dbfReadLine(line, 80, file)) break;
        if (!(std::istringstream(line) >> red >> green >> blue)) continue;
        color = percentToComponent(red) << 10 | percentToComponent(green) << 5 |
                percentToComponent(blue);
    }
    return 0;
}

std::optional<FillTexture> winsysLoadFillTexture(std::string_view name) {
    const DbFilePtr file = dbfOpen(name, "rb");
    const auto bytes = dbfReadWhole(file);
    if (!bytes) return {};

    ByteReader reader(*bytes);
    reader.skip(12);  // FORM, its size, the kind of picture
    ByteReader header(findChunk(reader, "BMHD"));
    FillTexture texture;
    texture.width = header.u16be();
    texture.height = header.u16be();
    header.skip(6);
    const bool packed = header.u8() != 0;
    const auto colors = findChunk(reader, "CMAP");
    const auto body = findChunk(reader, "BODY");
    const size_t count = static_cast<size_t>(texture.width) * static_cast<size_t>(texture.height);
    // A run of two bytes gives at most 129 pixels, so this also bounds the memory.
    if (header.failed() || colors.size() < 768 || count == 0 ||
        body.size() * (packed ? 65 : 1) < count)
        return {};

    texture.pixels.resize(count);
    if (!packed)
        std::copy_n(body.begin(), count, texture.pixels.begin());
    else if (!unpackRuns(body, texture.pixels))
        return {};
    for (uint8_t& pixel : texture.pixels) {
        const uint8_t* rgb = &colors[pixel * 3u];
        pixel = colorRgb15ToIndex(rgb[0] >> 3 << 10 | rgb[1] >> 3 << 5 | rgb[2] >> 3);
    }
    return texture;
}
