// Font files: bitmap fonts "font0.fon" to "font9.fon" for the window library, antialiased fonts
// "font0.aaf" to "font15.aaf" for the game's screens.
#pragma once

#include "base/reader.h"

#include <filesystem>
#include <optional>
#include <string_view>

namespace make {

// One character. Coverage runs from 0 to 7 in rows of `width`; a bitmap font inks it from 4 on.
struct Glyph {
    int width = 0, height = 0;
    Bytes coverage;
};

struct FontSource {
    int ascent = 0, descent = 0, spacing = 1, spaceWidth = 4;
    std::vector<Glyph> glyphs;  // by character code. Antialiased ones stand on the baseline;
                                // bitmap ones are as high as the line, ascent + descent.
};

Bytes packBitmapFont(const FontSource&);
Bytes packAntialiasedFont(const FontSource&);

// A font file of this machine, wherever it keeps them; empty when it hasn't got it.
std::filesystem::path findFont(std::string_view fileName);

// Draws the characters of Windows' western code page with a font file of this machine, as large as
// fits into lines of this height.
enum class FontKind { bitmap, antialiased };
std::optional<FontSource> drawFont(const std::filesystem::path& face, int lineHeight, FontKind);

}  // namespace make
