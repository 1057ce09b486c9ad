#include "Wbx/font.h"

#include "tests/support/datafolder.h"
#include "tools/formats/fonts.h"
#include "Wbx/database.h"
#include "Wbx/windows.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <string>
#include <vector>

namespace {

// Full blocks, two rows high; the character's code is its width.
Bytes blockFont(size_t characters) {
    make::FontSource font;
    font.ascent = 2;
    for (size_t code = 0; code < characters; ++code)
        font.glyphs.push_back({int(code), 2, Bytes(code * 2, 7)});
    return make::packBitmapFont(font);
}

class FontTest : public testing::Test {
protected:
    FontTest() { EXPECT_TRUE(dbOpen(std::nullopt, "", "")); }
    ~FontTest() override { fontExit(); }

    // The picture as text, one line for each row.
    std::string print(std::string_view text, int width, int flags, int x = 1, int y = 0) {
        constexpr int columns = 12, rows = 4;
        std::vector<uint8_t> pixels(columns * rows, '.');
        fontCurrent().print({pixels.data(), columns, rows, columns, x, y}, text, width,
                            flags | '#');
        std::string picture;
        for (int row = 0; row < rows; ++row)
            picture.append(pixels.begin() + row * columns, pixels.begin() + (row + 1) * columns) +=
                '\n';
        return picture;
    }

    DataFolder folder;
};

TEST_F(FontTest, TheFirstFontThatIsThereIsTheDefault) {
    EXPECT_EQ(fontInit(), -1);
    folder.put("font3.fon", blockFont(4));
    ASSERT_EQ(fontInit(), 0);
    EXPECT_EQ(fontGetCurrent(), 3);
    fontSelect(0);
    EXPECT_EQ(fontGetCurrent(), 0);
    EXPECT_EQ(fontCurrent().stringWidth("\1\2\3\4"), 9);
    EXPECT_EQ(fontCurrent().lineHeight(), 2);
    EXPECT_EQ(fontCurrent().maxCharWidth(), 4);
    EXPECT_EQ(fontCurrent().monoWidth("\1\1"), 8);
    EXPECT_EQ(fontCurrent().charWidth(uint8_t(200)), 0);

    // The window system starts again after its end.
    fontExit();
    EXPECT_EQ(fontCurrent().stringWidth("\1"), 0);
    EXPECT_EQ(fontInit(), 0);
}

TEST_F(FontTest, PrintsWhatFits) {
    folder.put("font0.fon", blockFont(4));
    ASSERT_EQ(fontInit(), 0);
    EXPECT_EQ(print("\2\1\xFF\3", 9, 0),
              ".##.#.###...\n"
              ".##.#.###...\n"
              "............\n"
              "............\n");
    EXPECT_EQ(print("\2\1\3", 8, textUnderline),
              ".##.#.......\n"
              ".#####......\n"
              "............\n"
              "............\n");
    EXPECT_EQ(print("\1\3", 99, textMonospaced | textUnderline, 0, 1),
              "............\n"
              ".#..###.....\n"
              "########....\n"
              "............\n");
}

TEST_F(FontTest, ShadowsAndEdgesStayInThePicture) {
    folder.put("font0.fon", blockFont(4));
    ASSERT_EQ(fontInit(), 0);
    std::string shadowed = print("\2", 9, textShadow);
    std::ranges::replace(shadowed, '\0', 's');
    EXPECT_EQ(shadowed,
              ".##.........\n"
              ".##s........\n"
              "..ss........\n"
              "............\n");
    EXPECT_EQ(print("\3\3", 99, textUnderline, -2, -1),
              "######......\n"
              "............\n"
              "............\n"
              "............\n");
    print("\3", 99, textShadow | textUnderline, 11, 3);
    print("\3", 99, textShadow | textUnderline, 50, 50);
}

TEST_F(FontTest, DamagedFontsAreNotThere) {
    const Bytes good = blockFont(4);
    const auto changed = [&good](size_t offset, uint32_t value) {
        ByteWriter font;
        font.data = good;
        font.setU32le(offset, value);
        return font.data;
    };
    const Bytes cases[] = {
        changed(0, 0),
        changed(0, 0x20000000),
        changed(4, 0x7FFFFFFF),
        changed(8, 0x80000000),
        changed(20 + 8, 0x7FFFFFF0),
        changed(20 + 8, 0xFFFFFFFF),
        changed(20 + 12, 0xFFFFFFF0),
        {good.begin(), good.end() - 1},
        {good.begin(), good.begin() + 19},
    };
    for (const Bytes& font : cases) {
        folder.put("font0.fon", font);
        EXPECT_EQ(fontInit(), -1) << &font - cases;
    }
}

TEST(FontManagers, ServeRangesOfTheirOwn) {
    const auto manager = [](int low, int high) {
        return FontManager{low, high, [](int id) { return id * 2; }, fontCurrent()};
    };
    EXPECT_EQ(fontAddManager(manager(0, 9)), 0);
    EXPECT_EQ(fontAddManager(manager(100, 200)), 0);
    EXPECT_EQ(fontAddManager(manager(5, 150)), -1);
    EXPECT_EQ(fontAddManager(manager(120, 130)), -1);
    EXPECT_EQ(fontAddManager(manager(50, 50)), -1);
    EXPECT_EQ(fontSelect(105), 210);
    EXPECT_EQ(fontSelect(50), 2);  // nobody's
    EXPECT_EQ(fontGetCurrent(), 105);
    EXPECT_EQ(fontRemoveManager(150), -1);
    EXPECT_EQ(fontRemoveManager(50), -1);
    EXPECT_EQ(fontRemoveManager(3), 0);
    for (int i = 0; i < 9; ++i) EXPECT_EQ(fontAddManager(manager(300 + i * 2, 301 + i * 2)), 0);
    EXPECT_EQ(fontAddManager(manager(400, 401)), -1);
}

}  // namespace
