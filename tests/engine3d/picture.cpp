// The whole way from objects to pixels, compared with a small picture that was looked at.

#include "engine3d/polyline.h"
#include "engine3d/sprite.h"
#include "engine3d/texture.h"
#include "tests/engine3d/shapes.h"
#include "tests/engine3d/stage.h"

#include <array>
#include <gtest/gtest.h>

namespace {

constexpr int columns = 16, rows = 12;
using SmallPicture = std::array<uint32_t, columns * rows>;

// Each pixel is the mean of 40 x 40.
SmallPicture reduce(const EngineStage& stage) {
    SmallPicture small{};
    const auto picture = stage.picture();
    constexpr int side = 40;
    for (size_t i = 0; i < small.size(); ++i) {
        uint32_t sum[3] = {};
        const auto left = i % columns * side, top = i / columns * side;
        for (size_t y = top; y < top + side; ++y)
            for (size_t x = left; x < left + side; ++x)
                for (int k = 0; k < 3; ++k) sum[k] += picture[y * 640 + x] >> 8 * k & 0xFF;
        for (int k = 0; k < 3; ++k) small[i] |= sum[k] / (side * side) << 8 * k;
    }
    return small;
}

int difference(uint32_t a, uint32_t b) {
    int largest = 0;
    for (const int shift : {0, 8, 16}) {
        const int one = static_cast<int>(a >> shift & 0xFF);
        largest = std::max(largest, std::abs(one - static_cast<int>(b >> shift & 0xFF)));
    }
    return largest;
}

constexpr SmallPicture approved = {
#include "tests/engine3d/picture.inc"
};

TEST(Picture, AHullWithLightGlassABeamAGlowAndAHudShape) {
    EngineStage stage;
    objectSetAlphaImageLoader([](std::string_view, std::string_view, bool) {
        ObjectImage image{128, 128, 0, {}, {}};
        for (int i = 0; i < 128 * 128; ++i)
            image.texels.push_back((i / 16 + i / 2048) % 2 ? 0xFFFF : 0x8410);
        return image;
    });
    int width, height;
    const int texture = textureLoad("plates", {}, width, height);
    const ObjectTree hull = body(24, 16, std::array{texture});
    objectSetPosition(hull.get(), -20, 10, 300);
    objectSetAngles(hull.get(), 0.5f, 1.2f, 0.1f);
    ObjectTree glass = square(60, kindTranslucent, 0x8000FF80u);
    glass->polygons[0].weight = 0.4f;
    objectSetPosition(glass.get(), 60, -20, 200);

    const auto glow = spriteCreate(0, nullptr, 0, {-70, 40, 250}, 1);
    ObjectImage image{16, 16, 4, {}, {}};
    image.texels.assign(256, 0xCFA0);
    spriteAddFrame(*glow, image, 2.5f);

    Light* sun = shineFrom({-9000, 6500, -5000});
    lightSetAmbientColour(0.3f, 0.4f, 1);
    lightSetAmbient(0.2f);

    stage.frame([&] {
        polyDrawObject(glass.get(), polyDrawFullBright);
        polyDrawObject(hull.get(), 0);
        polyDrawBeam3D({-110, -60, 300}, {100, 60, 400}, {1, 0.2f, 0}, {1, 1, 0}, 6, beamClip);
        spriteDraw(*glow, 0);
        polyDrawHudPolygon(std::array<HudPoint, 3>{{{40, 440}, {240, 440}, {40, 360}}}, 0, 0.5f, 1,
                           0.7f);
    });
    lightFree(sun);
    objectSetAlphaImageLoader(nullptr);

    const SmallPicture drawn = reduce(stage);
    int worst = 0;
    for (size_t i = 0; i < drawn.size(); ++i)
        worst = std::max(worst, difference(drawn[i], approved[i]));
    EXPECT_LE(worst, 12);
    if (worst <= 12) return;
    // What picture.inc has to hold when the new picture is right.
    for (size_t i = 0; i < drawn.size(); ++i)
        std::printf("0x%06X,%s", drawn[i], i % 8 == 7 ? "\n" : " ");
}

}  // namespace
