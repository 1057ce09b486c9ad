#include "Wbx/color.h"

#include "base/random.h"
#include "platform/fakes.h"
#include "tests/support/datafolder.h"
#include "tools/formats/palette.h"
#include "Wbx/database.h"
#include "Wbx/video.h"

#include <algorithm>
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <limits>

namespace {

using testing::ElementsAre;

ColorPalette randomPalette() {
    ColorPalette palette;
    DecorRandom random(7);
    for (uint8_t& value : palette) value = uint8_t(random.next() >> 7);
    return palette;
}

class ColorFile : public testing::Test {
protected:
    ColorFile() {
        EXPECT_TRUE(dbOpen(std::nullopt, "", ""));
        colorSetFileHooks({
            [](std::string_view name, uint32_t flags) -> void* {
                EXPECT_EQ(flags, 0x8000u);
                return dbfOpen(name, "rb").release();
            },
            [](void* file, void* buffer, size_t count) {
                return dbfRead(buffer, 1, count, static_cast<DbFile*>(file));
            },
            [](void* file) { dbfClose(static_cast<DbFile*>(file)); },
        });
    }
    int load(std::span<const uint8_t> bytes) {
        folder.put("color.pal", bytes);
        return colorLoadTable("color.pal");
    }

    DataFolder folder;
};

void expectTables(const ColorTables& expected) {
    EXPECT_EQ(colorTables().palette, expected.palette);
    EXPECT_EQ(colorTables().used, expected.used);
    // Not by the matcher, which would print them all.
    EXPECT_TRUE(colorTables().inverse == expected.inverse);
    EXPECT_TRUE(colorTables().intensity == expected.intensity);
    EXPECT_TRUE(colorTables().add == expected.add);
    EXPECT_TRUE(colorTables().multiply == expected.multiply);
}

TEST_F(ColorFile, WhatIsMissingIsBuilt) {
    const Bytes file = make::packColours(make::sharedPalette());
    ASSERT_EQ(load(file), 1);
    const ColorTables whole = colorTables();
    // The tables behind the inverse one are those that the game computes.
    for (const size_t size : {file.size() - 1, size_t(33540), size_t(33536)}) {
        SCOPED_TRACE(size);
        ASSERT_EQ(load(std::span(file).first(size)), 1);
        expectTables(whole);
    }

    ColorPalette palette;
    std::ranges::transform(whole.palette, palette.begin(),
                           [](uint8_t v) { return uint8_t(v * 4); });
    colorBuildTables(palette);
    const ColorTables built = colorTables();
    for (const size_t size : {size_t(20000), size_t(768)}) {
        SCOPED_TRACE(size);
        ASSERT_EQ(load(std::span(file).first(size)), 1);
        expectTables(built);
    }

    ColorPalette gray;
    gray.fill(10);
    colorBuildTables(gray);
    const ColorTables before = colorTables();
    EXPECT_EQ(load(std::span(file).first(767)), 0);
    expectTables(before);
    EXPECT_EQ(colorGetErrorText(), "color: color table not found\n");
    EXPECT_EQ(colorLoadTable("other.pal"), 0);
}

TEST_F(ColorFile, MarkedEntriesTakeNoPart) {
    ColorPalette palette{};
    std::fill_n(&palette[30], 3, uint8_t(63));
    palette[60] = 64;  // one part too high is enough
    ASSERT_EQ(load(palette), 1);
    EXPECT_FALSE(colorIsEntryUsed(20));
    int red, green, blue;
    colorGetTableEntry(20, red, green, blue);
    EXPECT_EQ(red, 0);
    EXPECT_THAT(colorTables().inverse, testing::Not(testing::Contains(20)));
    EXPECT_EQ(colorRgb15ToIndex(0x7FFF), 10);
    EXPECT_EQ(colorBlendAdd(20, 10), 10);
    EXPECT_EQ(colorBlendMultiply(10, 20), 10);
    EXPECT_EQ(colorBlendAdd(20, 20), 20);
}

TEST(Color, FindsTheNearestColor) {
    const ColorPalette palette = randomPalette();
    ASSERT_EQ(colorBuildTables(palette), 0);
    // The middle of each cell against every colour, with the advantage that colours have which
    // are off the middle of their own cell.
    int worse = 0;
    for (int cell = 0; cell < 32768; ++cell) {
        const int middle[3] = {(cell >> 10) * 8 + 4, (cell >> 5 & 31) * 8 + 4, (cell & 31) * 8 + 4};
        const auto distanceOf = [&](int index) {
            constexpr int weights[3] = {9, 36, 1};
            int distance = 0;
            for (int i = 0; i < 3; ++i) {
                const int value = palette[size_t(index * 3 + i)];
                const int own = value % 8 - 4, far = middle[i] - value;
                distance += far * far - own * own + own * own / weights[i];
            }
            return distance;
        };
        int best = std::numeric_limits<int>::max(), nearest = 0;
        for (int index = 0; index < 256; ++index)
            if (distanceOf(index) < best) best = distanceOf(nearest = index);
        worse += colorTables().inverse[size_t(cell)] != nearest;
    }
    EXPECT_LT(worse, 33);  // where a colour's region is thinner than a cell
}

TEST(Color, OfEqualColorsTheFirstIsTaken) {
    ColorPalette palette{};
    std::fill_n(&palette[300], 6, uint8_t(200));
    std::array<uint8_t, 256> excluded{};
    excluded[0] = excluded[100] = 1;
    ASSERT_EQ(colorBuildTables(palette, excluded), 0);
    EXPECT_EQ(colorRgb15ToIndex(0), 1);
    EXPECT_EQ(colorRgb15ToIndex(25 << 10 | 25 << 5 | 25), 101);
}

TEST(Color, TablesComeBackFromTheStack) {
    colorBuildTables(randomPalette());
    const ColorTables first = colorTables();
    for (int i = 0; i < 16; ++i) ASSERT_EQ(colorPaletteStackPush(), 1);
    EXPECT_EQ(colorPaletteStackPush(), 0);
    EXPECT_EQ(colorGetErrorText(), "color: colorpalettestack overflow\n");
    ColorPalette gray{};
    colorBuildTables(gray);
    for (int i = 0; i < 16; ++i) ASSERT_EQ(colorPaletteStackPop(), 1);
    EXPECT_EQ(colorTables().intensity, first.intensity);
    EXPECT_EQ(colorTables().add, first.add);
    EXPECT_EQ(colorPaletteStackPop(), 0);
    EXPECT_EQ(colorGetErrorText(), "color: colorpalettestack underflow");
}

TEST(Color, ShadeTablesFollowThePalette) {
    ColorPalette palette{};  // a ramp of greys
    for (size_t i = 0; i < palette.size(); ++i) palette[i] = uint8_t(i / 3);
    ASSERT_EQ(colorBuildTables(palette), 0);
    const ColorShadeTable& shades = *colorShadeTableGet(255);
    const auto levelAt = [&shades](int row, int below) {
        return colorIndexToRgb15(shades[size_t(row * 256 + below)]) & 31;
    };
    EXPECT_EQ(shades[100], 100);
    EXPECT_EQ(levelAt(3, 0), 31 * 3 / 7);
    EXPECT_EQ(levelAt(7, 0), 31);
    EXPECT_EQ(levelAt(15, 0), 31);

    colorBuildTables(ColorPalette{});
    EXPECT_EQ(levelAt(7, 0), 0);
    colorFreeShadeTables();
    EXPECT_EQ(shades[100], 100);  // still held here
    colorShadeTableRelease(255);
    colorShadeTableRelease(255);  // once too often
}

// What reaches the screen, in the 8-bit mode, which keeps all six bits.
TEST(Color, UploadsGoThroughTheGamma) {
    FakeWindow window;
    Installed<Window> installed(window);
    ASSERT_EQ(videoSetMode640x480(), 0);
    ColorPalette palette{};
    palette[0] = 40;
    palette[1] = 63;
    colorSetPalette(palette);
    const auto shown = [] {
        const uint8_t* entries = videoGetPalette();
        return std::vector<int>{entries[0], entries[1], entries[2]};
    };
    EXPECT_THAT(shown(), ElementsAre(40, 63, 0));
    colorSetGamma(1.1);
    EXPECT_THAT(shown(), ElementsAre(57, 63, 0));
    EXPECT_EQ(colorGetPalette()[0], 40);
    for (const double bad : {0.0, -1.0, double(NAN), double(INFINITY)}) colorSetGamma(bad);
    EXPECT_EQ(colorGetGamma(), 1.1);
    colorSetGamma(1);

    static std::vector<int> steps;
    steps.clear();
    videoSetPaletteChangedHook([] {
        steps.push_back(videoGetPalette()[0]);
        return 0;
    });
    ColorPalette black{}, white;
    white.fill(63);
    colorFadePalette(black, white, 4);
    EXPECT_THAT(steps, ElementsAre(0, 15, 31, 47, 63));
    colorRestorePalette();
    EXPECT_EQ(steps.back(), 0);
    const uint8_t two[] = {1, 2, 3, 4, 5, 6};
    colorSetPaletteRange(two, 254, 255);
    EXPECT_EQ(videoGetPalette()[767], 6);
    EXPECT_EQ(colorSetPaletteRange(two, 255, 256), -1);
    videoShutdown();
}

}  // namespace
