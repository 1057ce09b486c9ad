#include "game/screen/windowtext.h"

#include "tests/game/screen/layer.h"
#include "Wbx/font.h"

namespace {

using testing::ElementsAre;

constexpr int glyph = WindowSystem::glyphWidth, lineHeight = WindowSystem::lineHeight;

class WindowText : public ScreenLayer {
protected:
    WindowText() { open("w"); }
    // Columns and rows that have ink, first and last.
    Rect ink() const {
        Rect found{1000, 1000, -1, -1};
        for (int y = 0; y < nwinGetHeight(); ++y)
            for (int x = 0; x < nwinGetWidth(); ++x)
                if (at(x, y) != 0) rectUnion(found, {x, y, x, y}, found);
        return found;
    }
    Rect printed(std::string_view text, int width, int justify) {
        nwinFill(0, 0, 0);
        nwinPrintColored(text, 10, 10, width, 80, justify, white | textNoBackground);
        return ink();
    }
};

}  // namespace

TEST_F(WindowText, BreaksLinesAtBlanks) {
    struct Case {
        const char* text;
        int width;  // in characters
        std::vector<std::string> lines;
        int count;
    };
    for (const Case& c : {Case{"one two three", 8, {"one two", "three"}, 2},
                          {"one two three", 7, {"one", "two", "three"}, 3},
                          {"abcdefgh", 3, {"abc", "def", "gh"}, 3},
                          {"a\n\nb\n", 9, {"a\n", "\n", "b\n"}, 4},
                          {"ab   cd", 3, {"ab", "cd"}, 2},
                          {"abc", 0, {"a", "b", "c"}, 4},
                          {"", 9, {}, 1}}) {
        EXPECT_EQ(nwinWrapText(c.text, c.width * glyph), c.lines) << c.text;
        EXPECT_EQ(nwinCountTextLines(c.text, c.width * glyph), c.count) << c.text;
    }
}

TEST_F(WindowText, JustifiesLinesInTheirBox) {
    EXPECT_EQ(printed("ab", 60, justifyLeft), (Rect{10, 10, 21, 17}));
    EXPECT_EQ(printed("ab", 60, justifyRight), (Rect{58, 10, 69, 17}));
    EXPECT_EQ(printed("ab", 60, justifyCenter), (Rect{34, 10, 45, 17}));
    // A line of two characters in a box for one shows its middle or its end.
    nwinFill(0, 0, 0);
    nwinDrawTextLine(nwinGetWbxId(), "ab", glyph, 100, 10, 10, white | textNoBackground,
                     justifyCenter);
    EXPECT_EQ(ink(), (Rect{10, 10, 15, 17}));
    nwinDrawTextLine(nwinGetWbxId(), "ab", 50, 100, -7, 96, white, justifyLeft);
    nwinDrawTextLine(nwinGetWbxId(), std::string(1000, 'x'), 5000, 100, 0, 0, white, justifyRight);
}

TEST_F(WindowText, DrawsOnlyLinesThatFitAboveTheBottom) {
    EXPECT_EQ(nwinPrintBoxIn(nwinGetWbxId(), "a b c d", glyph, 3 * lineHeight + 5, 0, 0,
                             white | textNoBackground, justifyLeft),
              4);
    EXPECT_EQ(ink(), (Rect{0, 0, glyph - 1, 3 * lineHeight - 1}));
    nwinFill(0, 0, 0);
    nwinPrintBox(nwinGetWbxId(), "a b c d", glyph, 100, 0, 0, white | textNoBackground, justifyLeft,
                 2, 3);
    EXPECT_EQ(ink().y1, 3 * (lineHeight + 2));
}

TEST_F(WindowText, TextGoesToTheCursorInTheTextsColour) {
    nwinScale("w", 0, 0, 200, 200);
    nwinSetTextFlags(textNoBackground);
    nwinSetTextColor(0, 0, 0);
    EXPECT_EQ(nwinGetTextColorIndex(), 2) << "0 is left out by transparent copies";
    nwinSetTextColor(1, 1, 1);
    nwinGotoXY(10, 20);
    EXPECT_EQ(nwinPrintAtCursor("ab"), 1);
    EXPECT_EQ(ink(), (Rect{20, 40, 31, 47}));
    nwinFill(0, 0, 0);
    EXPECT_EQ(nwinPrintRect("ab", 30, justifyRight), 1);
    EXPECT_EQ(ink(), (Rect{68, 40, 79, 47}));
    nwinDelete("w");
    EXPECT_EQ(nwinPrintAtCursor("ab"), 0);
    EXPECT_EQ(nwinPrint("ab", 0, 0, 10, 10, 0), 0);
}

namespace {

// Fonts 100 to 105 have characters as wide as their number above 100, and half again as high.
int testFont = 0;
FontManager sizedFonts() {
    FontManager manager{100, 105, [](int id) { return testFont = id - 100; }, fontCurrent()};
    manager.text.charWidth = [](uint8_t) { return testFont; };
    manager.text.stringWidth = [](std::string_view text) {
        return static_cast<int>(text.size()) * testFont;
    };
    manager.text.spacing = [] { return 0; };
    manager.text.lineHeight = [] { return 4 * testFont; };
    return manager;
}

}  // namespace

TEST_F(WindowText, ShrinksATextThatNeedsTwoLines) {
    ASSERT_EQ(fontAddManager(sizedFonts()), 0);
    nwinSetFont(105);
    nwinSetShrinkToFit(1);
    nwinSetMinFont(102);
    const auto lines = [](int width) {
        return nwinPrintBoxIn(nwinGetWbxId(), "ab cd", width, 90, 0, 0, white, justifyLeft);
    };
    EXPECT_EQ(lines(25), 1);
    EXPECT_EQ(lines(15), 1);
    EXPECT_EQ(lines(9), 4) << "no font from 102 on is small enough";
    EXPECT_EQ(fontGetCurrent(), 105);
    nwinSetShrinkToFit(0);
    EXPECT_EQ(lines(15), 2);
}
