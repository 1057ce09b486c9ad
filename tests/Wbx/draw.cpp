#include "Wbx/draw.h"

#include "Wbx/rects.h"
#include "Wbx/video.h"

#include <algorithm>
#include <cmath>
#include <gmock/gmock.h>
#include <string>

namespace {

// A small picture, seen as text: '.' is colour 0, other colours are digits.
struct Canvas {
    Canvas(int w, int h, uint8_t color = 0)
        : width(w), height(h), pixels(static_cast<size_t>(w) * static_cast<size_t>(h), color) {}
    explicit Canvas(const std::vector<std::string>& rows)
        : Canvas(static_cast<int>(rows[0].size()), static_cast<int>(rows.size())) {
        for (size_t i = 0; i < pixels.size(); ++i) {
            const char c = rows[i / rows[0].size()][i % rows[0].size()];
            pixels[i] = static_cast<uint8_t>(c == '.' ? 0 : c - '0');
        }
    }

    std::vector<std::string> rows() const {
        std::vector<std::string> text;
        for (int y = 0; y < height; ++y) {
            std::string& row = text.emplace_back();
            for (int x = 0; x < width; ++x) {
                const uint8_t pixel = at(x, y);
                row += pixel == 0 ? '.' : static_cast<char>('0' + pixel);
            }
        }
        return text;
    }
    uint8_t at(int x, int y) const { return pixels[static_cast<size_t>(y * width + x)]; }
    uint8_t* data() { return pixels.data(); }
    long count() const {
        return std::ranges::count_if(pixels, [](uint8_t pixel) { return pixel != 0; });
    }

    int width, height;
    std::vector<uint8_t> pixels;
};

using Rows = std::vector<std::string>;

}  // namespace

TEST(Draw, LinesSetEachStepOnceWithoutGaps) {
    for (int x = 0; x < 23; ++x) {
        for (int y = 0; y < 23; ++y) {
            Canvas canvas(23, 23);
            drawLine(canvas.data(), 23, 11, 11, x, y, 1);
            const int steps = std::max(std::abs(x - 11), std::abs(y - 11));
            ASSERT_EQ(canvas.count(), steps + 1) << x << ' ' << y;
            ASSERT_TRUE(canvas.at(11, 11) && canvas.at(x, y));
            const bool flat = std::abs(x - 11) > std::abs(y - 11);
            // Each step has its pixel next to the ideal line, and so next to its neighbours.
            for (int i = 0; i <= steps; ++i) {
                const double share = steps ? double(i) / steps : 0;
                const double idealX = 11 + (x - 11) * share, idealY = 11 + (y - 11) * share;
                int found = 0;
                for (int j = 0; j < 23; ++j) {
                    const int px = flat ? static_cast<int>(std::lround(idealX)) : j;
                    const int py = flat ? j : static_cast<int>(std::lround(idealY));
                    if (!canvas.at(px, py)) continue;
                    ++found;
                    ASSERT_LE(std::abs(flat ? py - idealY : px - idealX), 1.01) << x << ' ' << y;
                }
                ASSERT_EQ(found, 1) << x << ' ' << y;
            }
        }
    }
}

TEST(Draw, BevelGivesTheLastCornersToTheSides) {
    Canvas canvas(4, 3);
    drawBevel(canvas.data(), 4, 0, 0, 3, 2, 1, 2);
    EXPECT_EQ(canvas.rows(), (Rows{"1112", "1..2", "1222"}));
}

TEST(Draw, CircleIsClosedAndRound) {
    Canvas canvas(21, 21);
    drawCircle(canvas.data(), 21, 10, 10, 9, 1);
    for (int y = 0; y < 21; ++y)
        for (int x = 0; x < 21; ++x)
            if (canvas.at(x, y)) {
                EXPECT_NEAR(std::hypot(x - 10, y - 10), 9, 0.8);
                EXPECT_TRUE(canvas.at(20 - x, y) && canvas.at(x, 20 - y));
            }
    EXPECT_TRUE(canvas.at(1, 10) && canvas.at(19, 10) && canvas.at(10, 1) && canvas.at(10, 19));
    EXPECT_GE(canvas.count(), 48);
}

TEST(Draw, ScalingFillsTheWholeDestination) {
    for (const auto& [from, to] : {std::pair{200, 480}, {3, 7}, {7, 3}, {5, 5}, {1, 9}}) {
        Canvas source(from, from, 1), destination(to, to);
        drawScaled(source.data(), from, from, from, destination.data(), to, to, to);
        EXPECT_EQ(destination.count(), long{to} * to) << from << " to " << to;
    }
    Canvas source(Rows{"12", ".3"}), destination(4, 4, 9);
    drawScaledTransparent(source.data(), 2, 2, 2, destination.data(), 4, 4, 4);
    EXPECT_EQ(destination.rows(), (Rows{"1122", "1122", "9933", "9933"}));
    drawScaled(source.data(), 0, 2, 2, destination.data(), 4, 4, 4);
    EXPECT_EQ(destination.at(0, 0), 1);
}

TEST(Draw, TransparentCopyKeepsWhatLiesUnderColourZeroWhateverTheCopyWidth) {
    for (videoUseMmx = 0; videoUseMmx < 2; ++videoUseMmx) {
        for (int width = 1; width <= 19; ++width) {
            Canvas source(width, 2), destination(width, 2, 5);
            for (size_t i = 0; i < source.pixels.size(); ++i)
                source.pixels[i] = static_cast<uint8_t>(i % 3 == 0 ? 0 : i % 2 ? 0x80 : i);
            drawCopyTransparent(source.data(), width, 2, width, destination.data(), width);
            for (size_t i = 0; i < source.pixels.size(); ++i)
                ASSERT_EQ(destination.pixels[i], source.pixels[i] ? source.pixels[i] : 5);
        }
    }
    videoUseMmx = 0;
}

TEST(Draw, CopiesByMaskAndMirrored) {
    Canvas source(Rows{"12.4"}), mask(Rows{"1.11"}), plain(4, 1, 9), clear(4, 1, 9), back(4, 1, 9);
    drawCopyMasked(source.data(), 4, 1, 4, mask.data(), 4, plain.data(), 4);
    drawCopyMaskedTransparent(source.data(), 4, 1, 4, mask.data(), 4, clear.data(), 4);
    drawCopyMirrored(source.data(), 4, 1, 4, back.data(), 4);
    EXPECT_EQ(plain.rows(), (Rows{"19.4"}));
    EXPECT_EQ(clear.rows(), (Rows{"1994"}));
    EXPECT_EQ(back.rows(), (Rows{"4921"}));
}

TEST(Draw, TextureRepeatsFromItsOrigin) {
    const FillTexture texture{3, 2, {1, 2, 3, 4, 5, 6}};
    Canvas canvas(5, 3);
    drawTextureFill(canvas.data(), 5, 3, 5, texture, 4, 1);
    EXPECT_EQ(canvas.rows(), (Rows{"56456", "23123", "56456"}));
}

TEST(Draw, OutlineGoesRoundAShapeAndStaysInside) {
    Canvas canvas(Rows{".....", ".11..", ".11..", "....."});
    drawOutline(canvas.data(), 5, 4, 5, 7);
    EXPECT_EQ(canvas.rows(), (Rows{"7777.", "7117.", "7117.", "7777."}));
    Canvas full(3, 3, 1);
    drawOutline(full.data(), 3, 3, 3, 7);
    EXPECT_EQ(full.rows(), (Rows{"111", "111", "111"}));
}

TEST(Rects, CuttingLeavesExactlyTheRest) {
    const Rect whole{0, 0, 9, 9};
    for (const Rect hole : {Rect{3, 4, 5, 6},
                            {0, 0, 4, 4},
                            {-5, 3, 20, 3},
                            {9, 9, 12, 12},
                            {0, 0, 9, 9},
                            {20, 20, 30, 30}}) {
        RectList cut{whole};
        rectListSubtract(cut, hole);
        const RectList difference = rectDifference(whole, hole);
        for (int y = 0; y < 10; ++y) {
            for (int x = 0; x < 10; ++x) {
                const auto covers = [&](const Rect& r) { return r.contains(x, y); };
                ASSERT_EQ(std::ranges::count_if(cut, covers), !hole.contains(x, y));
                ASSERT_EQ(std::ranges::count_if(difference, covers), !hole.contains(x, y));
            }
        }
    }
    EXPECT_TRUE(rectDifference(whole, whole).empty());
    EXPECT_THAT(rectDifference(whole, {10, 10, 12, 12}), testing::ElementsAre(whole));
}

TEST(Rects, AnEdgeInCommonIsAMeeting) {
    Rect out;
    EXPECT_EQ(rectIntersect({0, 0, 5, 5}, {5, 0, 9, 5}, out), 0);
    EXPECT_EQ(out, (Rect{5, 0, 5, 5}));
    EXPECT_EQ(rectIntersect({0, 0, 5, 5}, {6, 0, 9, 5}, out), -1);
    EXPECT_EQ(out, (Rect{0, 0, 5, 5}));
    rectUnion({0, 0, 5, 5}, {7, -2, 9, 3}, out);
    EXPECT_EQ(out, (Rect{0, -2, 9, 5}));
}
