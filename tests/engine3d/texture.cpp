#include "engine3d/texture.h"

#include "engine3d/library.h"
#include "engine3d/texturecache.h"
#include "tests/engine3d/stage.h"

#include <gtest/gtest.h>
#include <set>

namespace {

// Pictures of one colour, by name.
class Textures : public testing::Test {
protected:
    Textures() {
        objectSetAlphaImageLoader([this](std::string_view colour, std::string_view alpha, bool) {
            ObjectImage image;
            asked.push_back(std::string(colour));
            if (missing.contains(std::string(colour))) return image;
            image.width = width;
            image.height = height;
            image.formatIndex = alpha.empty() ? 0 : 4;
            image.texels.assign(static_cast<size_t>(width * height), fill);
            return image;
        });
    }
    ~Textures() override {
        textureProfileReset();
        objectSetAlphaImageLoader(nullptr);
    }
    int load(std::string_view colour, std::string_view alpha = {}) {
        int w, h;
        return textureLoad(colour, alpha, w, h);
    }

    EngineStage stage;
    std::vector<std::string> asked;
    std::set<std::string> missing;
    int width = 64, height = 8;
    uint16_t fill = 0x1234;
};

TEST_F(Textures, AreSharedByNameUntilTheLastOneGoes) {
    const int id = load("hull.pcx");
    EXPECT_GT(id, 0);
    EXPECT_EQ(load("hull.pcx"), id);
    EXPECT_EQ(asked.size(), 1u);
    EXPECT_NE(load("hull.pcx", "glass.pcx"), id);
    textureRelease(id);
    EXPECT_TRUE(textureGetEntry(id));
    textureRelease(id);
    EXPECT_FALSE(textureGetEntry(id));
    EXPECT_EQ(textureGetIndexOffset(id, 3), 0);
}

TEST_F(Textures, HalveDownToEightTexels) {
    const TextureEntry* entry = textureGetEntry(load("hull.pcx"));
    const int sizes[][2] = {{64, 8}, {32, 4}, {16, 2}, {8, 1}, {0, 0}};
    for (size_t level = 0; level < 5; ++level) {
        EXPECT_EQ(entry->levels[level].width, sizes[level][0]);
        EXPECT_EQ(entry->levels[level].height, sizes[level][1]);
    }
    EXPECT_EQ(entry->levels[1].texels[5], fill) << "the mean of four equal texels";
}

TEST_F(Textures, SidesAbove256AreRefused) {
    width = 257;
    EXPECT_EQ(load("wide.pcx"), 0);
    width = 256;
    EXPECT_GT(load("wide.pcx"), 0);
}

TEST_F(Textures, ANumberedAlphaNameBringsAnOpaqueCopy) {
    fill = 0x0FFF;
    const TextureEntry* entry = textureGetEntry(load("paint.pcx", "mask0012.pcx"));
    EXPECT_TRUE(entry->flags & textureColourModulated);
    EXPECT_EQ(entry->levels[textureOpaqueLevel].texels[0], 0xFFFF);
    EXPECT_FALSE(textureGetEntry(load("paint.pcx", "012.pcx"))->flags & textureColourModulated);
}

TEST_F(Textures, ColourCyclingNeedsAllSixteenFrames) {
    missing = {"maps\\cyBfire.pcx"};
    EXPECT_EQ(load("maps\\cy0fire.pcx"), 0);
    EXPECT_EQ(textureErrorText(), "Couldn't find texture maps\\cy0fire.pcx.");
    EXPECT_EQ(load("maps\\cy0fire.pcx"), 0) << "and is not found as good the next time";
    missing.clear();
    const TextureEntry* entry = textureGetEntry(load("maps\\cy0fire.pcx"));
    ASSERT_TRUE(entry);
    EXPECT_EQ(asked.back(), "maps\\cyFfire.pcx");
    for (const TextureLevel& frame : entry->levels) EXPECT_EQ(frame.width, 64);
}

// The game empties the table at a mission's end, before the last objects let go.
TEST_F(Textures, AnIdThatIsGoneTouchesNoNewTexture) {
    const int old = load("hull.pcx");
    textureProfileReset();
    const int fresh = load("wing.pcx");
    textureRelease(old);
    textureRelease(old);
    EXPECT_TRUE(textureGetEntry(fresh));
    EXPECT_FALSE(textureGetEntry(old));
}

// --- The renderer's cache ----------------------------------------------------------------------

class TextureCache : public testing::Test {
protected:
    TextureSource source(int key, int width = 8, int height = 8) {
        texels.assign(static_cast<size_t>(width * height), 0xFFFF);
        TextureSource made;
        made.key = key;
        made.width = made.stride = width;
        made.height = height;
        made.texels = texels.data();
        return made;
    }
    uint32_t draw(int key) {
        const TextureSource made = source(key);
        return d3d_GetCachedTexture(&made);
    }

    EngineStage stage;
    std::vector<uint16_t> texels;
};

TEST_F(TextureCache, KeysThatShareAHomeSlotBothStay) {
    stage.frame([&] {
        const uint32_t first = draw(0x0005), second = draw(0x2005);
        EXPECT_NE(first, 0u);
        EXPECT_NE(first, second);
        EXPECT_EQ(draw(0x0005), first);
        EXPECT_EQ(draw(0x2005), second);
    });
}

TEST_F(TextureCache, OnlyWhatThisFrameDoesNotNeedMakesRoom) {
    stage.frame([&] { draw(1); });
    stage.frame([&] {
        draw(2);
        EXPECT_EQ(d3d_EvictLeastRecent(4), 1);
        EXPECT_FALSE(d3d_HasTexture(1));
        EXPECT_TRUE(d3d_HasTexture(2));
        EXPECT_EQ(d3d_EvictTextures(), 0);
    });
}

TEST_F(TextureCache, FullVideoMemoryCostsOnlyOldTextures) {
    stage.frame([&] { draw(1); });
    displayFailCalls("CreateSurface", DDERR_OUTOFVIDEOMEMORY, 1, 1);
    stage.frame([&] { EXPECT_NE(draw(2), 0u); });
    EXPECT_FALSE(d3d_HasTexture(1));
    stage.frame([&] {
        displayFailCalls("CreateSurface", DDERR_OUTOFVIDEOMEMORY, 1, 1);
        draw(2);
        EXPECT_EQ(draw(3), 0u) << "nothing is left that could go";
    });
    stage.frame([&] { EXPECT_NE(draw(3), 0u) << "the next frame tries again"; });
    displayResetMachine();
}

TEST_F(TextureCache, FormatsFillTheirSlots) {
    const PixelFormat opaque = d3d_GetPixelFormat(0), blended = d3d_GetPixelFormat(9);
    EXPECT_EQ(opaque.greenMax, 63);
    EXPECT_EQ(opaque.alphaMax, 0);
    EXPECT_EQ(d3d_GetPixelFormat(1).alphaMax, 1);
    EXPECT_EQ(blended.alphaMax, 15);
    EXPECT_EQ(blended.alphaShift, 12);
    EXPECT_EQ(d3d_MakeColour(1, 0, 1), 0xF81F);
    int red, green, blue;
    d3d_UnpackColour(0x07E0, screenFormat, red, green, blue);
    EXPECT_EQ(green, 255);
    EXPECT_EQ(red + blue, 0);
}

}  // namespace
