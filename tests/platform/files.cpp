#include "platform/files.h"

#include "platform/settings.h"

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {

namespace fs = std::filesystem;
using testing::ElementsAre;
using testing::IsEmpty;

void put(const fs::path& path, std::string_view text) {
    fs::create_directories(path.parent_path());
    std::ofstream(path, std::ios::binary) << text;
}

// Two folders as a player has them, with a third one beside them.
class FilesTest : public testing::Test {
protected:
    FilesTest() {
        char name[] = "/tmp/filesXXXXXX";
        root = mkdtemp(name);
        for (const char* folder : {"user/part", "data", "discs"})
            fs::create_directories(root / folder);
        files = std::make_unique<FolderFiles>(
            FolderFiles::Folders{root / "user", root / "user/part", root / "data"});
        installed = std::make_unique<Installed<Files>>(*files);
    }
    ~FilesTest() override { fs::remove_all(root); }

    std::string text(std::string_view name, std::string_view mode = "rb") {
        const auto file = files->open(name, mode);
        if (!file) return "(none)";
        std::string result(static_cast<size_t>(file->length()), '\0');
        result.resize(file->read(result.data(), result.size()));
        return result;
    }
    bool write(std::string_view name, std::string_view content, std::string_view mode = "wb") {
        const auto file = files->open(name, mode);
        return file && file->write(content.data(), content.size()) == content.size() &&
               file->close();
    }

    fs::path root;
    std::unique_ptr<FolderFiles> files;
    std::unique_ptr<Installed<Files>> installed;
};

TEST_F(FilesTest, NamesReachAFileInAnyCaseButNeverLeaveTheFolders) {
    put(root / "data/Ships/Hull.txt", "hull");
    put(root / "user/secret.txt", "secret");
    const std::pair<const char*, const char*> cases[] = {
        {"ships\\hull.txt", "hull"},
        {".\\SHIPS/./HULL.TXT", "hull"},
        {"ships\\..\\ships\\hull.txt", "hull"},
        {"C:\\dromery\\ships\\hull.txt", "hull"},
        {"..\\secret.txt", "(none)"},
        {"ships\\..\\..\\secret.txt", "(none)"},
        {"/etc/passwd", "(none)"},
        {"C:\\ships\\hull.txt", "(none)"},
        {"@ships\\hull.txt", "(none)"},
        {"ships", "(none)"},
        {"", "(none)"},
    };
    for (const auto& [name, expected] : cases) EXPECT_EQ(text(name), expected) << name;
    EXPECT_FALSE(write("..\\secret.txt", "overwritten"));
    EXPECT_FALSE(write("/tmp/filesOutside.txt", "x"));
}

TEST_F(FilesTest, WhatTheGameWritesCoversTheDataAndLeavesItAlone) {
    put(root / "data/Options.cfg", "old");
    ASSERT_TRUE(write("options.CFG", "new"));
    EXPECT_EQ(text("options.cfg"), "new");
    ASSERT_TRUE(files->remove("OPTIONS.cfg"));
    EXPECT_EQ(text("options.cfg"), "old");
    EXPECT_FALSE(files->remove("options.cfg"));

    ASSERT_TRUE(write("options.cfg", " and more", "ab"));
    EXPECT_EQ(text("options.cfg"), "old and more");
    const auto file = files->open("options.cfg", "r+b");
    ASSERT_TRUE(file);
    EXPECT_EQ(file->getByte(), 'o');
    EXPECT_EQ(file->write("LD", 2), 2u);
    EXPECT_EQ(file->getByte(), ' ');
    ASSERT_TRUE(file->close());
    EXPECT_EQ(text("options.cfg"), "oLD and more");
}

TEST_F(FilesTest, AFileThatIsNotCompleteLeavesTheOldOne) {
    ASSERT_TRUE(write("game.sav", "first"));
    {
        const auto file = files->open("game.sav", "wb");
        ASSERT_TRUE(file);
        file->write("sec", 3);
        EXPECT_EQ(text("game.sav"), "first");
        EXPECT_THAT(files->listFiles("*"), ElementsAre("game.sav"));
    }
    EXPECT_EQ(text("game.sav"), "first");
    EXPECT_TRUE(fs::is_empty(root / "data"));
    EXPECT_EQ(std::distance(fs::directory_iterator(root / "user/part"), {}), 1);
}

TEST_F(FilesTest, AFullDiscIsReported) {
    // The system's device that is always full takes the place of the unfinished file.
    fs::create_symlink("/dev/full", root / "user/part/full.txt.1.part~");
    const auto file = files->open("full.txt", "wb");
    ASSERT_TRUE(file);
    file->write("text", 4);
    EXPECT_FALSE(file->flush());
    EXPECT_FALSE(file->close());
    EXPECT_FALSE(files->info("full.txt"));
}

TEST_F(FilesTest, TextFoldsLineEnds) {
    put(root / "data/lines.txt", "a\r\nb\rc\r");
    EXPECT_EQ(text("lines.txt", "r"), "a\nb\rc\r");
    EXPECT_EQ(text("lines.txt", "rb"), "a\r\nb\rc\r");
    const auto file = files->open("lines.txt", "rt");
    file->getByte();
    EXPECT_EQ(file->getByte(), '\n');
    EXPECT_EQ(file->tell(), 3);
    EXPECT_EQ(file->ungetByte('\n'), '\n');
    EXPECT_EQ(file->getByte(), '\n');
    EXPECT_FALSE(file->atEnd());
    while (file->getByte() >= 0) continue;
    EXPECT_TRUE(file->atEnd());
}

TEST_F(FilesTest, ListingsMergeBothFolders) {
    for (const char* name : {"data/s/B.acm", "data/s/c.ACM", "data/s/x.txt", "data/s/Deep/a.acm",
                             "user/part/S/b.acm", "user/part/s2/a"})
        put(root / name, "");
    EXPECT_THAT(files->listFiles("s\\*.acm"), ElementsAre("b.acm", "c.ACM"));
    EXPECT_THAT(files->listFiles("S/*.*"), ElementsAre("b.acm", "c.ACM", "x.txt"));
    EXPECT_THAT(files->listFiles("s\\?.t*t"), ElementsAre("x.txt"));
    EXPECT_THAT(files->listFiles("none\\*"), IsEmpty());
    EXPECT_THAT(files->listFolders("s"), ElementsAre("Deep"));
    EXPECT_THAT(files->listFolders("."), ElementsAre("S", "s2"));
    EXPECT_THAT(files->listFolders(".."), IsEmpty());
}

TEST_F(FilesTest, NewFilesAreFoundAtOnce) {
    put(root / "data/other", "");
    for (int i = 0; i < 20; ++i) {
        const std::string name = "File" + std::to_string(i);
        EXPECT_FALSE(files->info("FILE" + std::to_string(i)));
        put(root / "data" / name, "x");
        EXPECT_TRUE(files->info("FILE" + std::to_string(i)));
    }
}

TEST_F(FilesTest, TheFoldersOfTheConfigurationAreReadWhereverTheyAre) {
    put(root / "discs/Music/a.scm", "song");
    put(root / "discs/secret", "");
    const std::string music = root / "discs/Music";
    EXPECT_EQ(text(music + "\\a.scm"), "(none)");
    files->allowFolder(music);
    files->allowFolder("..\\discs\\music");
    std::string backslashes = music;
    std::ranges::replace(backslashes, '/', '\\');
    EXPECT_EQ(text(backslashes + "\\A.SCM"), "song");
    EXPECT_EQ(text("..\\discs\\music\\a.scm"), "song");
    EXPECT_THAT(files->listFiles(backslashes + "\\*.scm"), ElementsAre("a.scm"));
    EXPECT_EQ(text(backslashes + "\\..\\secret"), "(none)");
    EXPECT_FALSE(write(backslashes + "\\new", "x"));
    files->allowFolder("/");
    EXPECT_EQ(text("/etc/passwd"), "(none)");
}

TEST_F(FilesTest, ADriveShowsTheDiscThatIsInIt) {
    ASSERT_TRUE(settingsWrite("drives", "E:/nowhere; D:" + (root / "discs").string() + "/*"));
    files->allowFolder("D:\\");
    EXPECT_EQ(files->volumeLabel("d:\\"), std::nullopt);
    put(root / "discs/QELCD_2/movies/intro.rlv", "film");
    EXPECT_EQ(files->volumeLabel("d:\\"), "QELCD_2");
    EXPECT_EQ(text("D:\\movies\\INTRO.rlv"), "film");
    fs::remove_all(root / "discs/QELCD_2");
    put(root / "discs/QELCD_3/x", "");
    EXPECT_EQ(files->volumeLabel("D:"), "QELCD_3");
    EXPECT_EQ(text("D:\\movies\\intro.rlv"), "(none)");
}

TEST_F(FilesTest, RenamingNeverOverwrites) {
    ASSERT_TRUE(write("a", "a") && write("b", "b"));
    EXPECT_FALSE(files->rename("a", "b"));
    EXPECT_TRUE(files->rename("a", "new\\c"));
    EXPECT_EQ(text("new\\c"), "a");
    EXPECT_TRUE(files->makeFolder("savegame") && files->makeFolder("SAVEGAME"));
    EXPECT_GT(files->freeSpace("C:\\").value_or(0), 0u);
}

TEST_F(FilesTest, SettingsThatCannotBeReadAreLeftAlone) {
    std::filesystem::create_directories(root / "user");
    std::filesystem::create_directory_symlink(root, root / "user/settings.txt");
    EXPECT_FALSE(settingsWrite("fullScreen", "1"));
    EXPECT_TRUE(std::filesystem::is_symlink(root / "user/settings.txt"));
}

TEST_F(FilesTest, SettingsKeepOtherLinesAndOfferOnlyKnownSizes) {
    put(root / "user/settings.txt", "# mine\nxRes = 800\nyRes=600\nDisplayDevice = card = 2\n");
    EXPECT_EQ(settingsNumber("XRES"), 800);
    EXPECT_EQ(settingsText("displaydevice"), "card = 2");
    EXPECT_EQ(settingsNumber("fullScreen"), std::nullopt);
    ASSERT_TRUE(settingsWrite("yres", "601"));
    EXPECT_EQ(settingsNumber("yRes"), 600);  // the next smaller size
    std::ifstream file(root / "user/settings.txt");
    EXPECT_EQ(std::string(std::istreambuf_iterator<char>(file), {}),
              "# mine\nxRes = 800\nyres = 601\nDisplayDevice = card = 2\n");
    put(root / "user/settings.txt", "xRes = 1920\nyRes = 1080\n");
    EXPECT_EQ(settingsNumber("xRes"), 1400);
    put(root / "user/settings.txt", "xRes = 320\nyRes = 200\n");
    EXPECT_EQ(settingsNumber("xRes"), std::nullopt);
}

}  // namespace
