#include "engine3d/camera.h"

#include "engine3d/viewspace.h"
#include "tests/engine3d/stage.h"

#include <gtest/gtest.h>

namespace {

constexpr float quarterTurn = 1.5707964f;

// A camera over a window of its own, outside any 3D frame.
struct PlainView {
    explicit PlainView(int width = 640, int height = 480)
        : pixels(static_cast<size_t>(width * height)),
          camera(cameraCreate({pixels.data(), 0, 0, width, height, width,
                               [this](int, int x0, int y0, int x1, int y1) {
                                   shown.push_back({x0, y0, x1, y1});
                                   return 0;
                               }},
                              quarterTurn, 1, 1, 5000, 1, 0)) {
        cameraSetCurrent(camera.get());
    }
    std::vector<uint8_t> pixels;
    std::vector<std::array<int, 4>> shown;
    std::unique_ptr<Camera> camera;
};

}  // namespace

TEST(Camera, ProjectsByItsFieldOfViewAndTheScreensSize) {
    PlainView window;
    const Camera& camera = *window.camera;
    EXPECT_NEAR(camera.tanHalfX, 1, 1e-5);
    EXPECT_NEAR(camera.tanHalfY, 0.75, 1e-5);
    EXPECT_NEAR(camera.scaleX, 320, 1e-3);
    EXPECT_NEAR(camera.scaleY, 320, 1e-3);
    EXPECT_NEAR(camera.leftEdgeX, 0.70711, 1e-4);
    cameraSetResolution(1024, 768);
    cameraSetCurrent(window.camera.get());
    EXPECT_NEAR(camera.scaleXScaled, 512, 1e-3);
    EXPECT_EQ(camera.halfHeightScaled, 384);
    EXPECT_NEAR(camera.scaleX, 320, 1e-3);
}

TEST(Camera, AFreedCameraIsCurrentNoMore) {
    PlainView window;
    cameraFree(window.camera);
    EXPECT_EQ(cameraGetCurrent(), nullptr);
    EXPECT_EQ(cameraGetBuffer(), nullptr);
    EXPECT_EQ(cameraGetWidth(), 0);
    cameraClear();
    cameraPresent();
}

TEST(Camera, ClearsAndShowsWhatWasTouched) {
    PlainView window(650, 480);
    EXPECT_EQ(window.camera->tilesX, 41);
    cameraSetBackground(7);
    cameraClear();
    EXPECT_EQ(window.pixels[649], 7);
    cameraPresent();
    EXPECT_EQ(window.shown.back(), (std::array{0, 0, 650, 480}));
    cameraClear();
    cameraClear();
    window.shown.clear();

    cameraMarkTile(645, 20);
    window.pixels[650 * 20 + 645] = 99;
    window.pixels[0] = 99;
    cameraClear();
    EXPECT_EQ(window.pixels[650 * 20 + 645], 7);
    EXPECT_EQ(window.pixels[0], 99);
    cameraPresent();
    ASSERT_EQ(window.shown.size(), 1u);
    EXPECT_EQ(window.shown[0], (std::array{640, 16, 649, 31}));
    cameraClear();
    cameraPresent();
    EXPECT_EQ(window.shown.size(), 1u);
}

TEST(Camera, FogGrowsFromStartToEnd) {
    PlainView window;
    cameraSetFog(window.camera.get(), 5, 0, 1, 0, 0.75f);
    EXPECT_NEAR(cameraFogAmount(2499.5f), 0.375, 1e-5);
    EXPECT_NEAR(cameraFogAmount(6000), 0.75, 1e-5);
    EXPECT_EQ(cameraFogAmount(-3), cameraFogAmount(1));
    cameraSetFog(window.camera.get(), 0, 0, 0, 0, 0);
    EXPECT_EQ(cameraFogAmount(100), 0);
}

TEST(Camera, AnOverlayLargerThanTheViewIsCut) {
    PlainView window(16, 16);
    const std::vector<uint8_t> picture(20 * 20, 9);
    cameraSetOverlay(window.camera.get(), picture.data(), 20, 20);
    cameraDrawOverlay();
    EXPECT_EQ(std::ranges::count(window.pixels, 9), 256);
}

TEST(Camera, AnOverlayCoversTheViewOnLargeDisplays) {
    EngineStage stage(1024, 768);
    std::vector<uint8_t> picture(640 * 480);
    picture[320 * 640 + 100] = picture[479 * 640 + 639] = 9;
    screenColor16[9] = 0xFFFF;
    cameraSetOverlay(&stage.camera(), picture.data(), 640, 480);
    stage.frame([] {}, cameraDrawOverlay);
    std::vector<std::pair<int, int>> white;
    for (int y = 0; y < 768; ++y)
        for (int x = 0; x < 1024; ++x)
            if (stage.pixel(x, y) == 0xFFFFFF) white.emplace_back(x, y);
    EXPECT_EQ(white, (std::vector<std::pair<int, int>>{
                         {160, 512}, {1022, 766}, {1023, 766}, {1022, 767}, {1023, 767}}));
}

TEST(RleImage, KeepsRunsOfARow) {
    const uint8_t row[] = {5, 0, 0};
    const RleImage image = imageEncodeRle(row, 3, 1);
    EXPECT_EQ(image.data, (std::vector<uint8_t>{1, 0, 0, 0, 5, 0, 0, 0, 2, 0, 0, 0x80}));
    EXPECT_EQ(imageRleGetPixel(image, 0, 0), 5);
    EXPECT_EQ(imageRleGetPixel(image, 1, 0), 0);
    EXPECT_EQ(imageRleGetPixel(image, 3, 0), 0);
    EXPECT_FALSE(imageEncodeRle(row, 0, 1));

    uint8_t out[] = {7, 7, 7};
    imageRleDraw8(image, out, 3);
    EXPECT_EQ(out[0], 5);
    EXPECT_EQ(out[1], 7) << "what is transparent stays";
}

TEST(RleImage, IsCutAtTheScreensEdges) {
    EngineStage stage;
    screenColor16[9] = 0xFFFF;
    const std::vector<uint8_t> picture(100 * 100, 9);
    const RleImage image = imageEncodeRle(picture.data(), 100, 100);
    for (const auto& [x, y] : {std::pair{-50, -50}, {600, 440}, {-200, 0}, {0, 5000}})
        EXPECT_TRUE(blitRleToBackBuffer(image, x, y));
    EXPECT_EQ(stage.pixel(49, 49), 0xFFFFFFu);
    EXPECT_EQ(stage.pixel(50, 49), 0u);
    EXPECT_EQ(stage.pixel(639, 479), 0xFFFFFFu);
}

TEST(ViewSpace, DepthIsZeroAtDistance128) {
    PlainView window;
    Vector point;
    viewProjectPointZ({0, 0, 128}, point);
    EXPECT_EQ(point, (Vector{320, 240, 0}));
    viewProjectPointZ({64, 64, 256}, point);
    EXPECT_NEAR(point.x, 400, 1e-3);
    EXPECT_NEAR(point.y, 160, 1e-3);
    EXPECT_NEAR(point.z, 16383.5, 1e-3);
    ScreenPoint fixed;
    viewProjectPoint({0, 0, 128}, fixed);
    EXPECT_EQ(fixed.depth, 65536);
    viewProjectPoint({0, 0, -0.0f}, fixed);
    EXPECT_EQ(fixed.depth, 0);
    EXPECT_EQ(fixed.x, 320 << 16) << "as it was";
    viewProjectPoint({1000, 0, 1}, fixed);
    EXPECT_EQ(fixed.x, INT32_MAX) << "near points keep to the range of their numbers";
    EXPECT_EQ(fixed.depth, INT32_MIN);
}

TEST(ViewSpace, ARayThroughAProjectedPointMeetsIt) {
    EngineStage stage(1024, 768);
    objectSetPosition(stage.eye(), 100, -50, 20);
    objectSetAngles(stage.eye(), 0.3f, 1.1f, -0.4f);
    polyBeginView();
    Vector world, ray, position;
    viewToWorld({30, 20, 200}, world);
    ScreenPoint point;
    worldProjectPoint(world, point);
    screenToViewRay(point.x, point.y, ray);
    polyGetViewPosition(position);
    EXPECT_LT(vectorDistance(position + ray * 200, world), 0.05f);
}
