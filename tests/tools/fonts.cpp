#include "tools/formats/fonts.h"

#include <gtest/gtest.h>

#include <algorithm>

// In the sizes that the game's screens use.
TEST(DrawFont, EveryLetterIsSeenWithinItsLine) {
    const char* const face = "/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf";
    for (const make::FontKind kind : {make::FontKind::bitmap, make::FontKind::antialiased}) {
        for (const int lineHeight : {10, 11, 13, 15, 19, 24}) {
            const auto font = make::drawFont(face, lineHeight, kind);
            ASSERT_TRUE(font) << "fonts-dejavu-core is not installed";
            EXPECT_EQ(font->ascent + font->descent, lineHeight);
            for (size_t code = '!'; code <= '~'; code++) {
                const make::Glyph& glyph = font->glyphs[code];
                EXPECT_LE(glyph.height, lineHeight);
                EXPECT_TRUE(
                    std::ranges::any_of(glyph.coverage, [](uint8_t ink) { return ink >= 3; }))
                    << static_cast<char>(code) << " at " << lineHeight;
            }
        }
    }
}
