#include "game/core/config.h"

#include "tests/support/datafolder.h"

#include <gtest/gtest.h>

class ConfigTest : public testing::Test {
protected:
    std::string entries(std::string_view text) {
        folder.put("options.cfg", text);
        std::string all;
        EXPECT_TRUE(
            configForEach("options.cfg", [&all](std::string_view key, std::string_view value) {
                all += "[" + std::string(key) + "|" + std::string(value) + "]";
            }));
        return all;
    }
    std::string write(std::string_view text, std::string_view line, int result = 0) {
        folder.put("options.cfg", text);
        folder.remove("../player/user/options.cfg");
        EXPECT_EQ(configWriteValue("options.cfg", line), result);
        return folder.written("options.cfg");
    }

    OpenDataFolder folder;
};

TEST_F(ConfigTest, ReadsKeysAndValues) {
    const std::string longValue(300, 'x');
    EXPECT_EQ(
        entries("; a = comment\r\nmusic = 1\r\nno equals sign\n name=  a b \nempty =\nlong = " +
                longValue + "\nlast=end"),
        "[music|1][ name|a b ][empty|][long|" + longValue + "][last|end]");
    EXPECT_FALSE(configForEach("missing.cfg", [](std::string_view, std::string_view) {}));
}

TEST_F(ConfigTest, RewritesTheLineThatCounts) {
    struct Case {
        const char *before, *line, *after;
    };
    const std::string longComment = "; " + std::string(200, 'c') + "\n";
    const Case cases[] = {
        {"a = 1\nmusic = 0\n; c\n", "music = 1\n", "a = 1\nmusic = 1\n; c\n"},
        {"MUSIC = 0\r\nb = 2\r\n", "music = 1\n", "music = 1\nb = 2\r\n"},
        {"music = 0\nmusic = 0\n", "music = 1\n", "music = 0\nmusic = 1\n"},
        {"music = 0\nmusic=0\n", "music = 1\n", "music = 0\nmusic=0\nmusic = 1\n"},
        {"a = 1", "music = 1\n", "a = 1\nmusic = 1\n"},
        {"; music = 0\n", "music = 1\n", "; music = 0\nmusic = 1\n"},
        {"name = \nb = 1\n", "name = Jo\n", "name = Jo\nb = 1\n"},
        {"name = Jo\n", "name = \n", "name = \n"},
        {"musicvolume = 3\n", "music = 1", "musicvolume = 3\nmusic = 1\n"},
        {"; gr\xFC\xDF dich\r\n\n\tname = J\xF6rg\nmusic = 0", "music = 1\n",
         "; gr\xFC\xDF dich\r\n\n\tname = J\xF6rg\nmusic = 1\n"},
        {longComment.c_str(), "music = 1\n", nullptr},
    };
    for (const Case& one : cases)
        EXPECT_EQ(write(one.before, one.line), one.after ? one.after : longComment + "music = 1\n")
            << one.before;
}

TEST_F(ConfigTest, KeepsMoreThanAHundredLines) {
    std::string text;
    for (int i = 0; i < 150; ++i) text += "key" + std::to_string(i) + " = 1\n";
    EXPECT_EQ(write(text, "key149 = 2\n"), text.replace(text.size() - 2, 1, "2"));
}

TEST_F(ConfigTest, MakesAMissingFileAndRefusesWhatIsNoLine) {
    EXPECT_EQ(configWriteValue("new.cfg", "music = 1"), 0);
    EXPECT_EQ(folder.written("new.cfg"), "music = 1\n");
    EXPECT_EQ(configWriteValue("new.cfg", "music"), -1);
    EXPECT_EQ(configWriteValue("new.cfg", ""), -1);
    EXPECT_EQ(folder.written("new.cfg"), "music = 1\n");
}

TEST_F(ConfigTest, AFileThatCannotBeReadIsLeftAlone) {
    struct Locked : FolderFiles {
        using FolderFiles::FolderFiles;
        std::unique_ptr<FileStream> open(std::string_view name, std::string_view mode) override {
            return mode.starts_with('r') ? nullptr : FolderFiles::open(name, mode);
        }
    };
    folder.put("../player/user/options.cfg", "mine = 1\n");
    const std::string root = Files::get().userRoot();
    Locked files({root, root + "/user", Files::get().dataFolder()});
    const Installed<Files> installed(files);
    EXPECT_EQ(configWriteValue("options.cfg", "joystick = -1"), -1);
    EXPECT_EQ(folder.written("options.cfg"), "mine = 1\n");
}
