#include "game/picture/images.h"

#include "base/log.h"
#include "engine3d/texturecache.h"
#include "game/picture/bmp.h"
#include "game/picture/pcx.h"
#include "platform/directdraw.h"
#include "tests/support/datafolder.h"
#include "tools/formats/picture.h"
#include "Wbx/color.h"

#include <algorithm>
#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {

using testing::Each;
using testing::ElementsAre;

class Images : public testing::Test {
protected:
    Images() {
        // The formats of the device: opaque, one bit of alpha, four bits.
        d3d_ResetTextureFormats();
        for (const DDPIXELFORMAT& format :
             {DDPIXELFORMAT{DDPF_RGB, 16, 0xF800, 0x7E0, 0x1F, 0},
              DDPIXELFORMAT{DDPF_RGB | DDPF_ALPHAPIXELS, 16, 0x7C00, 0x3E0, 0x1F, 0x8000},
              DDPIXELFORMAT{DDPF_RGB | DDPF_ALPHAPIXELS, 16, 0xF00, 0xF0, 0xF, 0xF000}}) {
            DDSURFACEDESC offered;
            offered.pixelFormat = format;
            d3d_EnumTextureFormatCallback(offered);
        }
    }

    OpenDataFolder folder;
};

make::Picture stripes(int width, int height) {
    make::Picture picture(width, height);
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) picture.at(x, y) = uint8_t(x < 3 ? 200 + x : y + 1);
    return picture;
}

TEST_F(Images, ReadsPcxPicturesOfAnyWidth) {
    for (const int width : {1, 5, 64, 321}) {
        const make::Picture picture = stripes(width, 7);
        folder.put("a.pcx", make::packPcx(picture));
        const Image image = imageLoad("a.PCX");
        EXPECT_EQ(image.width, width);
        EXPECT_EQ(image.height, 7);
        EXPECT_EQ(image.pixels, picture.pixels);
        EXPECT_EQ(imageGetPalette()[3 * 17 + 2], make::sharedPalette()[17].b);
    }
    EXPECT_FALSE(imageLoad("missing.pcx"));
    EXPECT_FALSE(imageLoad("a"));
}

TEST_F(Images, ReadsNoMoreOfAPcxThanThereIs) {
    const Bytes good = make::packPcx(stripes(20, 10));
    const auto changed = [&good](std::initializer_list<std::pair<size_t, int>> bytes) {
        Bytes file = good;
        for (const auto& [offset, value] : bytes) file[offset] = uint8_t(value);
        return file;
    };
    const Bytes impossible[] = {
        changed({{8, 0}, {4, 1}}),       // the right edge left of the left one
        changed({{9, 255}, {11, 255}}),  // enormous
        changed({{66, 0}, {67, 0}}),     // lines of no length
        {good.begin(), good.begin() + 127},
    };
    for (const Bytes& file : impossible) {
        folder.put("a.pcx", file);
        EXPECT_FALSE(imageLoad("a.pcx")) << &file - impossible;
    }

    // Cut off, or with lines that are shorter than the picture: what is missing stays empty.
    folder.put("a.pcx", std::span(good).first(140));
    EXPECT_EQ(imageLoad("a.pcx").pixels.size(), 200u);
    EXPECT_THAT(imageGetPalette(), Each(255));
    folder.put("a.pcx", changed({{66, 4}}));
    const Image narrow = imageLoad("a.pcx");
    EXPECT_EQ(narrow.pixels[0], 200);
    EXPECT_EQ(narrow.pixels[19], 0);
    // A version without a palette ignores what looks like one.
    folder.put("a.pcx", changed({{1, 3}}));
    EXPECT_TRUE(imageLoad("a.pcx"));
    EXPECT_THAT(imageGetPalette(), Each(255));
}

// A BMP file by hand: rows from the bottom up, with so many bytes behind each.
Bytes bmpOf(int width, int height, size_t padding, uint32_t offset = 54) {
    ByteWriter file;
    file.text("BM");
    file.zeros(8);
    file.u32le(offset);
    file.u32le(40);
    file.u32le(uint32_t(width));
    file.u32le(uint32_t(height));
    file.u16le(1);
    file.u16le(24);
    file.zeros(24);
    file.zeros(offset - 54);
    for (int y = height - 1; y >= 0; --y) {
        for (int x = 0; x < width; ++x)
            for (const int channel : {3, 2, 1}) file.u8(uint8_t(y * 100 + x * 10 + channel));
        file.zeros(padding);
    }
    return file.data;
}

TEST_F(Images, WhatIsNoPictureIsTold) {
    Bytes file = make::packPcx(make::Picture(4, 3));
    folder.put("one.pcx", file);
    file[65] = 3;
    folder.put("planes.pcx", file);
    folder.put("renamed.pcx", std::string_view("\x89PNG\r\n\x1A\n\0\0\0\rIHDR\0\0\2\x80", 20));
    std::vector<std::string> told;
    logSetListener([&told](Complaint, std::string_view text) { told.emplace_back(text); });
    EXPECT_TRUE(imageLoad("one.pcx"));
    for (const char* const name : {"planes.pcx", "renamed.pcx", "nowhere.pcx"})
        EXPECT_FALSE(imageLoad(name));
    EXPECT_TRUE(imageLoadWithAlpha("one.pcx", "nomask.pcx", false));
    logSetListener({});
    EXPECT_THAT(told, ElementsAre("planes.pcx: this is no PCX picture of 256 colours",
                                  "renamed.pcx: this is no PCX picture of 256 colours",
                                  "Missing picture: nowhere.pcx", "Missing picture: nomask.pcx"));
}

TEST_F(Images, OurBmpFilesPadTheirRows) {
    EXPECT_EQ(make::packBmp({3, 2, std::vector<make::Colour>(6)}).size(), 54u + 2 * 12);
}

TEST_F(Images, ReadsBmpFilesWithAndWithoutPadding) {
    const std::vector<uint8_t> expected = {1,   2,   3,   11,  12,  13,  21,  22,  23,
                                           101, 102, 103, 111, 112, 113, 121, 122, 123};
    for (const Bytes& file : {bmpOf(3, 2, 0), bmpOf(3, 2, 3), bmpOf(3, 2, 3, 70)}) {
        folder.put("a.bmp", file);
        EXPECT_EQ(bmpRead(GamePath("a.bmp")).pixels, expected);
    }
    const Bytes good = bmpOf(3, 2, 0);
    const auto changed = [&good](size_t offset, uint32_t value) {
        ByteWriter file;
        file.data = good;
        file.setU32le(offset, value);
        return file.data;
    };
    const Bytes bad[] = {
        changed(0, 0),
        changed(14, 12),
        changed(18, 0),
        changed(18, 0x80000003),
        changed(22, 0xFFFFFFFE),
        changed(22, 0x7FFFFFFF),
        changed(26, 8 << 16 | 1),
        changed(30, 1),
        changed(10, 1000),
        {good.begin(), good.end() - 1},
        {good.begin(), good.begin() + 53},
    };
    for (const Bytes& file : bad) {
        folder.put("a.bmp", file);
        EXPECT_FALSE(bmpRead(GamePath("a.bmp"))) << &file - bad;
    }
}

TEST_F(Images, WritesAScreenThatItCanRead) {
    constexpr BmpChannel red{31, 11}, green{63, 5}, blue{31, 0};
    const uint16_t screen[2][4] = {{0xFFFF, 0xF800, 0x7E0, 1}, {0x1F, 0, 0, 2}};
    ASSERT_EQ(bmpWrite("shot.bmp", 3, 2, sizeof screen[0], screen, red, green, blue), 1);
    EXPECT_THAT(bmpRead(GamePath("shot.bmp")).pixels,
                ElementsAre(255, 255, 255, 255, 0, 0, 0, 255, 0, 0, 0, 255, 0, 0, 0, 0, 0, 0));
    EXPECT_EQ(folder.written("shot.bmp").size(), 54u + 2 * 12);
    EXPECT_EQ(bmpWrite("..\\..\\shot.bmp", 3, 2, 8, screen, red, green, blue), 0);
}

TEST_F(Images, TextureFormatFollowsTheAlphaPicture) {
    make::Photo color{2, 1, {{255, 0, 0}, {0, 0, 255}}};
    folder.put("a.bmp", make::packBmp(color));
    const auto load = [&](uint8_t first, uint8_t second, bool force = false) {
        make::Photo alpha{2, 1, {{first, first, first}, {second, second, second}}};
        folder.put("alpha.bmp", make::packBmp(alpha));
        return imageLoadWithAlpha("a.bmp", "alpha.bmp", force);
    };
    const Image opaque = imageLoadWithAlpha("a.bmp", "", false);
    EXPECT_EQ(opaque.formatIndex, 0);
    EXPECT_THAT(opaque.texels, ElementsAre(0xF800, 0x1F));
    const Image onOff = load(255, 0);
    EXPECT_EQ(onOff.formatIndex, 1);
    EXPECT_THAT(onOff.texels, ElementsAre(0xFC00, 0x1F));
    const Image levels = load(255, 128);
    EXPECT_EQ(levels.formatIndex, 4);
    EXPECT_THAT(levels.texels, ElementsAre(0xFF00, 0x700F));
    const Image forced = load(255, 0, true);
    EXPECT_EQ(forced.formatIndex, 4);
    EXPECT_THAT(forced.texels, ElementsAre(0xFF00, 0x800F));

    folder.put("alpha.bmp", make::packBmp({1, 1, {{0, 0, 0}}}));
    EXPECT_FALSE(imageLoadWithAlpha("a.bmp", "alpha.bmp", false));
    EXPECT_FALSE(imageLoadWithAlpha("missing.bmp", "alpha.bmp", false));
}

TEST_F(Images, RemapsToThePaletteOfTheTables) {
    ColorPalette palette{};  // only 9 is white, and 0, which stands for nothing
    std::fill_n(&palette[0], 3, uint8_t(255));
    std::fill_n(&palette[27], 3, uint8_t(255));
    std::array<uint8_t, 256> excluded{};
    excluded[0] = 1;
    colorBuildTables(palette, excluded);

    make::Picture picture(3, 1);
    picture.pixels = {0, make::shade(make::Ramp::grey, 15), make::shade(make::Ramp::grey, 0)};
    folder.put("a.pcx", make::packPcx(picture));
    EXPECT_THAT(imageLoadRemapped("a.pcx").pixels, ElementsAre(0, 9, 1));

    std::vector<uint8_t> pixels = {0, 1, 2};
    ColorPalette six{};
    std::fill_n(&six[3], 3, uint8_t(63));
    imageRemapToPalette6(pixels, six);
    EXPECT_THAT(pixels, ElementsAre(0, 9, 1));

    // A BMP picture comes in these colours at once.
    folder.put("a.bmp", make::packBmp({2, 1, {{0, 0, 0}, {255, 255, 255}}}));
    EXPECT_THAT(imageLoadRemapped("a.bmp").pixels, ElementsAre(1, 9));
}

}  // namespace
