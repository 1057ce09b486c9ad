#include "game/shell/missiondata.h"

#include "tests/support/datafolder.h"

#include <csignal>
#include <gtest/gtest.h>
#include <sys/resource.h>

TEST(MissionData, IsCopiedOnceAndGoesAgain) {
    OpenDataFolder folder;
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
}

TEST(MissionData, ACopyThatBreaksOffIsMadeAgain) {
    OpenDataFolder folder;
    const std::string sound(100000, 'b');
    folder.put("sounds/M05/a.acm", "sound a");
    folder.put("sounds/M05/b.acm", sound);
    ASSERT_TRUE(missionSetCurrent(5));

    rlimit limit;
    getrlimit(RLIMIT_FSIZE, &limit);
    const rlimit small{70000, limit.rlim_max};  // stands for a full disk
    const auto before = std::signal(SIGXFSZ, SIG_IGN);
    setrlimit(RLIMIT_FSIZE, &small);
    missionCopyDataFiles();
    setrlimit(RLIMIT_FSIZE, &limit);
    std::signal(SIGXFSZ, before);
    EXPECT_EQ(folder.written("voice/a.acm"), "sound a");
    EXPECT_FALSE(Files::get().info("voice\\b.acm"));

    missionCopyDataFiles();
    EXPECT_EQ(folder.written("voice/b.acm"), sound);
}
