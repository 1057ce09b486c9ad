#include "Wbx/video.h"

#include "engine3d/renderer.h"
#include "tests/support/windowsystem.h"
#include "Wbx/color.h"

#include <gmock/gmock.h>

namespace {

// Keeps the last picture that the player was shown.
class Presenter : public ScreenPresenter {
public:
    bool setMode(int, int) override { return true; }
    void show(const ScreenPicture& picture) override {
        width = picture.width;
        pixels.clear();
        for (int y = 0; y < picture.height; ++y) {
            const uint8_t* row = picture.pixels + static_cast<ptrdiff_t>(y) * picture.pitch;
            for (int x = 0; x < picture.width; ++x)
                pixels.push_back(
                    picture.bitsPerPixel == 8 ? row[x] : reinterpret_cast<const uint16_t*>(row)[x]);
        }
    }
    void pace() override {}

    int at(int x, int y) {
        screenShowChanges(true);
        return pixels[static_cast<size_t>(y * width + x)];
    }

    int width = 0;
    std::vector<uint16_t> pixels;
};

class Video : public testing::Test {
protected:
    Video() {
        d3d_InstallVideoRenderer();
        screenSetPresenter(&presenter);
    }
    ~Video() override {
        videoShutdown();
        screenSetPresenter(nullptr);
        displayResetMachine();
    }
    // A square of one colour.
    static int draw(int color, int x, int y, int size) {
        const std::vector<uint8_t> pixels(static_cast<size_t>(size * size),
                                          static_cast<uint8_t>(color));
        return screenBlitWindow(pixels.data(), size, size, 0, 0, size, size, x, y);
    }

    WindowSystem system;
    Presenter presenter;
};

}  // namespace

TEST_F(Video, FiveRowsOfTheTableAreRefused) {
    int refused = 0;
    for (const VideoMode& mode : videoModes) {
        const Rect before = ScreenRect;
        if (mode.set() == -1) {
            ++refused;
            EXPECT_EQ(ScreenRect, before);
        } else {
            EXPECT_EQ(ScreenRect, (Rect{0, 0, mode.width - 1, mode.height - 1}));
        }
    }
    EXPECT_EQ(refused, 5);
    EXPECT_EQ(videoSetModeSized(640, 400, 1), -1);
    EXPECT_EQ(videoSetModeSized(640, 400, 0), 0);
}

TEST_F(Video, AnotherModeKeepsTheColours) {
    ASSERT_EQ(videoSetMode640x480(), 0);
    int changes = 0;
    videoSetPaletteChangedHook([&] { return ++changes; });
    EXPECT_EQ(videoSetPaletteEntry(7, 10, 20, 63), 1);
    ASSERT_EQ(videoSetMode800x600(), 0);
    int red, green, blue;
    ASSERT_EQ(videoGetPaletteEntry(7, red, green, blue), 0);
    EXPECT_EQ(std::vector({red, green, blue}), std::vector({10, 20, 63}));
    EXPECT_EQ(changes, 2);
    EXPECT_EQ(videoGetPaletteEntry(256, red, green, blue), -1);
}

TEST_F(Video, ColoursOfTheSixteenBitScreenLoseTheirLowBits) {
    ASSERT_EQ(videoSetMode640x480x16(), 0);
    videoSetPaletteEntry(5, 63, 0, 0);
    videoSetPaletteRange(std::vector<uint8_t>{0, 63, 0, 0, 0, 63}, 6, 2);
    EXPECT_EQ(screenColor16[5], 0xF800);
    EXPECT_EQ(screenColor16[6], 0x07E0);
    EXPECT_EQ(screenColor16[7], 0x001F);
    int red, green, blue;
    videoGetPaletteEntry(5, red, green, blue);
    EXPECT_EQ(red, 62);
    videoGetPaletteEntry(6, red, green, blue);
    EXPECT_EQ(green, 63);
}

TEST_F(Video, CopiesAreCutAtTheScreensEdges) {
    for (const auto set : {videoSetMode640x480, videoSetMode640x480x16}) {
        ASSERT_EQ(set(), 0);
        videoSetPaletteEntry(9, 63, 63, 63);
        EXPECT_EQ(draw(9, -10, -10, 20), 0);
        EXPECT_EQ(draw(9, 630, 470, 20), 0);
        EXPECT_EQ(draw(9, 700, 20, 20), 0);
        const int white = screenBlitTransparent ? 0xFFFF : 9;
        EXPECT_EQ(presenter.at(9, 9), white);
        EXPECT_EQ(presenter.at(10, 9), 0);
        EXPECT_EQ(presenter.at(639, 479), white);
        EXPECT_EQ(presenter.at(629, 479), 0);
    }
    const std::vector<uint8_t> pixels{9, 3, 9};
    screenBlitTransparent(pixels.data(), 3, 1, 0, 0, 3, 1, 100, 100, 3);
    EXPECT_EQ(presenter.at(100, 100), 0xFFFF);
    EXPECT_EQ(presenter.at(101, 100), 0);
}

TEST_F(Video, NothingIsDrawnInTheBackgroundAndLostSurfacesComeBack) {
    ASSERT_EQ(videoSetMode640x480(), 0);
    displayFailCalls("Lock", DDERR_SURFACELOST);
    EXPECT_EQ(draw(9, 0, 0, 10), 0);
    EXPECT_EQ(presenter.at(0, 0), 9);
    displayFailCalls("Lock", DDERR_SURFACEBUSY);
    EXPECT_EQ(draw(8, 0, 0, 10), DDERR_SURFACEBUSY);
    displayFailCalls("Lock", DDERR_SURFACELOST);
    displayFailCalls("Restore", DDERR_GENERIC);
    EXPECT_EQ(draw(8, 0, 0, 10), DDERR_GENERIC);
    system.window.activate(false);
    inputPumpMessages();
    EXPECT_EQ(draw(8, 0, 0, 10), 0);
    EXPECT_EQ(presenter.at(0, 0), 9);
}

TEST_F(Video, AFailedStepLeavesNoMode) {
    for (const char* step : {"SetDisplayMode", "CreateSurface", "CreatePalette"}) {
        displayFailCalls(step, DDERR_GENERIC, 1);
        EXPECT_EQ(videoSetMode640x480(), -1) << step;
        EXPECT_EQ(videoGetPalette(), nullptr);
    }
    displayFailCalls("CreateSurface", E_OUTOFMEMORY, 1);
    EXPECT_EQ(videoSetMode640x480x16(), -1);
    EXPECT_EQ(videoSetMode640x480x16(), 0);
}

// The renderer collects what is drawn between two flips; the rest of the screen stays.
TEST_F(Video, CollectingCarriesTheRestOfTheScreenOver) {
    videoSetDisplaySize(1, 800, 600);
    ASSERT_EQ(videoSetMode640x480x16(), 0);
    EXPECT_EQ(ScreenRect, (Rect{0, 0, 639, 479}));
    videoSetPaletteEntry(1, 63, 0, 0);
    videoSetPaletteEntry(2, 0, 63, 0);
    draw(1, 0, 0, 50);
    draw(1, 750, 550, 50);
    for (int frame = 0; frame < 3; ++frame) {
        videoCollectDirtyRects(1);
        videoCollectDirtyRects(1);
        EXPECT_THAT(videoPendingRects(), testing::ElementsAre(Rect{0, 0, 799, 599}));
        draw(2, 20 + frame * 100, 20, 10);
        EXPECT_EQ(presenter.at(20 + frame * 100, 20), frame == 0 ? 0xF800 : 0) << "not yet";
        videoCollectDirtyRects(0);
        EXPECT_EQ(presenter.at(20 + frame * 100, 20), 0x07E0);
        EXPECT_EQ(presenter.at(20, 20), 0x07E0);
        EXPECT_EQ(presenter.at(10, 10), 0xF800);
        EXPECT_EQ(presenter.at(799, 599), 0xF800);
    }
    EXPECT_FALSE(videoIsCollecting());
}
