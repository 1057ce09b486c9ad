#include "game/weapon/effects/filecache.h"

#include "game/core/options.h"
#include "tests/support/datafolder.h"

#include <gtest/gtest.h>

TEST(FileCache, ReadsOnceAndRemembersWhatIsMissing) {
    OpenDataFolder folder;
    folder.put("hum.bin", "hum");
    int loads = 0;
    const auto get = [&](std::string_view name) {
        return textOf(fileCacheGet(name, [&](auto) { ++loads; }));
    };
    optionsFlagToggle(optionSoundEnable);
    EXPECT_EQ(get("hum.bin"), "");
    optionsFlagToggle(optionSoundEnable);
    EXPECT_EQ(get("hum.bin"), "hum");
    EXPECT_EQ(get("HUM.BIN"), "hum");
    EXPECT_EQ(loads, 1);

    EXPECT_EQ(get("late.bin"), "");
    folder.put("late.bin", "late");
    EXPECT_EQ(get("late.bin"), "");
    fileCacheFreeAll();
    EXPECT_EQ(get("late.bin"), "late");
}
