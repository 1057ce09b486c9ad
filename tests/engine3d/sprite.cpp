#include "engine3d/sprite.h"

#include "engine3d/deferred.h"
#include "tests/engine3d/stage.h"

#include <gtest/gtest.h>

namespace {

ObjectImage picture(uint16_t texel, int size = 32) {
    ObjectImage image;
    image.width = image.height = size;
    image.formatIndex = 1;
    image.texels.assign(static_cast<size_t>(size * size), texel);
    return image;
}

// Frames are full red, green and blue, then white.
constexpr uint16_t frameColours[] = {0xFC00, 0x83E0, 0x801F, 0xFFFF};

class Sprites : public testing::Test {
protected:
    Sprites() {
        objectSetTickSource([this] { return now; });
        objectSetTickRate(1000);
    }
    ~Sprites() override { objectSetTickSource(nullptr); }

    std::unique_ptr<SpriteInstance> make(int flags, int frames = 4) {
        auto sprite = spriteCreate(flags, nullptr, 0, {0, 0, 500}, frames);
        for (int i = 0; i < frames; ++i) spriteAddFrame(*sprite, picture(frameColours[i]), 1);
        return sprite;
    }
    int32_t now = 0;
};

TEST_F(Sprites, StepByTheClock) {
    const auto sprite = make(spriteLoop);
    spriteAnimate(*sprite);
    EXPECT_EQ(sprite->current, 1) << "the first step needs no time";
    now = 66;
    spriteAnimate(*sprite);
    EXPECT_EQ(sprite->current, 1);
    now = 67;
    spriteAnimate(*sprite);
    EXPECT_EQ(sprite->current, 2) << "parts of a frame add up";
    now += 3 * 67;
    spriteAnimate(*sprite);
    EXPECT_EQ(sprite->current, 1);
}

TEST_F(Sprites, KeepTheirPictureWhenTheClockIsSetBack) {
    const auto sprite = make(spriteLoop);
    now = 5000;
    spriteAnimate(*sprite);
    now = 1000;
    EXPECT_FALSE(spriteAnimate(*sprite));
    EXPECT_EQ(sprite->current, 1);
    now = 1067;
    spriteAnimate(*sprite);
    EXPECT_EQ(sprite->current, 2);
}

TEST_F(Sprites, EndOnTheirLastPicture) {
    const auto sprite = make(0);
    spriteAnimate(*sprite);
    now = 100000;
    EXPECT_TRUE(spriteAnimate(*sprite));
    EXPECT_EQ(spriteGetFramePixels(*sprite)->texels[0], frameColours[3]);
    const auto empty = make(spriteLoop, 0);
    EXPECT_FALSE(spriteAnimate(*empty));
    EXPECT_EQ(spriteGetFrameWidth(*empty), -1);
}

TEST_F(Sprites, InstancesShareThePictures) {
    auto from = make(spriteLoop);
    from->rate = 30;
    const auto instance = spriteCreateInstance(*from, {1, 2, 3});
    spriteAnimate(*from);
    EXPECT_EQ(instance->current, 0);
    EXPECT_EQ(instance->rate, 30);
    spriteFreeTemplate(from);
    EXPECT_EQ(spriteGetFramePixels(*instance)->texels[0], frameColours[0]);
}

TEST_F(Sprites, ShrinkWithDistanceUnlessTheyKeepTheirSize) {
    EngineStage stage;
    const auto sprite = make(0);
    const auto width = [&](float z) {
        spriteSetPosition(*sprite, {0, 0, z});
        stage.frame([&] { spriteDraw(*sprite, 0); });
        int x1, y1, x2, y2;
        spriteGetLastScreenRect(x1, y1, x2, y2);
        EXPECT_GT(stage.pixel((x1 + x2) / 2, (y1 + y2) / 2), 0xF00000u);
        return x2 - x1 + 1;
    };
    EXPECT_NEAR(width(400), 2 * width(800), 2);
    spriteSetPerspective(*sprite, false);
    EXPECT_EQ(width(400), 32);
    EXPECT_EQ(width(8000), 32);
}

TEST_F(Sprites, AreDrawnOnlyWhereTheyShow) {
    EngineStage stage;
    const auto sprite = make(0);
    const struct {
        Vector position;
        bool shows;
    } cases[] = {{{0, 0, 500}, true},
                 {{0, 0, -500}, false},
                 {{900, 0, 500}, false},
                 {{235, 0, 500}, true},  // cut by the right edge
                 {{0, 0, 0}, false}};
    for (const auto& c : cases) {
        spriteSetPosition(*sprite, c.position);
        stage.frame([&] { EXPECT_EQ(spriteDraw(*sprite, 0), c.shows) << c.position.x; });
    }
    // One that is freed before the frame ends leaves nothing behind.
    auto shortLived = make(0);
    stage.frame([&] {
        spriteDraw(*shortLived, 0);
        shortLived.reset();
    });
    EXPECT_EQ(stage.pixel(320, 240), 0u);
}

TEST_F(Sprites, OutsideA3DFrameTheyLandInTheWindow) {
    std::vector<uint8_t> window(640 * 480);
    EngineStage stage;
    cameraSetView(stage.camera(), {window.data(), 0, 0, 640, 480, 640, {}});
    auto sprite = spriteCreate(0, nullptr, 0, {0, 0, 500}, 1);
    ObjectImage image;
    image.width = image.height = 32;
    image.pixels.assign(32 * 32, 77);
    std::fill_n(image.pixels.begin(), 16 * 32, uint8_t{0});  // the upper half is transparent
    spriteAddFrame(*sprite, image, 1);
    spriteSetDirect();
    EXPECT_TRUE(spriteDraw(*sprite, 0));
    spriteSetQueued();
    EXPECT_EQ(window[640 * 245 + 320], 77);
    EXPECT_NE(window[640 * 235 + 320], 77);
}

TEST_F(Sprites, ADeviceThatCannotBlendLeavesThemToTheProcessor) {
    D3DDeviceRow plain = direct3DStandardDevice();
    for (D3DDEVICEDESC* form : {&plain.hardware, &plain.emulation})
        form->triangles.dwSrcBlendCaps = form->triangles.dwAlphaCmpCaps = 0;
    direct3DSetDevices({plain});
    {
        EngineStage stage;
        const auto sprite = make(0);
        stage.frame([&] { spriteDraw(*sprite, 0); });
        EXPECT_GT(stage.pixel(320, 240) >> 16, 200u) << "the nearest colour of the palette";
        EXPECT_EQ(stage.pixel(320, 290), 0u);
    }
    displayResetMachine();
}

TEST_F(Sprites, ASolidOneCoversInItsOwnColour) {
    EngineStage stage;
    auto sprite = spriteCreate(spriteSolid, nullptr, 0, {0, 0, 500}, 1);
    ObjectImage coverage{32, 32, 0, {}, {}};
    for (int i = 0; i < 32 * 32; ++i) coverage.pixels.push_back(i % 32 < 16 ? 15 : 7);
    spriteAddFrame(*sprite, coverage, 1);
    const int colour = make::shade(make::Ramp::red, 10);
    spriteSetPalette(*sprite, colour);
    const int full = make::sharedPalette()[static_cast<size_t>(colour)].r;
    const auto redAt = [&](int x) { return static_cast<int>(stage.pixel(x, 240) >> 16); };
    stage.frame([&] { spriteDraw(*sprite, 0); });
    EXPECT_NEAR(redAt(310), full, 16);
    EXPECT_NEAR(redAt(330), full * 7 / 15, 16);
    spriteSetIntensity(*sprite, 128);
    stage.frame([&] { spriteDraw(*sprite, 0); });
    EXPECT_NEAR(redAt(310), full / 2, 16);
}

TEST_F(Sprites, ATintedComponentMovesTowardTheOtherEnd) {
    EngineStage stage;
    auto sprite = spriteCreate(spriteSolid | spriteTinted, nullptr, 0, {0, 0, 500}, 1);
    spriteAddFrame(*sprite, picture(0xFFFF), 1);
    spriteSetTintColour(128, 129, 0);
    stage.frame([&] { spriteDraw(*sprite, 0); });
    const uint32_t pixel = stage.pixel(320, 240);
    EXPECT_NEAR(static_cast<int>(pixel >> 16), 191, 8);
    EXPECT_NEAR(static_cast<int>(pixel >> 8 & 0xFF), 66, 8);
    EXPECT_NEAR(static_cast<int>(pixel & 0xFF), 63, 8);
}

}  // namespace
