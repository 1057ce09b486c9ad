#include "game/frontend/discs.h"

#include "game/core/gamestate.h"
#include "game/shell/missiondata.h"
#include "tests/support/windowsystem.h"

#include <gtest/gtest.h>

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
