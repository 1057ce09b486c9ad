#include "tools/formats/fonts.h"

#include <algorithm>
#include <gtest/gtest.h>
#include <string>

// In the sizes that the game's screens use.
TEST(DrawFont, EveryLetterIsSeenWithinItsLine) {
    const auto face = make::findFont("DejaVuSans.ttf");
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

TEST(DrawFont, NoCapitalBeginsWithAGap) {
    for (const char* const name : {"DejaVuSans", "DejaVuSansCondensed"}) {
        const auto face = make::findFont(std::string(name) + ".ttf");
        if (face.empty()) continue;
        for (const int lineHeight : {10, 11, 13, 15, 19, 24}) {
            const auto font = make::drawFont(face, lineHeight, make::FontKind::antialiased);
            ASSERT_TRUE(font);
            for (const char letter : {'T', 'Y'}) {
                const make::Glyph& glyph = font->glyphs[size_t(letter)];
                int ink = 0;
                for (size_t at = 0; at < glyph.coverage.size(); at += size_t(glyph.width))
                    ink = std::max(ink, int(glyph.coverage[at]));
                EXPECT_GT(ink, 1) << letter << " at " << lineHeight << " in " << name;
            }
        }
    }
}
