#include "game/picture/aaf.h"

#include "engine3d/camera.h"
#include "tests/engine3d/rendererscreen.h"
#include "tests/support/datafolder.h"
#include "tools/formats/fonts.h"
#include "Wbx/color.h"
#include "Wbx/windows.h"

#include <algorithm>
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <string>

namespace {

// Three rows above the baseline, one below. "a" is a full block of 2 x 2, "b" one column with
// rising coverage, and "^" is higher than the line.
Bytes smallFont(int height = 0) {
    make::FontSource font;
    font.ascent = 3;
    font.descent = 1;
    font.spaceWidth = 3;
    font.glyphs.resize(128);
    font.glyphs['a'] = {2, 2, {7, 7, 7, 7}};
    font.glyphs['b'] = {1, 3, {0, 4, 7}};
    font.glyphs['^'] = {1, 5, {7, 7, 255, 7, 7}};  // no level is above 7
    if (height) font.glyphs['a'].height = height;
    return make::packAntialiasedFont(font);
}

class Aaf : public testing::Test {
protected:
    Aaf() {
        folder.put("font0.aaf", smallFont());
        EXPECT_EQ(aafLoadFonts(), 0);
        // Greys: an index is a brightness.
        ColorPalette greys;
        for (size_t i = 0; i < greys.size(); ++i) greys[i] = uint8_t(i / 3);
        colorBuildTables(greys);
    }

    // Digits for eighths of full brightness, on black.
    static std::string picture(const std::vector<uint8_t>& pixels, int width) {
        std::string text;
        for (size_t i = 0; i < pixels.size(); ++i) {
            text += pixels[i] == 0 ? '.' : char('0' + pixels[i] / 32);
            if ((i + 1) % size_t(width) == 0) text += '\n';
        }
        return text;
    }
    static std::string print(std::string_view text, int width, int flags, int x = 0, int y = 0) {
        std::vector<uint8_t> pixels(12 * 5);
        aafPrint({pixels.data(), 12, 5, 12, x, y}, text, width, flags | 255);
        return picture(pixels, 12);
    }

    OpenDataFolder folder;
};

TEST_F(Aaf, MeasuresAndPrintsOnTheBaseline) {
    EXPECT_EQ(aafGetLineHeight(), 4);
    EXPECT_EQ(aafGetStringWidth("a b\xE9"), 3 + 4 + 2 + 1);
    EXPECT_EQ(aafGetStringWidthN("a b", 2), 7);
    EXPECT_EQ(aafGetStringWidthN("a", 9), 3);
    EXPECT_EQ(aafGetMaxCharWidth(), 4);
    EXPECT_EQ(aafGetMonoWidth("ab"), 8);
    EXPECT_EQ(aafGetStringArea("a"), 12);
    EXPECT_EQ(print("a ba", 11, 0),
              "............\n"
              "77.....4....\n"
              "77.....7....\n"
              "............\n"
              "............\n");
    EXPECT_EQ(print("ab", 99, textMonospaced | textUnderline),
              "............\n"
              "77...4......\n"
              "77777777....\n"
              "............\n"
              "............\n");
}

TEST_F(Aaf, WhatSticksOutIsCutOff) {
    EXPECT_EQ(print("^a", 99, textShadow, 10, -1),
              "..........70\n"  // the shadow is the darkest grey there is
              "..........70\n"
              "...........0\n"
              "............\n"
              "............\n");
    EXPECT_EQ(print("aaa", 99, textUnderline, -4, 3),
              "............\n"
              "............\n"
              "............\n"
              "............\n"
              "7.77........\n");
}

TEST_F(Aaf, FadesByLevels) {
    const auto faded = [](double factor) {
        std::vector<uint8_t> pixels(2 * 3);
        EXPECT_EQ(aafPrintFaded({pixels.data(), 2, 3, 2, 0, 0}, "a", 99, 255, factor), 1);
        return pixels[5];
    };
    EXPECT_EQ(faded(0), 0);
    EXPECT_EQ(faded(-1), 0);
    EXPECT_EQ(faded(NAN), 0);
    EXPECT_NEAR(faded(0.5), 255 * 3 / 7, 8);
    EXPECT_GE(faded(1), 248);
    EXPECT_EQ(faded(100), faded(1));
}

TEST_F(Aaf, DamagedAndMissingFontsLeaveGaps) {
    // Three fonts: the third is number 3, and number 4 lies beyond their count.
    for (const int id : {3, 4}) folder.put("font" + std::to_string(id) + ".aaf", smallFont());
    const Bytes good = smallFont();
    Bytes farGlyph = good, otherKind = good;
    farGlyph[12 + 'a' * 8 + 4] = 0xFF;
    otherKind[0] = 'B';
    for (const Bytes& damaged :
         {smallFont(30000), farGlyph, otherKind, Bytes(good.begin(), good.begin() + 2059)}) {
        folder.put("font1.aaf", damaged);
        ASSERT_EQ(aafLoadFonts(), 0);
        aafSelectFont(103);
        for (const int id : {101, 104, 99, 116, 200}) {
            aafSelectFont(id);
            EXPECT_EQ(aafGetCurrentFont(), 3) << id;
        }
    }
    aafFreeFonts();
    EXPECT_EQ(aafGetStringWidth("aaa"), 0);
    EXPECT_EQ(aafGetLineHeight(), 0);
    EXPECT_EQ(print("a", 99, textUnderline), print("", 99, 0));
}

TEST_F(Aaf, PrintsIntoTheBackBuffer) {
    EXPECT_EQ(aafPrintShaded("a", 0, 0, 0x1F1F1F), 0);  // there is none
    const RendererScreen screen;
    ASSERT_TRUE(screen.ready);
    screen.clear();
    EXPECT_EQ(aafPrintShaded("ab", 10, 10, 0x1F0000), 2);
    EXPECT_EQ(screen.pixel(10, 10), 0);
    EXPECT_EQ(screen.pixel(10, 11), 31 * 224 / 255 << 11);
    EXPECT_EQ(screen.pixel(13, 11), 31 * 128 / 255 << 11);
    // Over every edge.
    for (const int place : {-1, 95, 127, 100000, -100000})
        aafPrintShaded("a^a", place, place, 0x1F);

    EXPECT_EQ(aafPrintToSurface("a", 0, 0, 0x1F, 1), 0);  // there is no camera
    Camera camera;
    camera.screenX = 20;
    camera.screenY = 30;
    cameraSetCurrent(&camera);
    const auto blended = [&](double alpha) {
        screen.clear();
        EXPECT_EQ(aafPrintToSurface("a", 1, 0, 0x1F1F1F, alpha), 1);
        return screen.pixel(21, 31) & 31;
    };
    EXPECT_EQ(blended(1), 31 * 7 / 8);
    EXPECT_EQ(blended(5), 31 * 7 / 8);
    EXPECT_EQ(blended(0.5), 31 * 3 / 8);
    EXPECT_EQ(blended(-1), 0);

    std::array<uint32_t, 256> ramp{};
    ramp[224] = 0x12345678;
    EXPECT_EQ(aafPrintToBuffer16("a", 0, 0, ramp), 1);
    EXPECT_EQ(screen.pixel(20, 31), 0x5678);
    cameraSetCurrent(nullptr);
}

}  // namespace
