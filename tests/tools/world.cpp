// The small world that the build made beside these tests.
#include "base/text.h"
#include "engine3d/object.h"
#include "engine3d/scene.h"
#include "game/picture/images.h"
#include "game/script/interpret.h"
#include "game/shell/hooks.h"
#include "platform/files.h"
#include "tools/formats/palette.h"
#include "Wbx/database.h"

#include <filesystem>
#include <gtest/gtest.h>

namespace {

// The game's view of the folder: "data.dat" and what lies open around it.
class WorldFolder : public testing::Test {
protected:
    void SetUp() override {
        ASSERT_TRUE(std::filesystem::exists("data/data.dat")) << "build the target world";
        database = dbOpen("data.dat", "", "");
        ASSERT_TRUE(database);
    }
    void TearDown() override { dbCloseAll(); }

    const std::filesystem::path user = std::filesystem::temp_directory_path() / "world-test-user";
    FolderFiles files{{user.string(), user.string(), std::filesystem::absolute("data").string()}};
    Installed<Files> installed{files};
    DbDatabase* database = nullptr;
};

}  // namespace

TEST_F(WorldFolder, HasWhatStartUpNeeds) {
    for (const std::string_view name : {"palettes/color.pal",
                                        "qel.cfg",
                                        "language.csv",
                                        "defoptns.kmf",
                                        "default.kmf",
                                        "keyfuncs.dat",
                                        "sounds.dat",
                                        "rsrcstat.dat",
                                        "font0.fon",
                                        "font0.aaf",
                                        "font14.aaf",
                                        "strings\\qel_en.sdb",
                                        "strings\\scripten.sdb",
                                        "gfx\\main.pcx",
                                        "gfx\\mainb.pcx",
                                        "gfx\\dlg3x3.pcx",
                                        "gfx\\def0000.pcx",
                                        "pointers\\default.mdf",
                                        "pointers\\vostrane.pcx",
                                        "gfx\\explos\\explos.cfg",
                                        "anims\\banim.flc"}) {
        DbFileInfo info;
        EXPECT_EQ(dbFileStat(name, info), 0) << name;
    }
    // Without these folders the game doesn't start.
    EXPECT_GE(dbListDirs("ships").size(), 6u);
    EXPECT_GE(dbListDirs("objects").size(), 8u);
}

TEST_F(WorldFolder, PicturesLoadWithTheSharedPalette) {
    for (const std::string_view name :
         {"main.gfx", "mains.gfx", "mainb.gfx", "libfolkv.gfx", "default.mou", "def0000.gfx"}) {
        EXPECT_TRUE(imageLoad(mainResolvePath(name))) << name;
        const make::Colour amber = make::sharedPalette()[make::shade(make::Ramp::amber, 9)];
        const size_t entry = 3 * make::shade(make::Ramp::amber, 9);
        EXPECT_EQ(imageGetPalette()[entry], amber.r) << name;
        EXPECT_EQ(imageGetPalette()[entry + 2], amber.b) << name;
    }
}

TEST_F(WorldFolder, EveryShipAndWorldHasItsScene) {
    interpretSetPathHook(
        [](std::string_view name) { return std::string(mainResolvePath(name).text()); });
    installSceneServices();
    for (const auto& [folder, extension] :
         {std::pair{"ships", ".scs"}, std::pair{"objects", ".sco"}}) {
        for (const std::string& name : dbListDirs(folder)) {
            const bool isShip = folder == std::string_view("ships");
            Scene* scene =
                sceneLoad(nullptr, (isShip ? "high/" : "") + textLower(name) + "_def" + extension);
            ASSERT_TRUE(scene) << name;
            ASSERT_EQ(scene->objectCount(), 1) << name;
            EXPECT_GT(scene->objects[0]->polygons.size(), 50) << name;
            sceneFree(scene);
        }
    }
}

TEST_F(WorldFolder, EverySoundOfTheTableIsThere) {
    const DbFilePtr table = dbfOpen("sounds.dat", "r");
    ASSERT_TRUE(table);
    int sounds = 0;
    for (std::string line; dbfReadLine(line, 2048, table.get());) {
        const auto fields = textSplit(textTrim(line), ':');
        if (line.starts_with('#') || fields.size() < 14) continue;
        for (size_t i = 12; i + 1 < fields.size(); i += 2) {
            DbFileInfo info;
            const std::string name(fields[i]);
            EXPECT_EQ(dbFileStat("sounds\\" + name + ".acm", info), 0) << name;
            EXPECT_EQ(dbFileStat("sounds\\stereo\\" + name + ".scm", info), 0) << name;
        }
        sounds++;
    }
    EXPECT_EQ(sounds, 134);
}
