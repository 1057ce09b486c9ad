#include "game/picture/flic.h"

#include "platform/fakes.h"
#include "tests/support/datafolder.h"
#include "tools/formats/flic.h"

#include <algorithm>
#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {

class Flic : public testing::Test {
protected:
    Flic() { flicInit(); }

    // Pictures that differ in a few places each; frame n has n in its first pixel.
    static std::vector<make::Picture> frames(int count, int width = 33, int height = 9) {
        std::vector<make::Picture> pictures;
        for (int i = 0; i < count; ++i) {
            make::Picture picture(width, height, 50);
            for (int k = 0; k < width * height; k += 7 + i) picture.pixels[size_t(k)] = uint8_t(k);
            picture.pixels[0] = uint8_t(i);
            picture.pixels.back() = uint8_t(100 + i);
            pictures.push_back(picture);
        }
        return pictures;
    }
    FlicPtr load(const Bytes& bytes) {
        folder.put("anims/a.flc", bytes);
        return flicLoad("a.flc");
    }
    static std::vector<uint8_t> shown(const FlicAnimation* flic) {
        const FlicFrame& frame = *flicGetFrame(flic);
        return {frame.pixels, frame.pixels + frame.width * frame.height};
    }

    FakeClock clock;
    Installed<Clock> installed{clock};
    OpenDataFolder folder;
};

TEST_F(Flic, PlaysInRealTimeAndLoops) {
    const auto pictures = frames(5);
    for (const bool preload : {false, true}) {
        const FlicPtr flic = load(make::packFlic(pictures, 100));
        ASSERT_TRUE(flic);
        if (preload) {
            EXPECT_EQ(flicRead(flic), flicOk);
            clock.advance(100);
            flicPreloadIfFits(flic, 100000);  // and from the beginning
        }
        for (int i = 0; i < 12; ++i) {
            EXPECT_EQ(flicRead(flic), flicOk);
            EXPECT_EQ(shown(flic), pictures[size_t(i % 5)].pixels) << i;
            clock.advance(50);
            EXPECT_EQ(flicRead(flic), flicNotDue);
            clock.advance(50);
        }
        // Late by ten frames: four are taken, and only the last of them is seen.
        clock.advance(1000);
        EXPECT_EQ(flicRead(flic), flicOk);
        EXPECT_EQ(shown(flic), pictures[(12 + 3) % 5].pixels);
    }
}

TEST_F(Flic, EndsWithoutTheLoopFlag) {
    static int ended;
    ended = 0;
    const FlicPtr flic = load(make::packFlic(frames(2), 0));
    flicClearFlags(flic, flicLoop);
    flicSetEndCallback(flic, [](int count, int flags) { ended += count + flags; });
    EXPECT_EQ(flicRead(flic), flicOk);
    EXPECT_EQ(flicRead(flic), flicOk);
    EXPECT_EQ(flicRead(flic), flicEnded);
    EXPECT_EQ(flicRead(flic), flicEnded);
    EXPECT_EQ(ended, 4);
}

TEST_F(Flic, StandsStillWhenHeld) {
    const auto pictures = frames(3);
    const FlicPtr flic = load(make::packFlic(pictures, 10));
    flicSingleStepOn();
    EXPECT_EQ(flicRead(flic), flicOk);
    clock.advance(10);
    EXPECT_EQ(flicRead(flic), flicHeld);
    flicSingleStepOff();
    flicSetHold(&clock);
    clock.advance(10);
    EXPECT_EQ(flicRead(flic), flicHeld);
    flicSetHold(nullptr);
    clock.advance(10);
    EXPECT_EQ(flicRead(flic), flicOk);
    EXPECT_EQ(shown(flic), pictures[1].pixels);
}

TEST_F(Flic, CopiesAsMuchAsTheDestinationHas) {
    const FlicPtr flic = load(make::packFlic(frames(1, 6, 4), 10));
    std::vector<uint8_t> small(4 * 2, 9), wide(8 * 4, 9);
    ASSERT_EQ(flicRead(flic, {small.data(), 4, 2, 4}), flicOk);
    EXPECT_THAT(small, testing::ElementsAre(0, 50, 50, 50, 50, 7, 50, 50));
    clock.advance(10);
    flicSetFlags(flic, flicTransparent);
    ASSERT_EQ(flicRead(flic, {wide.data(), 8, 4, 8}), flicOk);
    EXPECT_EQ(wide[0], 9);  // colour 0 is left out
    EXPECT_EQ(wide[1], 50);
    EXPECT_EQ(wide[6], 9);
}

// One frame of chunks made by hand.
Bytes flicOf(int width, int height, const Bytes& chunks, int count, uint32_t frameSize = 0) {
    ByteWriter file;
    file.zeros(6);
    file.u16le(1);
    file.u16le(uint32_t(width));
    file.u16le(uint32_t(height));
    file.zeros(80 - 12);
    file.u32le(128);
    file.zeros(44);
    file.u32le(frameSize ? frameSize : uint32_t(16 + chunks.size()));
    file.u16le(0xF1FA);
    file.u16le(uint32_t(count));
    file.zeros(8);
    file.bytes(chunks);
    return file.data;
}
Bytes chunk(int type, const Bytes& data) {
    ByteWriter bytes;
    bytes.u32le(uint32_t(data.size() + 6));
    bytes.u16le(uint32_t(type));
    bytes.bytes(data);
    return bytes.data;
}

TEST_F(Flic, ReadsEachKindOfChunk) {
    struct Case {
        int type;
        Bytes data;
        std::vector<uint8_t> picture;  // 3 x 2
    };
    const Case cases[] = {
        {16, {1, 2, 3, 4, 5, 6}, {1, 2, 3, 4, 5, 6}},
        {15, {1, 3, 7, 9, 0xFE, 1, 2, 1, 3}, {7, 7, 7, 1, 2, 3}},
        {7, {1, 0, 0xFF, 0xFF, 5, 0x80, 1, 0, 0, 1, 8, 9}, {0, 0, 0, 8, 9, 5}},
        {7, {1, 0, 5, 0x80, 0, 0}, {0, 0, 5, 0, 0, 0}},  // only the last pixel
        {99, {1, 2, 3}, {0, 0, 0, 0, 0, 0}},
        // More than there is room for, or less than was promised.
        {16, {1, 2}, {1, 2, 0, 0, 0, 0}},
        {15, {1, 127, 7, 1, 0x80}, {7, 7, 7, 0, 0, 0}},
        {7, {9, 0, 1, 0, 1, 0x81, 8, 9, 1, 0, 200, 5, 1, 2}, {0, 8, 9, 0, 0, 0}},
        {7, {1, 0, 0, 0xC0, 1, 0, 0, 1, 8, 9}, {0, 0, 0, 0, 0, 0}},
    };
    for (const Case& one : cases) {
        const FlicPtr flic = load(flicOf(3, 2, chunk(one.type, one.data), 1));
        ASSERT_TRUE(flic);
        EXPECT_EQ(flicRead(flic), flicOk);
        EXPECT_EQ(shown(flic), one.picture) << &one - cases;
    }
}

TEST_F(Flic, TakesItsColorsFromBothKindsOfPalette) {
    Bytes whole = {1, 0, 0, 0};
    for (int i = 0; i < 768; ++i) whole.push_back(uint8_t(i / 3));
    Bytes chunks = chunk(4, whole);
    const Bytes one = chunk(11, {1, 0, 10, 1, 63, 0, 0});
    chunks.insert(chunks.end(), one.begin(), one.end());
    const Bytes beyond =
        chunk(11, {2, 0, 255, 5, 63, 63, 63, 63, 63, 63, 9, 9, 9, 9, 9, 9, 9, 9, 9});
    chunks.insert(chunks.end(), beyond.begin(), beyond.end());
    const FlicPtr flic = load(flicOf(3, 2, chunks, 3));
    ASSERT_EQ(flicRead(flic), flicOk);
    const uint16_t* colors = flicGetPalette(flic);
    EXPECT_EQ(colors[10], 0xF800);
    EXPECT_EQ(colors[255], 0xFFFF);
    EXPECT_EQ(colors[128], 32 * 31 / 63 << 11 | 32 << 5 | 32 * 31 / 63);
}

TEST_F(Flic, DamagedFilesEndInAReadError) {
    const Bytes black = chunk(13, {});
    for (const uint32_t frameSize : {1u, 15u, 100u, 0xFFFFFFFFu}) {
        const FlicPtr flic = load(flicOf(3, 2, black, 1, frameSize));
        ASSERT_TRUE(flic);
        EXPECT_EQ(flicRead(flic), flicReadError) << frameSize;
        flicPreload(flic);
        EXPECT_EQ(flicRead(flic), flicReadError) << frameSize;
    }
    for (const uint32_t chunkSize : {0u, 5u, 0xFFFFFFFFu}) {
        ByteWriter file;
        file.data = flicOf(3, 2, chunk(16, {1, 2, 3, 4, 5, 6}), 2);
        file.setU32le(128 + 16, chunkSize);
        const FlicPtr flic = load(file.data);
        EXPECT_EQ(flicRead(flic), flicOk) << chunkSize;
    }
    EXPECT_FALSE(load(flicOf(0, 2, black, 1)));
    EXPECT_FALSE(load(flicOf(65535, 65535, black, 1)));
    EXPECT_FALSE(load(Bytes(127)));
    EXPECT_EQ(flicRead(nullptr), flicNoAnimation);
    EXPECT_EQ(flicClose(nullptr), flicNoAnimation);
}

}  // namespace
