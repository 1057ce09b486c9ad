#include "tools/formats/fonts.h"

#include "base/letters.h"

#include <algorithm>
#include <cmath>
#include <ft2build.h>
#include FT_FREETYPE_H

namespace make {
namespace {

constexpr int arrowUp = 24, arrowDown = 25;  // on the buttons of lists

FT_ULong unicodeOf(int code) {  // 0 for what has no letter
    if (code == arrowUp) return 0x25B4;
    if (code == arrowDown) return 0x25BE;
    return letterOfCharacter(code);
}

class Face {
public:
    explicit Face(const std::filesystem::path& file) {
        if (FT_Init_FreeType(&library) != 0) return;
        if (FT_New_Face(library, file.c_str(), 0, &face) != 0) face = nullptr;
    }
    ~Face() {
        if (face) FT_Done_Face(face);
        if (library) FT_Done_FreeType(library);
    }
    Face(const Face&) = delete;
    Face& operator=(const Face&) = delete;

    explicit operator bool() const { return face != nullptr; }

    void setSize(int pixels) { FT_Set_Pixel_Sizes(face, 0, static_cast<FT_UInt>(pixels)); }

    FT_GlyphSlot draw(int code, FontKind kind) const {
        const FT_ULong letter = unicodeOf(code);
        if (letter == 0) return nullptr;
        const FT_Int32 how = kind == FontKind::bitmap ? FT_LOAD_TARGET_MONO : FT_LOAD_TARGET_LIGHT;
        const FT_UInt index = FT_Get_Char_Index(face, letter);
        if (index == 0 || FT_Load_Glyph(face, index, FT_LOAD_RENDER | how) != 0) return nullptr;
        return face->glyph;
    }

private:
    FT_Library library = nullptr;
    FT_Face face = nullptr;
};

int inkAt(const FT_Bitmap& bitmap, int x, int y) {
    const uint8_t* row = bitmap.buffer + y * bitmap.pitch;
    if (bitmap.pixel_mode == FT_PIXEL_MODE_MONO) return row[x >> 3] >> (7 - (x & 7)) & 1 ? 7 : 0;
    // Thin strokes are lifted, or small texts would be grey.
    return static_cast<int>(std::lround(std::pow(static_cast<float>(row[x]) / 255, 0.75f) * 7));
}

bool isFaint(const FT_Bitmap& bitmap, int x) {
    for (int y = 0; y < int(bitmap.rows); y++)
        if (inkAt(bitmap, x, y) > 1) return false;
    return true;
}

}  // namespace

std::filesystem::path findFont(std::string_view fileName) {
    std::error_code error;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(
             "/usr/share/fonts", std::filesystem::directory_options::skip_permission_denied, error))
        if (entry.path().filename() == fileName) return entry.path();
    return {};
}

std::optional<FontSource> drawFont(const std::filesystem::path& file, int lineHeight,
                                   FontKind kind) {
    constexpr int accents = 1, leading = 1;  // a row above the capitals, and one between lines

    Face face(file);
    if (!face) return std::nullopt;

    int above = 0, below = 0;
    for (int pixels = lineHeight; pixels > 3; pixels--) {
        face.setSize(pixels);
        above = below = 0;
        for (const char letter : {'H', 'b', 'l', 'g', 'p', 'Q', 'j'}) {
            const FT_GlyphSlot slot = face.draw(letter, kind);
            if (!slot) return std::nullopt;
            above = std::max(above, slot->bitmap_top);
            below = std::max(below, int(slot->bitmap.rows) - slot->bitmap_top);
        }
        if (accents + above + below + leading <= lineHeight) break;
    }

    FontSource font;
    font.spacing = 0;
    font.ascent = lineHeight - leading;  // all glyphs end at the depth of a "g"
    font.descent = leading;
    font.glyphs.resize(256);
    for (int code = arrowUp; code < 256; code++) {
        const FT_GlyphSlot slot = face.draw(code, kind);
        if (!slot) continue;
        Glyph& glyph = font.glyphs[static_cast<size_t>(code)];
        const FT_Bitmap& bitmap = slot->bitmap;
        // The arm of a "T" begins a hair before its place. That column would only be a gap.
        const int skipped = slot->bitmap_left < 0 && isFaint(bitmap, 0) ? 1 : 0;
        const int columns = static_cast<int>(bitmap.width) - skipped;
        const int rows = static_cast<int>(bitmap.rows);
        const int left = std::max(0, slot->bitmap_left);
        glyph.width = std::max(static_cast<int>(slot->advance.x + 32) >> 6, left + columns);
        if (code == ' ') font.spaceWidth = glyph.width;
        // What hangs lower than a "g", such as "_", is raised to its depth.
        const int rise = std::max(slot->bitmap_top, rows - below);
        glyph.height = kind == FontKind::bitmap ? lineHeight
                       : columns == 0           ? 0
                                                : std::min(font.ascent, rise + below);
        glyph.coverage.resize(static_cast<size_t>(glyph.width) * static_cast<size_t>(glyph.height));
        const int line = kind == FontKind::bitmap ? font.ascent : glyph.height;
        const int top = line - below - rise;
        for (int y = 0; y < rows; y++) {
            if (top + y < 0 || top + y >= glyph.height) continue;
            for (int x = 0; x < columns; x++) {
                glyph.coverage[static_cast<size_t>((top + y) * glyph.width + left + x)] =
                    static_cast<uint8_t>(inkAt(bitmap, skipped + x, y));
            }
        }
    }
    return font;
}

Bytes packBitmapFont(const FontSource& font) {
    constexpr int inkFrom = 4;

    const int height = font.ascent + font.descent;
    ByteWriter pen, bits;
    pen.u32le(static_cast<uint32_t>(font.glyphs.size()));
    pen.u32le(static_cast<uint32_t>(height));
    pen.u32le(static_cast<uint32_t>(font.spacing));
    pen.zeros(8);
    for (const Glyph& glyph : font.glyphs) {
        pen.u32le(static_cast<uint32_t>(glyph.width));
        pen.u32le(static_cast<uint32_t>(bits.data.size()));
        for (int y = 0; y < height; y++) {
            for (int x = 0; x < glyph.width; x += 8) {
                uint32_t byte = 0;
                for (int i = 0; i < 8 && x + i < glyph.width && y < glyph.height; i++) {
                    const auto at = static_cast<size_t>(y * glyph.width + x + i);
                    if (glyph.coverage[at] >= inkFrom) byte |= 0x80u >> i;
                }
                bits.u8(byte);
            }
        }
    }
    pen.bytes(bits.data);
    return std::move(pen.data);
}

Bytes packAntialiasedFont(const FontSource& font) {
    constexpr uint32_t mark = 'A' << 24 | 'A' << 16 | 'F' << 8 | 'F';

    ByteWriter pen, pixels;
    pen.u32be(mark);
    pen.u16be(static_cast<uint32_t>(font.ascent));
    pen.u16be(static_cast<uint32_t>(font.spacing));
    pen.u16be(static_cast<uint32_t>(font.spaceWidth));
    pen.u16be(static_cast<uint32_t>(font.descent));
    for (size_t code = 0; code < 256; code++) {
        const Glyph glyph = code < font.glyphs.size() ? font.glyphs[code] : Glyph{};
        pen.u16be(static_cast<uint32_t>(glyph.width));
        pen.u16be(static_cast<uint32_t>(glyph.height));
        pen.u32be(static_cast<uint32_t>(pixels.data.size()));
        pixels.bytes(glyph.coverage);
    }
    pen.bytes(pixels.data);
    return std::move(pen.data);
}

}  // namespace make
