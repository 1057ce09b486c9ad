#include "game/core/files.h"

#include "tests/support/datafolder.h"
#include "tools/formats/archive.h"

#include <gtest/gtest.h>

namespace {

std::string readAll(std::string_view name) {
    const auto bytes = fileLoadWhole(GamePath(std::string(name)));
    return bytes ? std::string(bytes->begin(), bytes->end()) : "(missing)";
}

}  // namespace

TEST(Files, PatchComesBeforeTheArchiveAndLooseFilesBeforeBoth) {
    DataFolder folder;
    const auto archive = [](const char* name, const char* text) {
        make::Archive files;
        const auto bytes = bytesOf(text);
        EXPECT_TRUE(files.add(name, {bytes.begin(), bytes.end()}));
        return files.pack();
    };
    folder.put("data.dat", archive("a.txt", "main"));
    folder.put("patch.dat", archive("a.txt", "patch"));
    DbDatabase* const main = dbOpen("data.dat", "", "");
    ASSERT_TRUE(main);
    EXPECT_EQ(readAll("a.txt"), "main");
    patchInit();
    EXPECT_EQ(dbGetCurrent(), main);
    EXPECT_EQ(readAll("a.txt"), "patch");
    EXPECT_EQ(readAll("b.txt"), "(missing)");
    EXPECT_EQ(dbGetCurrent(), main);
    folder.put("a.txt", "loose");
    EXPECT_EQ(readAll("a.txt"), "loose");
    dbCloseAll();
}

TEST(Files, WithoutAPatchEverythingOpensAsBefore) {
    DataFolder folder;
    folder.put("a.txt", "loose");
    DbDatabase* const main = dbOpen(std::nullopt, "", "");
    patchInit();
    EXPECT_EQ(dbGetCurrent(), main);
    EXPECT_EQ(readAll("a.txt"), "loose");
    dbCloseAll();
}

TEST(Files, ListsAreSortedByBytes) {
    OpenDataFolder folder;
    for (const char* name : {"x/b.txt", "x/C.txt", "x/a.txt", "x/d.bmp", "x/z/1.txt", "x/Y/1.txt"})
        folder.put(name, "");
    EXPECT_EQ(fileListSorted("x\\*.txt"), (std::vector<std::string>{"C.txt", "a.txt", "b.txt"}));
    EXPECT_EQ(dirListSorted("x"), (std::vector<std::string>{"Y", "z"}));
}

TEST(Files, AMissingSoundFileGivesWayToItsTwin) {
    OpenDataFolder folder;
    for (const char* name : {"there.acm", "there.raw", "there.scm"}) folder.put(name, "x");
    struct Case {
        std::string name, result;
        bool compressed;
    };
    const Case cases[] = {
        {"there.acm", "there.acm", true}, {"there.raw", "there.raw", false},
        {"gone.acm", "gone.raw", false},  {"gone.raw", "gone.acm", true},
        {"gone.scm", "gone.srw", false},  {"gone.srw", "gone.scm", true},
        {"gone.wav", "gone.wav", false},  {"none", "none", false},
    };
    for (const Case& one : cases) {
        std::string name = one.name;
        EXPECT_EQ(soundFileFallback(name), one.compressed) << one.name;
        EXPECT_EQ(name, one.result);
    }
    std::string name = "there.acm";
    EXPECT_FALSE(soundNameToRaw(name));  // whatever is there
    EXPECT_EQ(name, "there.raw");
}
