#include "game/core/gamestate.h"
#include "game/core/paths.h"
#include "game/core/teams.h"
#include "game/frontend/options.h"
#include "game/screen/dialog.h"
#include "game/shell/configread.h"
#include "game/shell/credits.h"
#include "game/shell/discs.h"
#include "game/shell/joykeys.h"
#include "game/shell/missiondata.h"
#include "game/shell/steering.h"
#include "game/ship/jamming.h"
#include "game/ship/ship.h"
#include "tests/support/windowsystem.h"
#include "Wbx/color.h"
#include "Wbx/keyboard.h"

#include <gtest/gtest.h>

#include <algorithm>

// --- Configuration ---------------------------------------------------------------------------

TEST(ConfigRead, KeysTakeEffect) {
    DataFolder folder;
    ASSERT_TRUE(dbOpen(std::nullopt, "", ""));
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
    EXPECT_EQ(dialogGetFlags(), dialogSpeech);
    read("subtitle = 0\nspeech = 0\nspeech = 1\ngamma = 1.5");
    EXPECT_EQ(dialogGetFlags(), dialogSubtitles);
    EXPECT_DOUBLE_EQ(colorGetGamma(), 1.5);
    dbCloseAll();
}

// --- Steering ----------------------------------------------------------------------------------

TEST(Steering, TurnsTheShipOrItsGuns) {
    Ship ship;
    mainSteerShip(&ship, 24, -480, 48);
    EXPECT_FLOAT_EQ(ship.angularVelocity[1], 0.5f);
    EXPECT_FLOAT_EQ(ship.angularVelocity[0], 1);
    EXPECT_FLOAT_EQ(ship.angularVelocity[2], 0);  // no rudder
    ship.flags2.set(ShipState2::gunnery);
    mainSteerShip(&ship, 0, 0, 0);  // Padlock: still the ship
    EXPECT_FLOAT_EQ(ship.angularVelocity[1], 0);
    optionsPadlock() = 0;
    mainSteerShip(&ship, 64, 64, 0);
    mainSteerShip(&ship, 1, 1, 0);
    EXPECT_FLOAT_EQ(ship.aimPitchRate, -0.838f);
    EXPECT_FLOAT_EQ(ship.aimYawRate, 0.838f);
    EXPECT_FLOAT_EQ(ship.angularVelocity[1], 0);
}

TEST(Steering, ThePointerDragsItsAnchor) {
    WindowSystem system;
    Ship ship;
    int dx, dy;
    const auto drag = [&](int x) {
        system.input.move(x, 0);
        steerByMouse(&ship);
        EXPECT_TRUE(mainGetSteeringOffset(dx, dy));
        return dx;
    };
    steerByMouse(&ship);
    EXPECT_FALSE(mainGetSteeringOffset(dx, dy));
    system.input.buttons(false, true);
    EXPECT_EQ(drag(0), 0);
    EXPECT_EQ(drag(300), 120);
    EXPECT_EQ(drag(-30), 90);
    system.input.buttons(false, false);
    steerByMouse(&ship);
    EXPECT_FALSE(mainGetSteeringOffset(dx, dy));
    EXPECT_FLOAT_EQ(ship.angularVelocity[1], 0);
    system.input.buttons(false, true);
    EXPECT_EQ(drag(50), 0);  // a new anchor
}

TEST(Steering, AnUncalibratedJoystickStaysOff) {
    mainToggleJoystick(0);
    EXPECT_FALSE(mainGetUseJoystick());
    mainEnableJoystick(0);
    EXPECT_TRUE(mainGetUseJoystick());
    mainToggleJoystick(0);
    EXPECT_FALSE(mainGetUseJoystick());
}

TEST(JoyKeys, AHeldKeyComesAgainEveryHalfSecond) {
    WindowSystem system;
    system.input.press(0x4F);  // keypad 1
    system.input.press(0x38);  // Alt
    system.poll();
    EXPECT_EQ(joyKeyPoll('a'), 'a');
    std::vector<int> codes;
    for (int i = 0; i < 12; ++i) {
        for (int code; (code = joyKeyPoll(-1)) != -1;) codes.push_back(code);
        system.clock.advance(100);
    }
    EXPECT_EQ(codes, (std::vector{513, 527, 513, 527, 513, 527}));
    EXPECT_FALSE(joyKeyIsDown(256));
}

// --- Jamming of ships --------------------------------------------------------------------------

TEST(Jamming, AShipHearsTheOthersTeams) {
    Ship ship, other;
    ship.team = 1;
    other.team = 2;
    Resource jammer, ears;
    jammer.ship = &ship;
    jammer.receivedPower = 0.25f;
    ears.ship = &other;
    teamAddShipJamming(&jammer);
    teamAddShipJamming(nullptr);
    EXPECT_FLOAT_EQ(teamGetHostileJamming(&ship), 0);
    EXPECT_FLOAT_EQ(teamGetHostileJamming(&other), 0.25f);
    teamApplyHostileJamming(&ears);
    teamApplyHostileJamming(&jammer);
    EXPECT_FLOAT_EQ(ears.interference, 0.25f);
    EXPECT_FLOAT_EQ(jammer.interference, 0);
}

// --- Discs ---------------------------------------------------------------------------------------

class DiscTest : public testing::Test {
protected:
    // A player who presses Esc, or closes the window, once a prompt is up.
    void escapeSoon() {
        system.window.atPump(5, [this] { system.input.type(1); });
    }
    void closeSoon() {
        system.window.atPump(5, [this] { system.window.requestClose(); });
    }
    WindowSystem system;
};

TEST_F(DiscTest, TheListKnowsThreeLetters) {
    system.folder.put("cdlist.lst", "2: m05, intro\r\nno disc\r\n1:m06 and more,m07,M07\r\n\xFF");
    cdReadList();
    EXPECT_EQ(cdFindDiscForFile("movies\\M05XXXXX.XXX"), 2);
    EXPECT_EQ(cdFindDiscForFile("m06.rlv"), 1);
    EXPECT_EQ(cdFindDiscForFile("intro.rlv"), -1);
    EXPECT_EQ(cdFindDiscForFile("and"), -1);
    cdFreeList();
    EXPECT_EQ(cdFindDiscForFile("m06.rlv"), -1);
}

TEST_F(DiscTest, WithoutAListNoMissionIsRefused) {
    EXPECT_TRUE(cdEnsureMovie("M05"));
    EXPECT_TRUE(missionSetCurrent(-3));
    EXPECT_EQ(missionGetCurrent(), 3);
}

TEST_F(DiscTest, APromptEndsWithEscapeOrTheGame) {
    cdListAdd(2, "m05");
    escapeSoon();
    EXPECT_FALSE(missionSetCurrent(5));
    EXPECT_EQ(missionGetCurrent(), -1);
    escapeSoon();
    EXPECT_FALSE(cdShowSwapScreen("intro"));
    EXPECT_FALSE(mainIsPaused());
    closeSoon();
    cdEnsureMissionSounds(5);  // nothing else ends this one
    EXPECT_TRUE(mainQuitRequested());
}

TEST_F(DiscTest, NobodyIsAskedForWhatTheHardDiskHas) {
    cdListAdd(2, "m05");
    escapeSoon();
    EXPECT_FALSE(cdEnsureMovie("M05"));
    system.folder.put("movies/m05/intro.rlv", "x");
    system.folder.put("sounds/M05/a.acm", "x");
    EXPECT_TRUE(cdEnsureMovie("M05"));
    system.window.atPump(50, [this] { system.window.requestClose(); });
    cdEnsureMissionSounds(5);
    EXPECT_FALSE(mainQuitRequested());
    EXPECT_FALSE(movieIsOnDisk("m05.rlv"));
    system.folder.put("movies/m05.rlv", "x");
    EXPECT_TRUE(movieIsOnDisk("M05.RLV"));
}

TEST_F(DiscTest, TheSwapScreenGoesWhenTheMovieIsThere) {
    system.window.atPump(5, [this] { system.folder.put("movies/longname.rlv", "x"); });
    EXPECT_TRUE(cdShowSwapScreen("longname"));
    EXPECT_FALSE(mmfExists("intro"));
    system.folder.put("movies/intro.rlv", "x");
    EXPECT_TRUE(mmfExists("intro"));
    system.folder.put("movies/abcdefg.hij", "x");
    EXPECT_TRUE(mmfExists("abcdefghij"));
}

// --- A mission's sounds -------------------------------------------------------------------------

TEST(MissionData, IsCopiedOnceAndGoesAgain) {
    DataFolder folder;
    ASSERT_TRUE(dbOpen(std::nullopt, "", ""));
    folder.put("sounds/M05/a.acm", "sound a");
    folder.put("sounds/M05/b.acm", std::string(100000, 'b'));
    folder.put("sounds/M05/c.txt", "no sound");
    folder.put("voice/mine.acm", "the player's own");
    ASSERT_TRUE(missionSetCurrent(5));
    missionCopyDataFiles();
    EXPECT_EQ(folder.written("voice/a.acm"), "sound a");
    EXPECT_EQ(folder.written("voice/b.acm").size(), 100000u);
    EXPECT_EQ(folder.written("voice/c.txt"), "");

    folder.put("sounds/M05/a.acm", "changed");
    missionCopyDataFiles();  // the copies are those of this mission
    EXPECT_EQ(folder.written("voice/a.acm"), "sound a");

    folder.put("sounds/M06/d.acm", "sound d");
    ASSERT_TRUE(missionSetCurrent(6));
    missionCopyDataFiles();
    EXPECT_EQ(folder.written("voice/a.acm"), "");
    EXPECT_EQ(folder.written("voice/d.acm"), "sound d");

    missionDeleteDataFiles();
    EXPECT_EQ(folder.written("voice/d.acm"), "");
    EXPECT_TRUE(Files::get().info("voice\\mine.acm"));
    EXPECT_EQ(missionGetCurrent(), -1);
    dbCloseAll();
}

// --- Credits ------------------------------------------------------------------------------------

TEST(Credits, LinesComeAndGo) {
    WindowSystem system;
    system.folder.put("lines.txt", "first\r\nsecond\n\nafter an empty line\n");
    EXPECT_EQ(creditsReadLines("lines.txt"), (std::vector<std::string>{"first", "second"}));
    EXPECT_TRUE(creditsReadLines("missing.txt").empty());

    // Without a font nothing is drawn, but a frame with any text position has to be safe.
    creditsAddLine("far away", 0, 100, 5000, -20);
    creditsAddLine("short", 10, 30, 0, 0);
    const std::vector<uint8_t> picture(64 * 48, 3);
    for (int i = 0; i < 130; ++i) creditsMovieFrame({picture.data(), 64, 48, 0, 0});
    EXPECT_TRUE(creditsAreDone());
}
