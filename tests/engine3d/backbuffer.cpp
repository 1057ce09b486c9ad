#include "engine3d/backbuffer.h"

#include "tests/engine3d/stage.h"

#include <gtest/gtest.h>

namespace {

TEST(BackBuffer, MovieSpritesSkipDrawAndBlend) {
    EngineStage stage;
    screenColor16[9] = 0xFFFF;
    // Two rows: 5 skipped, 3 drawn; 3 blended with a byte to fill up, 5 skipped.
    const std::vector<uint8_t> runs = {0x80, 5, 0x40, 3, 0, 3, 0, 128, 255, 0, 0x80, 5};
    const std::vector<uint8_t> pixels(16, 9);
    ASSERT_TRUE(d3d_BlitRleAlpha(pixels.data(), 8, 2, 8, 100, 50, runs));
    EXPECT_EQ(stage.pixel(104, 50), 0u);
    EXPECT_EQ(stage.pixel(105, 50), 0xFFFFFFu);
    EXPECT_EQ(stage.pixel(100, 51), 0xFFFFFFu) << "alpha 0 shows the picture";
    EXPECT_NEAR(static_cast<int>(stage.pixel(101, 51) & 0xFF), 127, 8);
    EXPECT_EQ(stage.pixel(102, 51), 0u) << "255 what is there";

    ASSERT_TRUE(d3d_BlitMovieSprite(pixels.data(), 8, 200, 50, runs, 6, 0, 6, 2));
    EXPECT_EQ(stage.pixel(205, 50), 0u);
    EXPECT_EQ(stage.pixel(206, 50), 0xFFFFFFu);
    EXPECT_EQ(stage.pixel(207, 50), 0u);
    EXPECT_EQ(stage.pixel(200, 51), 0u);

    const std::vector<uint8_t> cutOff = {0x40, 3, 0, 5, 1};
    EXPECT_TRUE(d3d_BlitRleAlpha(pixels.data(), 8, 2, 8, -4, 479, cutOff));
}

TEST(BackBuffer, ParticleRunsStayInsideAndEnd) {
    using Pixels = std::vector<uint16_t>;
    Pixels pixels(10, 0x40);
    // Two pairs of pixels, three pixels to skip, and one more pair.
    const std::vector<uint32_t> runs = {2, 0x10001, 0x20002, 6, 1, 0x30003, runListEnd, 1, 99};
    RunRecord record{0x7FFF7FFF, runs, pixels.data() + 1, std::as_bytes(std::span(pixels))};
    runsAddHalf(record);
    EXPECT_EQ(pixels, (Pixels{0x40, 0x21, 0x21, 0x22, 0x22, 0x40, 0x40, 0x40, 0x23, 0x23}));
    record.destination = pixels.data() + 8;
    runsAddSaturate(record);
    EXPECT_EQ(pixels[8], 0x23 | 0x24);
    EXPECT_EQ(pixels[9], 0x23 | 0x24);
    record.destination = pixels.data() + 9;  // half of the first pair lies outside
    runsAndDiff(record);
    EXPECT_EQ(pixels[9], 0x23 | 0x24);
}

TEST(BackBuffer, TheMovieFrameIsScaledBySixteenths) {
    EngineStage stage(1024, 768);
    std::vector<uint16_t> movie(640 * 480);
    for (size_t i = 0; i < movie.size(); ++i) movie[i] = static_cast<uint16_t>(i % 640);
    objectLibServices().movieFrameBuffer = [&movie] { return std::span<const uint16_t>(movie); };
    ASSERT_TRUE(d3d_LockBackBuffer(lockColour));
    blitScaledSpan640(d3d_BackBuffer().row(10), 1024, 2, 0, 0, 640 * 65536 / 1024, 65536);
    EXPECT_EQ(d3d_BackBuffer().row(11)[512], 320);
    d3d_UnlockBackBuffer();
    objectLibServices() = {};
}

}  // namespace
