// A 3D screen without a display: renderer, colours, a camera and its eye, for tests, benchmarks and
// play programs.
//
//     EngineStage stage;
//     stage.frame([&] { polyDrawObject(cube, 0); });
//     EXPECT_EQ(stage.pixel(320, 240), 0xFFFFFF);
#pragma once

#include "engine3d/bufferaccess.h"
#include "engine3d/camera.h"
#include "engine3d/deferred.h"
#include "engine3d/library.h"
#include "engine3d/light.h"
#include "engine3d/object.h"
#include "engine3d/poly.h"
#include "engine3d/renderer.h"
#include "engine3d/texturecache.h"
#include "platform/fakes.h"
#include "tools/formats/palette.h"
#include "Wbx/color.h"
#include "Wbx/video.h"

#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <memory>
#include <vector>

class EngineStage {
public:
    explicit EngineStage(int width = 640, int height = 480, float fov = 0.8772f)
        : width_(width), height_(height), window_(640 * 480) {
        FakeProcess process;  // nobody reads what the device says of itself
        const Installed<Process> installed(process);
        lightInitTables();
        std::shared_ptr<IDirectDraw> directDraw;
        if (!d3d_CreateDirectDraw(directDraw) ||
            directDraw->SetDisplayMode(width, height, 16) < 0 || !d3d_Init(directDraw) ||
            !d3d_CreateSurface(0, 0)) {
            std::fprintf(stderr, "no 3D screen\n");
            std::abort();
        }
        setColours();
        cameraSetResolution(width, height);
        eye_ = objectCreate();
        camera_ = cameraCreate(
            {window_.data(), 0, 0, 640, 480, 640, {}}, fov,
            640.0f / static_cast<float>(width) * static_cast<float>(height) / 480, 2, 80000, 1, 0);
        cameraAttach(camera_.get(), eye_);
        cameraSetCurrent(camera_.get());
    }
    ~EngineStage() {
        camera_.reset();
        objectFree(eye_);
        d3d_Shutdown();
        cameraSetResolution(640, 480);
    }
    EngineStage(const EngineStage&) = delete;
    EngineStage& operator=(const EngineStage&) = delete;

    // One frame of the main view, in the game's order.
    template <class Draw, class DrawOver>
    void frame(Draw draw, DrawOver drawOver) {
        d3d_BeginFrame(0);
        cameraSetCurrent(camera_.get());
        cameraClear();
        polyBeginView();
        draw();
        polyFinishFrame();
        drawOver();
        d3d_EndScene();
        d3d_EndFrame();
    }
    template <class Draw>
    void frame(Draw draw) {
        frame(draw, [] {});
    }

    Camera& camera() { return *camera_; }
    Object3D* eye() { return eye_; }
    int width() const { return width_; }
    int height() const { return height_; }

    // 0xRRGGBB, with the five or six bits that the screen keeps spread over eight.
    uint32_t pixel(int x, int y) const {
        const BufferAccess screen(lockColour);
        return screen && screen.contains(x, y) ? spread(screen.row(y)[x]) : 0;
    }
    std::vector<uint32_t> picture() const {
        std::vector<uint32_t> pixels;
        const BufferAccess screen(lockColour);
        for (int y = 0; screen && y < height_; ++y)
            for (int x = 0; x < width_; ++x) pixels.push_back(spread(screen.row(y)[x]));
        return pixels;
    }

private:
    static uint32_t spread(uint16_t pixel) {
        const uint32_t r = pixel >> 11, g = pixel >> 5 & 63, b = pixel & 31;
        return (r << 3 | r >> 2) << 16 | (g << 2 | g >> 4) << 8 | (b << 3 | b >> 2);
    }
    // The shared palette, in the tables and on the screen.
    static void setColours() {
        ColorPalette bytes{};
        for (size_t i = 0; i < 256; ++i) {
            const make::Colour c = make::sharedPalette()[i];
            bytes[3 * i] = c.r;
            bytes[3 * i + 1] = c.g;
            bytes[3 * i + 2] = c.b;
            screenColor16[i] = static_cast<uint16_t>(c.r >> 3 << 11 | c.g >> 2 << 5 | c.b >> 3);
        }
        std::vector<uint8_t> excluded(256);
        excluded[make::transparent] = excluded[make::hole] = 1;
        colorBuildTables(bytes, excluded);
    }

    int width_, height_;
    std::vector<uint8_t> window_;
    Object3D* eye_ = nullptr;
    std::unique_ptr<Camera> camera_;
};

// A star that lights whatever is drawn in the next frame. Its maker frees it.
inline Light* shineFrom(const Vector& place) {
    Light* star = lightCreate(1, place.x, place.y, place.z);
    lightSetPositional(star);
    lightSetRange(star, 1200000);
    lightOn(star);
    lightUpdateActive();
    return star;
}
