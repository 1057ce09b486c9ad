#include "game/core/files.h"
#include "game/frontend/options.h"
#include "game/sound/sfx.h"
#include "tests/support/datafolder.h"

#include <gtest/gtest.h>

TEST(OptionValues, SetWhatTheyNameAndLeaveTheRest) {
    const OpenDataFolder folder;
    folder.put("options.kmf",
               "SoundVolume = 20000\r\nmusicvolume=99999\r\nVoiceVolume = loud\r\n"
               "MovieVolume\r\nSounds32 = 1\r\nSounds8 = 0\r\nSoundQualityLow = 1\r\n"
               "VerbalsEnabled = 0\r\nNothing = 5\r\n");
    optionsReadValues("options.kmf");
    optionsReadValues("nowhere.kmf");
    const struct {
        int setting, value;
    } cases[] = {{sfxSoundVolume, 20000}, {sfxMusicVolume, 32767}, {sfxVoiceVolume, 0},
                 {sfxMovieVolume, 0},     {sfxMostSounds, 32},     {sfxDetail, 0},
                 {sfxVerbals, 0},         {sfxCrewReports, 1}};
    for (const auto& row : cases) EXPECT_EQ(sfxGetSetting(row.setting), row.value) << row.setting;
    EXPECT_EQ(sfxGetSetting(sfxSettingCount), -1);
}
