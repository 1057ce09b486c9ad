#include "engine3d/polyline.h"

#include "engine3d/viewspace.h"
#include "tests/engine3d/stage.h"

#include <gtest/gtest.h>

namespace {

constexpr int whiteIndex = make::shade(make::Ramp::grey, 15);

struct Drawn {
    int left = 9999, top = 9999, right = -1, bottom = -1, count = 0;
};
Drawn whatShows(const EngineStage& stage) {
    Drawn drawn;
    const auto picture = stage.picture();
    for (int i = 0; i < static_cast<int>(picture.size()); ++i) {
        if (!picture[static_cast<size_t>(i)]) continue;
        const int x = i % stage.width(), y = i / stage.width();
        drawn = {std::min(drawn.left, x), std::min(drawn.top, y), std::max(drawn.right, x),
                 std::max(drawn.bottom, y), drawn.count + 1};
    }
    return drawn;
}

TEST(Lines, AreCutAtTheView) {
    EngineStage stage;
    const struct {
        Vector a, b;
        float depth;  // of the farther end that was drawn
    } cases[] = {
        {{0, 0, -5}, {50, 0, -50}, 0},            // behind the eye
        {{-900, 0, 100}, {-900, 50, 700}, 0},     // beside the view
        {{-500, 900, 100}, {900, -500, 100}, 0},  // past its corner
        {{-5000, 0, 100}, {5000, 0, 100}, 100},   // across it
        {{0, 0, 100}, {9000, 0, 200000}, 80000},  // beyond the far distance
    };
    for (const auto& c : cases) {
        float depth = 0;
        stage.frame([&] { depth = polyDrawLine3D(c.a, c.b, whiteIndex); });
        EXPECT_NEAR(depth, c.depth, 0.5f);
        EXPECT_EQ(whatShows(stage).count > 0, c.depth > 0);
    }
    stage.frame([&] { polyDrawLine3D({-5000, 0, 100}, {5000, 0, 100}, whiteIndex); });
    EXPECT_EQ(whatShows(stage).left, 0);
    EXPECT_GE(whatShows(stage).right, 638);
}

// A device that draws no lines and points of its own leaves them to the processor.
TEST(Lines, LookAlikeOnEveryDevice) {
    const auto draw = [] {
        EngineStage stage;
        stage.frame([] {
            polyDrawLine3D({-40, -20, 200}, {60, 30, 300}, whiteIndex);
            polyDrawLineView({-40, 30, 200}, {60, -10, 300}, whiteIndex,
                             make::shade(make::Ramp::red, 15));
            for (int i = 0; i < 20; ++i)
                polyDrawPoint({static_cast<float>(i * 3), 40, 200}, whiteIndex);
        });
        return whatShows(stage);
    };
    const Drawn byDevice = draw();
    D3DDeviceRow plain = direct3DStandardDevice();
    plain.hardware.dwFlags &= ~uint32_t{D3DDD_LINECAPS};
    plain.emulation.dwFlags &= ~uint32_t{D3DDD_LINECAPS};
    direct3DSetDevices({plain});
    const Drawn byProcessor = draw();
    displayResetMachine();
    EXPECT_GT(byDevice.count, 300);
    EXPECT_NEAR(byProcessor.count, byDevice.count, 6);
    EXPECT_NEAR(byProcessor.left, byDevice.left, 1);
    EXPECT_NEAR(byProcessor.right, byDevice.right, 1);
    EXPECT_NEAR(byProcessor.top, byDevice.top, 1);
}

TEST(Lines, OutsideA3DFrameTheNearerOneShowsInTheWindow) {
    std::vector<uint8_t> window(640 * 480);
    EngineStage stage;
    cameraSetView(stage.camera(), {window.data(), 0, 0, 640, 480, 640, {}});
    cameraSetCurrent(&stage.camera());
    polyBeginView();
    const int red = make::shade(make::Ramp::red, 12), blue = make::shade(make::Ramp::blue, 12);
    polyDrawLine3D({-50, 0, 200}, {50, 0, 200}, red);
    polyDrawLine3D({0, -50, 300}, {0, 50, 300}, blue);
    polyDrawPoint({30, 0, 400}, blue);
    EXPECT_EQ(window[640 * 240 + 320], red);
    EXPECT_EQ(window[640 * 200 + 320], blue);
    polyDrawLine3D({0, -50, 150}, {0, 50, 150}, blue);
    EXPECT_EQ(window[640 * 240 + 320], blue);
}

TEST(Points, LandOnTheirNearestPixel) {
    for (const auto& size : {std::pair{640, 480}, {1024, 768}}) {
        const int width = size.first;
        EngineStage stage(width, size.second);
        Vector corner;
        stage.frame([&] { screenToViewDirection((width - 10) << 16, 7 << 16, corner); });
        stage.frame([&] { polyDrawPoint(corner * 500, whiteIndex); });
        const Drawn drawn = whatShows(stage);
        EXPECT_EQ(drawn.count, 1);
        EXPECT_EQ(drawn.left, width - 10);
        EXPECT_EQ(drawn.top, 7);
    }
}

TEST(Points, BeyondTheFarDistanceShowUnlessTheyAreClipped) {
    EngineStage stage;
    const auto shows = [&](bool clip) {
        polySetPointFarClip(clip);
        stage.frame([&] { polyDrawPoint({0, 0, 100000}, whiteIndex); });
        return whatShows(stage).count > 0;
    };
    EXPECT_TRUE(shows(false));
    EXPECT_FALSE(shows(true));
}

TEST(Beams, BeginAtDistance128) {
    EngineStage stage;
    const Vector red{1, 0, 0};
    const auto beam = [&](float z1, float z2) {
        bool drawn = false;
        stage.frame([&] {
            drawn = polyDrawBeam3D({-5, 0, z1}, {40, 0, z2}, red, red, 20, beamClip);
        });
        return drawn;
    };
    EXPECT_FALSE(beam(128.005f, 128.005f));
    EXPECT_FALSE(beam(-50, 20));
    EXPECT_TRUE(beam(50, 500));
    EXPECT_GT(whatShows(stage).count, 100);
}

TEST(Pixels, OutsideTheScreenAreLeftOut) {
    EngineStage stage;
    stage.frame([&] {
        ASSERT_TRUE(polyLockScreen());
        for (const int x : {-1, 639, 640, 100000})
            for (const int y : {-1, 479, 480, -100000}) polyPutPixel(x, y, 0xFFFF);
        polyUnlockScreen();
    });
    EXPECT_EQ(whatShows(stage).count, 1);
}

}  // namespace
