#include "game/frontend/options.h"

#include "base/text.h"
#include "engine3d/polyrender.h"
#include "game/ai/core/difficulty.h"
#include "game/frontend/menu.h"
#include "game/frontend/options/screenfile.h"
#include "game/hud/hudoptions.h"
#include "game/hud/keys/controllers.h"
#include "game/hud/keys/joystick.h"
#include "game/hud/keys/steering.h"
#include "game/resource/crew.h"
#include "game/screen/namedbuttons.h"
#include "game/ship/ship.h"
#include "game/sound/music.h"
#include "game/sound/sfx.h"
#include "game/sound/soundlib.h"
#include "game/weapon/effects/pointmgr.h"
#include "tests/support/datafolder.h"
#include "tools/stage/stage.h"

#include <gmock/gmock.h>

using testing::AllOf;
using testing::HasSubstr;

namespace {

const OptionsRegistryRow& option(std::string_view name) { return *optionsFindRow(name); }

Stage::Source menuOn(FeScreen screen, std::string cues) {
    return {textFormat(R"(include "shared/verdict.script"
                          createwindow("fullscreen", 0, 0, 640, 480)
                          mainmenubutton(0, 0, 0, 0, 0, 3, %d))",
                       int(screen)),
            cues};
}

constexpr const char* calibrated = "joystick = 0 0 0 0 65535 65535 65535 32767 32767 32767";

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

TEST(OptionValues, ScaledOnesDoNotCreep) {
    for (const char* name :
         {"GunneryMouse", "DetailDistScale", "StarshipLODRange", "VTCF", "DebrisQuantityScale",
          "HudTranslucency", "ExplosionCountScale", "AmbientLight"})
        for (int value = 0; value <= 100; ++value) {
            option(name).set(value);
            ASSERT_EQ(option(name).get(), value) << name;
        }
}

TEST(OptionValues, StayWithinWhatTheGameCanUse) {
    EXPECT_EQ(option("VTCF").get(), 66);
    for (const auto& [value, level] : {std::pair{-200, 2}, {33, 2}, {40, 1}, {68, 0}, {999, 0}}) {
        option("TextureLevel").set(value);
        EXPECT_EQ(polyMipControls().detailReduction, level) << value;
    }
    option("Difficulty").set(7);
    EXPECT_EQ(option("Difficulty").get(), 2);
    EXPECT_EQ(shipEnemyCrewFactor(), 1.5f);
    EXPECT_TRUE(optionsFlagTest(optionHard) && !optionsFlagTest(optionEasy));

    const OpenDataFolder folder;
    folder.put("options.kmf", "usejoystick=1\nPadlock = 0\n");
    optionsReadValues("options.kmf");
    EXPECT_FALSE(mainGetUseJoystick()) << "there is none";
    EXPECT_EQ(optionsPadlock(), 1);
}

TEST(OptionsScreenFile, KeepsTheLinesThatCanBeRead) {
    using enum OptionsControlKind;
    const OpenDataFolder folder;
    folder.put("a.oef",
               "# Slider \"No\" 1 2 3 4 VTCF\n\n"
               "button \"Only text\" 1 2 3 4 VTCF\n"
               "sTATISTIC \"Dead\" 5 x 7 8 CrewDead # why\r\n"
               "Slider \"Short\" 1 2 3\nSlider \"Case\" 1 2 3 4 vtcf\n"
               "Comment  \"Two\" 9 10\n"
               "Gfx \"a.gfx\" 11 12 13 14\n");
    std::vector<std::tuple<OptionsControlKind, std::string, int, int, bool>> read;
    const auto controls = optionsLoadScreenFile("a.oef");
    for (const OptionsControl& one : controls.value())
        read.emplace_back(one.kind, one.caption, one.x, one.y, one.row != nullptr);
    EXPECT_EQ(read, decltype(read)({{comment, "Only text", 1, 2, false},
                                    {statistic, "Dead", 5, 0, true},
                                    {comment, " ", 0, 9, false},
                                    {gfx, "a.gfx", 11, 12, false}}));
    EXPECT_FALSE(optionsLoadScreenFile("nowhere.oef"));
}

TEST(OptionsScreens, ChangeWhatTheyNameAndWriteIt) {
    Stage stage("options");
    const auto isDown = [](const char* name) { return winsysButtonIsDown(nwinFindButton(name)); };
    stage.at(1.9, [&] { EXPECT_TRUE(isDown("oebtn19")) << "32 sounds"; });
    stage.at(3, [&] { EXPECT_TRUE(!isDown("oebtn19") && isDown("oebtn18")); });
    stage.at(7.2, [&] { EXPECT_TRUE(isDown("oebtn00")) << "calibrating"; });
    stage.at(8.1, [&] {
        EXPECT_FALSE(isDown("oebtn00"));
        int x = 0, y = 0, rudder = 0, buttons = 0;
        joystickReadCalibrated(0, x, y, rudder, buttons);
        EXPECT_TRUE(x > 0 && x < 40 && y == -64)
            << x << " and " << y << ", for half to the right and all up";
    });
    stage.at(11.2, [] {
        EXPECT_EQ(musicGetVolume(), 0);
        EXPECT_FALSE(pointmgrGetParticleMode());
        EXPECT_EQ(GetAIDifficulty(), 2);
        EXPECT_FALSE(hudGetTargetAutoSelect());
        EXPECT_FALSE(hudTestOption(HudOption::radar));
        EXPECT_EQ(keyfuncAssigned(keyfuncFindButton("K"))->name, "All stop");
        EXPECT_EQ(keyfuncAssigned(keyfuncFindButton("J"))->name, "Match speed");
        EXPECT_EQ(keyfuncAssigned(keyfuncFindButton("M")), nullptr);
        EXPECT_EQ(keyfuncAssigned(keyfuncFindButton("LSHIFT")), nullptr);
    });
    ASSERT_EQ(stage.run().failure, "");
    const std::string values = stage.written("options.kmf");
    EXPECT_EQ(std::ranges::count(values, '\n'), 59);
    for (const char* line : {"MusicVolume = 0", "Sounds16 = 1", "UseJoystick = 1", "HudRadar = 0"})
        EXPECT_THAT(values, HasSubstr(line));
    EXPECT_THAT(stage.written("options.cfg"), HasSubstr("joystick = 0 0 0 0 65535 65535 65535 "))
        << "the rudder, too, in case that it is switched on later";
    EXPECT_THAT(stage.written("custom.kmf"), HasSubstr("\n13\t10\n"));
}

// Each option is the opposite of its default, or in between.
TEST(OptionsScreens, ValuesAndKeysOfTheLastSessionHoldInAMission) {
    const std::string values =
        "HudPip = 0\nHudRadar = 0\nHudMultidisplay = 0\nHudPlayerDamage = 0\nHudTargetDamage = 0\n"
        "HudVerbalOrders = 0\nHudTargetReticle = 0\nHudGunneryRadar = 0\nManualtargeting = 1\n"
        "GunneryMouse = 3\nExplosionLighting = 0\nTamselVision = 0\nTextureLevel = 50\n"
        "DetailDistScale = 7\nMusicEnabled = 0\nWeaponSoundsEnabled = 0\nSounds8 = 1\n"
        "SoundQualityMed = 1\nStarshipLODRange = 81\nVTCF = 70\nDifficulty = 2\nDualControl = 1\n"
        "SoundVolume = 5\nMovieVolume = 6\nMusicVolume = 7\nVoiceVolume = 8\n"
        "DebrisQuantityScale = 9\nSubtargetingBrackets = 0\nInterfaceSlowdown = 1\n"
        "HudTranslucency = 29\nExplosionCountScale = 57\nAmbientLight = 58\nUseMouse = 1\n"
        "ParticleMode = 0\nClipFix = 1\n";
    Stage stage(Stage::Source{R"(include "shared/screen.script"
                                 openSpace()
                                 expect(getdifficulty() == 3, "a hard game")
                                 board(place("Varkesh Cruiser", "Fair Interest", 0, 0, 0, ""))
                                 wait 3000
                                 finish())",
                              "1 key K 1"});
    stage.put("options.kmf", values);
    stage.put("custom.kmf", "\n10 10\n");  // "Faster" on K
    stage.at(2.5, [] {
        EXPECT_GT(shipGetPlayer()->speed, 0);
        optionsWriteValues("options.kmf");
    });
    ASSERT_EQ(stage.run().failure, "");
    const std::string written = stage.written("options.kmf");
    for (const std::string_view line : textTokens(values, "\n"))
        EXPECT_THAT(written, HasSubstr('\n' + std::string(line) + '\n'));
}

TEST(OptionsScreens, LeaveThePlayersButtonsAndCalibrationAlone) {
    Stage stage(
        menuOn(FeScreen::controls,
               std::string("gamepad\n1.5 click 42 266\n2.5 click 42 102\noption ") + calibrated));
    stage.put("custom.kmf", "\n13 71\n");
    stage.at(1, [] { EXPECT_TRUE(mainGetUseJoystick()); });
    stage.at(2, [&] {
        EXPECT_FALSE(mainGetUseJoystick()) << "the mouse steers now";
        EXPECT_EQ(stage.written("custom.kmf"), "\n13 71\n");
    });
    stage.at(3, [] { EXPECT_TRUE(mainGetUseJoystick()); });
    stage.endAt(3.2);
    ASSERT_EQ(stage.run().failure, "");
    EXPECT_THAT(stage.written("custom.kmf"),
                AllOf(HasSubstr("\n13\t71\n"), HasSubstr("\n19\t72\n")));
    EXPECT_THAT(stage.written("options.cfg"), HasSubstr(calibrated));
}

TEST(OptionsScreens, AStickSteersWithoutItsCalibration) {
    Stage stage(menuOn(FeScreen::controls, "gamepad\n1.5 click 42 102"));
    stage.endAt(2.2);
    ASSERT_EQ(stage.run().failure, "");
    EXPECT_THAT(stage.written("options.cfg"), HasSubstr(calibrated));
}

TEST(OptionsScreens, VolumesSoundOnlyWhileTheyAreDragged) {
    Stage stage(menuOn(FeScreen::audio, "1 point 60 128\n1.1 left 1\n3 point 60 240\n3.1 left 1"));
    static constexpr int music = 1;
    for (const double start : {1.0, 3.0}) {
        stage.at(start, [] { EXPECT_EQ(soundCountPlaying(false), music); });
        stage.at(start + 1, [] { EXPECT_EQ(soundCountPlaying(false), music + 1); });
        stage.at(start + 1.5, [] { EXPECT_EQ(soundCountPlaying(false), music); });
    }
    stage.endAt(4.6);
    EXPECT_EQ(stage.run().failure, "");
}

TEST(OptionsScreens, TheBoxForSoundLeavesMusicOffAndItsOwnBringsTheSongBack) {
    constexpr int none = -1, title = 26;
    // Without music, its volume is moved too.
    Stage stage(menuOn(FeScreen::audio,
                       "1.5 click 246 138\n1.7 point 60 184\n1.75 left 0.15\n"
                       "2 click 246 106\n2.5 click 246 106\n3 click 246 138\n"
                       "3.5 click 246 106\n4 click 246 106"));
    const std::pair<double, int> songs[] = {{1.4, title}, {1.9, none}, {2.9, none},
                                            {3.4, title}, {3.9, none}, {4.4, title}};
    for (const auto& [second, song] : songs)
        stage.at(second, [second, song] { EXPECT_EQ(musicCurrentSong(), song) << second; });
    stage.endAt(4.6);
    EXPECT_EQ(stage.run().failure, "");
}

TEST(OptionsScreens, DefaultsBringTheKeysBack) {
    Stage stage(menuOn(FeScreen::keys, "1.5 click 220 450"));
    stage.put("custom.kmf", "\n10 10\n");
    const auto functionOf = [](const char* button) {
        const KeyFuncRecord* const entry = keyfuncAssigned(keyfuncFindButton(button));
        return entry ? entry->name : "";
    };
    stage.at(1, [=] { EXPECT_EQ(functionOf("K"), "Faster"); });
    stage.at(2, [=] { EXPECT_EQ(functionOf("W"), "Faster"); });
    stage.endAt(2.1);
    EXPECT_EQ(stage.run().failure, "");
}

TEST(OptionsScreens, KeyScreenWithoutFunctionsCanBeLeft) {
    Stage stage(menuOn(FeScreen::keys, "1 key Up\n1.2 key Down\n1.4 key Enter\n1.6 key Esc"));
    stage.put("keyfuncs.dat", "Comment \"Nothing\" 72 72\n");
    stage.at(2, [] { EXPECT_EQ(feShownScreen(), FeScreen::controls); });
    stage.endAt(2.1);
    EXPECT_EQ(stage.run().failure, "");
}

}  // namespace
