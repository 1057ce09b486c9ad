#include "game/core/paths.h"

#include <gtest/gtest.h>

TEST(Paths, ExtensionPicksTheFolder) {
    struct Case {
        const char *name, *path;
    };
    const Case cases[] = {
        {"quadrant.qad", "systems\\quadrant.dat"},
        {"QUADRANT.QAD", "systems\\QUADRANT.dat"},
        {"phaser.sfx", "sounds\\stereo\\phaser.scm"},
        {"music.mjl", "music\\music.txt"},
        {"VID00100.mmf", "movies\\VID00100.rlv"},
        {"dlg00100.msf", "voice\\dlg\\dlg00100.acm"},
        {"m0500100.msf", "voice\\m0500100.acm"},
        {"M05XXXXX.MF2", "sounds\\M05\\M05XXXXX.acm"},
        {"bird_for.rad", "ships\\bird\\damage\\bird_for.pcx"},
        {"bird.rad", "ships\\bird\\damage\\bird.pcx"},
        {"v.2_for.rad", "ships\\v.2\\damage\\v.2_for.pcx"},
        {"bird_def.scs", "ships\\bird\\"},
        {"ships/rock_1.sco", "objects\\rock\\"},
        {"bird.scs", "bird.scs"},
        {"default.mou", "pointers\\vostrane.pcx"},
        {"hand.mou", "pointers\\hand.pcx"},
        {"dframes/frame01.gfx", "gfx\\dframes\\frame01.pcx"},
        {"ships/rsrcprms.dft", "ships\\rsrcprms.dft"},
        {"options.cfg", "options.cfg"},
        {"noextension", "noextension"},
        {"@options.cfg", "options.cfg"},  // only code takes names as they stand
        {"", ""},
    };
    for (const Case& one : cases) EXPECT_EQ(mainResolvePath(one.name).text(), one.path) << one.name;
}

TEST(Paths, FoldersOfTheConfigurationComeFirst) {
    PathSettings& settings = pathSettings();
    settings.effectsPath = "D:\\sound";
    settings.missiondatapath = "M";
    settings.defaultVoicePath = "V";
    settings.defaultMoviePath = "F";
    settings.moviepath = "D:";
    EXPECT_EQ(mainResolvePath("phaser.efx").text(), "D:\\sound\\sounds\\phaser.acm");
    EXPECT_EQ(mainResolvePath("m0500100.msf").text(), "M\\voice\\m0500100.acm");
    EXPECT_EQ(mainResolvePath("DRS00100.msf").text(), "V\\voice\\DRS\\DRS00100.acm");
    EXPECT_EQ(mainResolvePath("grs1.mmf").text(), "F\\movies\\grs1.rlv");
    EXPECT_EQ(mainResolvePath("intro.mmf").text(), "D:\\movies\\intro.rlv");
}

TEST(Paths, AMappedNameIsNotMappedAgain) {
    const GamePath path = mainResolvePath("stars.gfx");
    GamePath copy = path;
    EXPECT_EQ(mainResolvePath(copy).text(), "gfx\\stars.pcx");
}
