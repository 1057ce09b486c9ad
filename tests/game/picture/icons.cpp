#include "game/picture/icons.h"

#include "game/picture/images.h"
#include "tests/support/datafolder.h"
#include "tools/formats/picture.h"
#include "Wbx/color.h"

#include <algorithm>
#include <gtest/gtest.h>

namespace {

constexpr std::array<uint8_t, 3> orange{224, 128, 32};

// Black, but for one orange entry.
ImagePalette paletteWithOrangeAt(size_t index) {
    ImagePalette palette{};
    std::ranges::copy(orange, palette.begin() + static_cast<ptrdiff_t>(index * 3));
    return palette;
}

make::Palette asMade(const ImagePalette& palette) {
    make::Palette made{};
    for (size_t i = 0; i < made.size(); ++i)
        made[i] = {palette[i * 3], palette[i * 3 + 1], palette[i * 3 + 2]};
    return made;
}

}  // namespace

TEST(Icons, KeepTheirColoursUnderEveryPalette) {
    OpenDataFolder folder;
    imageSetNameHook([](std::string_view name) { return mainResolvePath(name); });
    folder.put("gfx/icons/star0.pcx",
               make::packPcx(make::Picture(4, 4, 9), asMade(paletteWithOrangeAt(9))));
    EXPECT_FALSE(iconLoad(0, "missing%d.icn", {}, 1));
    SpriteInstance* const icon = iconLoad(0, "star%d.icn", {}, 1);
    ASSERT_TRUE(icon);

    int32_t now = 0;
    objectSetTickSource([&now] { return now; });
    objectSetTickRate(1000);
    spriteSetDirect();
    for (const size_t index : {200, 31}) {
        colorBuildTables(paletteWithOrangeAt(index));
        now += 1000;
        spriteDraw(*icon, 0);
        EXPECT_EQ(spriteGetFramePixels(*icon)->pixels[5], index);
    }
    objectSetTickSource({});
    EXPECT_EQ(iconMgrClose(), 1);
    iconFree(icon);
    EXPECT_EQ(iconMgrClose(), 0);
}
