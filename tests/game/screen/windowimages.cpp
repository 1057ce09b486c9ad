#include "game/screen/windowimages.h"

#include "base/random.h"
#include "tests/game/screen/layer.h"
#include "tools/formats/picture.h"

namespace {

using testing::ElementsAre;
using Pixels = std::vector<uint8_t>;

using WindowImages = ScreenLayer;

}  // namespace

TEST_F(WindowImages, PicturesFillTheirWindow) {
    make::Picture picture(4, 2);
    for (size_t i = 0; i < 8; ++i) picture.pixels[i] = static_cast<uint8_t>(i + 1);
    system.folder.put("small.pcx", make::packPcx(picture));
    system.folder.put("gfx/small.pcx", make::packPcx(picture));
    open("w", {0, 0, 7, 3});
    int displayed = 0;
    nwinSetHooks(
        {.display = [&](int, NamedWindow&, const uint8_t*, int width, int) { displayed = width; }});
    ASSERT_EQ(nwinDisplayRaw("small.pcx"), 1);
    EXPECT_EQ(displayed, 4);
    EXPECT_EQ(Pixels(nwinGetBuffer(), nwinGetBuffer() + 16),
              (Pixels{1, 1, 2, 2, 3, 3, 4, 4, 1, 1, 2, 2, 3, 3, 4, 4}));
    EXPECT_EQ(nwinDisplayImage("none.pcx"), 0);
    nwinDrawImageFile("small.pcx", 6, 3, 4, 2);
    nwinDrawImageFileScaled("small.pcx", -4, -2, 100, 50);
    EXPECT_EQ(nwinDisplayMasked("small.pcx", {}), 1);
    EXPECT_EQ(colorGetPalette()[3], colorGetTablePalette()[3]);
}

TEST_F(WindowImages, CopiesAreCutByPictureAndWindow) {
    open("w", {0, 0, 3, 3});
    const Pixels source{1, 2, 3, 4, 0, 6};
    nwinBlit(source.data(), 3, 2, -1, -1, 100, 100);
    EXPECT_EQ(at(0, 0), 0);
    EXPECT_EQ(at(1, 0), 6);
    nwinBlitTransparent(source.data(), 3, 2, 2, 3, 3, 2);
    EXPECT_EQ(std::vector({at(2, 3), at(3, 3)}), std::vector({1, 2}));
    nwinBlitTransparent(source.data(), 3, 2, 0, 0, 0, 2);
    nwinBlitScaled(source.data(), 3, 2, -8000, -9000, 10000, 10000);
    EXPECT_EQ(at(2, 2), 6);
    nwinBlit(source.data(), 3, 2, -2147483647 - 1, 2147483647, 3, 2);
    nwinBlitScaled(source.data(), 3, 2, 0, 0, 6, 4);
    EXPECT_EQ(std::vector({at(0, 0), at(1, 1), at(2, 0), at(3, 3)}), std::vector({1, 1, 2, 0}));
}

TEST_F(WindowImages, ScalingTakesTheNearestPixel) {
    const Pixels source{1, 2, 3, 4, 5, 6};
    Pixels small(2), large(24);
    imageScale(small.data(), 2, 1, source.data(), 3, 2);
    EXPECT_THAT(small, ElementsAre(1, 2));
    imageScale(large.data(), 6, 4, source.data(), 3, 2);
    EXPECT_EQ(large,
              (Pixels{1, 1, 2, 2, 3, 3, 1, 1, 2, 2, 3, 3, 4, 4, 5, 5, 6, 6, 4, 4, 5, 5, 6, 6}));
    imageScale(small.data(), 2, 1, source.data(), 0, 2);
    Pixels centred(5);
    imageCopyCentred(centred.data(), 5, 1, source.data(), 3, 1);
    EXPECT_THAT(centred, ElementsAre(0, 1, 2, 3, 0));
    imageCopyCentred(small.data(), 1, 2, source.data(), 3, 2);
    EXPECT_THAT(small, ElementsAre(2, 5));
}

TEST_F(WindowImages, FramesRepeatTheirEdgesAndKeepTheirCorners) {
    // Cells of 2 x 2 with one number each.
    Pixels frame(36);
    for (size_t i = 0; i < 36; ++i) frame[i] = static_cast<uint8_t>(1 + i / 12 * 3 + i % 6 / 2);
    Pixels filled(7 * 5);
    nwinFill3x3(frame.data(), 6, 6, filled.data(), 7, 5);
    EXPECT_EQ(filled, (Pixels{1, 1, 2, 2, 2, 3, 3, 1, 1, 2, 2, 2, 3, 3, 4, 4, 5, 5,
                              5, 6, 6, 7, 7, 8, 8, 8, 9, 9, 7, 7, 8, 8, 8, 9, 9}));
    nwinFill3x3(frame.data(), 2, 6, filled.data(), 7, 5);
    nwinFill3x3(frame.data(), 6, 6, filled.data(), 1, 1);
    EXPECT_EQ(filled[0], 9);
}

TEST_F(WindowImages, MasksSkipCopyAndBlend) {
    const Pixels colors{9, 9, 10, 11, 12, 255, 255, 255}, background(8, 0);
    // Two are left out, three copied, three blended and padded.
    const Pixels mask{0x80, 2, 0x40, 3, 0, 3, 255, 0, 128, 0};
    Pixels drawn(8, 77);
    imageRleDecode(colors.data(), 8, 1, 8, background.data(), mask, drawn.data(), 8);
    EXPECT_EQ(std::vector(drawn.begin(), drawn.begin() + 6), (Pixels{77, 77, 10, 11, 12, white}));
    EXPECT_EQ(drawn[6], black);
    EXPECT_EQ(drawn[7], colorRgb15ToIndex(15 << 10 | 15 << 5 | 15));

    Pixels clipped(8, 77);
    imageRleBlend(colors.data(), 8, background.data(), mask, clipped.data(), 8, 3, 0, 6, 1);
    EXPECT_THAT(clipped, ElementsAre(77, 77, 77, 11, 12, white, 77, 77));
    // Runs past the row, and streams that end too early.
    DecorRandom random(3);
    const Pixels wide(64 * 8);
    for (int i = 0; i < 20000; ++i) {
        Pixels damaged(static_cast<size_t>(random.next() % 40));
        for (uint8_t& byte : damaged)
            byte = static_cast<uint8_t>(random.next() % 3 ? random.next() % 4 * 64
                                                          : random.next() % 70);
        Pixels target(64 * 8);
        imageRleDecode(wide.data(), 64, 8, 64, wide.data(), damaged, target.data(), 64);
        imageRleBlend(wide.data(), 64, wide.data(), damaged, target.data(), 64, -5, 2, 90, 8);
    }
}
