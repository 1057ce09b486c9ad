#include "game/shell/configread.h"

#include "game/core/gamestate.h"
#include "game/core/paths.h"
#include "game/frontend/options.h"
#include "game/screen/dialog/media.h"
#include "tests/support/datafolder.h"
#include "Wbx/color.h"
#include "Wbx/keyboard.h"

#include <gtest/gtest.h>

TEST(ConfigRead, KeysTakeEffect) {
    OpenDataFolder folder;
    const auto read = [&folder](std::string_view text) {
        folder.put("options.cfg", text);
        configRead("options.cfg");
    };
    read("version = 1.0.2\nvoicePath = D:\\voice\\\nmusicpath = D:/m/\ndatapath =\nlanguage = 2\n");
    EXPECT_STREQ(mainGetVersionString(), "1.0.2");
    EXPECT_EQ(pathSettings().voicePath, "D:\\voice");
    EXPECT_EQ(pathSettings().musicpath, "D:/m");
    EXPECT_EQ(kbGetLayout(), kbGerman);

    struct Case {
        const char* line;
        uint32_t flag;
        bool on;
    };
    const Case cases[] = {
        {"SPECULAR = 0", optionSpecular, false},    {"specular = 1", optionSpecular, true},
        {"specular = word", optionSpecular, true},  {"music = 0", optionMusic, false},
        {"few_stars = 5", optionFewStars, true},    {"difficulty = 7", optionEasy, true},
        {"difficulty = 2", optionHard, true},       {"difficulty = 2", optionEasy, false},
        {"fullscreen = 1", optionFullscreen, true}, {"texture_off = 1 ; c", optionTextureOff, true},
    };
    for (const Case& one : cases) {
        read(one.line);
        EXPECT_EQ(optionsFlagTest(one.flag), one.on) << one.line;
    }
    read("subtitle = 1\nspeech = 0");
    EXPECT_EQ(dialogGetFlags(), dialogSpeechOff);
    read("subtitle = 0\nspeech = 0\nspeech = 1\ngamma = 1.5");
    EXPECT_EQ(dialogGetFlags(), dialogSubtitlesOff);
    EXPECT_DOUBLE_EQ(colorGetGamma(), 1.5);
}
