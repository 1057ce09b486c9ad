#include "game/frontend/screenblit.h"

#include "engine3d/renderer.h"
#include "tests/support/windowsystem.h"

#include <gmock/gmock.h>

namespace {

// On a display of 800 x 600, where the screen's 640 x 480 are a quarter larger.
class ScreenBlits : public testing::Test {
protected:
    ScreenBlits() {
        d3d_InstallVideoRenderer();
        videoSetDisplaySize(1, 800, 600);
        EXPECT_EQ(videoSetMode640x480x16(), 0);
        videoSetPaletteRange(std::vector<uint8_t>{63, 0, 63, 63, 0, 0, 0, 63, 0}, 1, 3);
        blitHookWbxOnly();
    }
    ~ScreenBlits() override { videoShutdown(); }

    static void draw(int color, int x, int y, int width, int height) {
        const std::vector<uint8_t> pixels(static_cast<size_t>(width * height),
                                          static_cast<uint8_t>(color));
        screenBlitWindow(pixels.data(), width, height, 0, 0, width, height, x, y);
    }
    // The rectangle on the display that has this colour.
    static Rect found(int color, int mode = lockFrontBuffer) {
        Rect area{10000, 10000, -1, -1};
        if (!d3d_LockBackBuffer(mode)) return area;
        const BackBufferLock& screen = d3d_BackBuffer();
        for (int y = 0; y < screen.height; ++y)
            for (int x = 0; x < screen.width; ++x)
                if (screen.row(y)[x] == screenColor16[static_cast<size_t>(color)])
                    rectUnion(area, {x, y, x, y}, area);
        d3d_UnlockBackBuffer();
        return area;
    }

    WindowSystem system;
};

}  // namespace

TEST_F(ScreenBlits, ScaleEachPixelToItsPlaces) {
    draw(2, 100, 100, 40, 20);
    EXPECT_EQ(found(2), (Rect{125, 125, 174, 149}));
    draw(2, 600, 460, 100, 100);
    EXPECT_EQ(found(2), (Rect{125, 125, 799, 599}));
    draw(3, 640, 0, 10, 10);
    draw(3, -10, -10, 10, 10);
    EXPECT_TRUE(found(3).empty());
    blitDisable();
    draw(3, 0, 0, 10, 10);
    EXPECT_TRUE(found(3).empty());
}

TEST_F(ScreenBlits, AStrokeIsEquallyStrongEverywhere) {
    const auto strength = [](int x) {
        draw(2, 90, 50, 40, 5);
        draw(3, x, 50, 1, 5);
        int green = 0;  // only the stroke's color has some
        if (!d3d_LockBackBuffer(lockFrontBuffer)) return 0;
        for (int at = 110; at < 165; ++at) green += d3d_BackBuffer().row(64)[at] >> 5 & 63;
        d3d_UnlockBackBuffer();
        return green;
    };
    for (int x = 100; x < 108; ++x) EXPECT_NEAR(strength(x), 1.25 * 63, 4) << x;
}

TEST_F(ScreenBlits, ClampingMovesWhatWouldStickOut) {
    blitSetClampRect(100, 100, 200, 200);
    draw(2, 280, 0, 40, 40);
    EXPECT_EQ(found(2), (Rect{325, 125, 374, 174}));
    blitClearClampRect();
}

TEST_F(ScreenBlits, TheViewShowsThroughTheHole) {
    blitSetViewRect(100, 100, 200, 200);
    d3d_SetDirtyRectMode(1);
    // A window over the view: a frame with the hole in it.
    std::vector<uint8_t> window(240 * 240, 2);
    for (size_t y = 40; y < 200; ++y) std::fill_n(&window[y * 240 + 40], 160, uint8_t{1});
    screenBlitWindow(window.data(), 240, 240, 0, 0, 240, 240, 80, 80);
    EXPECT_TRUE(found(1, lockColour).empty());
    EXPECT_EQ(found(2, lockColour), (Rect{100, 100, 399, 399}));
    // The view's own place on the front buffer waits for the next frame.
    EXPECT_EQ(found(2), (Rect{100, 100, 399, 399}));
    ASSERT_TRUE(d3d_LockBackBuffer(lockFrontBuffer));
    EXPECT_EQ(d3d_BackBuffer().row(130)[130], 0);
    d3d_UnlockBackBuffer();
    d3d_SetDirtyRectMode(0);
}

// At a station whose viewer rests, as under the bar that leads to the others.
TEST_F(ScreenBlits, AWindowOverARestingViewHasNoEdgeOfTheHole) {
    blitSetViewRect(100, 100, 200, 200);
    d3d_SetDirtyRectMode(1);
    draw(1, 100, 100, 200, 200);
    d3d_SetDirtyRectMode(0);
    draw(2, 152, 80, 300, 100);
    EXPECT_TRUE(found(1).empty());
    EXPECT_EQ(found(2), (Rect{190, 100, 564, 224}));
}

TEST_F(ScreenBlits, ThePointersOwnColourIsLeftOut) {
    const std::vector<uint8_t> pixels{2, 3, 2};
    draw(1, 0, 0, 10, 10);
    screenBlitTransparent(pixels.data(), 3, 1, 0, 0, 3, 1, 4, 4, 3);
    EXPECT_TRUE(found(3).empty());
    EXPECT_TRUE(found(2).contains(5, 5));
}
