#include "game/sound/music.h"

#include "tests/support/soundtest.h"

#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;

// Each piece is one level, by which it is known.
class Music : public SoundTest {
protected:
    Music() {
        const std::pair<const char*, int16_t> pieces[] = {
            {"calma", 1}, {"calmb", 2}, {"calmrise", 3}, {"wara", 4}, {"warb", 5}, {"wona", 6}};
        for (const auto& [name, level] : pieces)
            folder.put(std::string("music/") + name + ".srw",
                       tone(level * 1000, level == 3 ? 600 : 60000));
        folder.put("music/calm.txt",
                   bytesOf("  # two parts\ncalm\n900\na\n  b war  b @tag rise odd\n"));
        folder.put("music/war.txt", bytesOf("war\n2\na @tag none\nb @tag lost\n"));
        folder.put("music/won.txt", bytesOf("won\n1\na @tag end\n"));
        folder.put("music/mute.txt", bytesOf("mute\n1\na won a\n"));
        folder.put("music/music.txt",
                   bytesOf("9\ncalm.mjl\nwar.mjl\nwon.mjl\nmute.mjl\nabsent.mjl\n"));
        open();
    }
    ~Music() override { musicShutdown(); }

    static void open() {
        musicInit();
        mediaSetFileHook(mainResolvePathText);
        musicLoadList(mainResolvePath("music.mjl"));
    }
    std::vector<int> hear(int seconds) {
        std::vector<int> pieces;
        for (int i = 0; i < 30 * seconds; ++i) {
            for (const int16_t sample : frame())
                if (sample % 1000 == 0 && (pieces.empty() || pieces.back() != sample / 1000))
                    pieces.push_back(sample / 1000);
            musicUpdate();
        }
        return pieces;
    }
    enum { calm, war, won, mute, absent };
};

TEST_F(Music, ASongLoopsAndChangesWhereItsListAllows) {
    musicSelectSong(calm);
    EXPECT_THAT(hear(4), ElementsAre(1, 2, 1));
    musicSelectSong(war);  // what the stream holds already is heard first
    EXPECT_THAT(hear(5), ElementsAre(1, 2, 5, 4, 5));
    EXPECT_EQ(musicCurrentSong(), war);
    musicSetVolume(0);
    EXPECT_EQ(hear(1).back(), 0);
}

TEST_F(Music, AShortTagLeadsOnAndTheLastPartEndsIt) {
    musicPlaySong(calm);
    musicSelectSong(won);
    const std::vector<int> pieces = hear(10);
    EXPECT_THAT(pieces, testing::Contains(3).Times(1));
    EXPECT_EQ(pieces.back(), 0);
    EXPECT_EQ(musicCurrentSong(), -1);
    EXPECT_EQ(musicStopSong(), musicNothingPlays);
}

TEST_F(Music, WhatIsMissingIsSkippedOrSilent) {
    musicPlaySong(war);
    musicSelectSong(calm);  // past a tag without a file
    EXPECT_THAT(hear(4), ElementsAre(4, 5, 1));
    musicPlaySong(mute);
    EXPECT_THAT(hear(2), ElementsAre(0));
    EXPECT_EQ(musicCurrentSong(), mute);
    musicPlaySong(absent);
    hear(1);
    EXPECT_EQ(musicCurrentSong(), -1);
    musicEnable(false);
    EXPECT_EQ(musicPlaySong(calm), musicNoSound);
}

TEST_F(Music, ASongThatIsSelectedDuringAFadeFollowsIt) {
    musicSelectSong(calm);
    musicFadeOut(300);
    musicSelectSong(war);
    EXPECT_EQ(hear(1).back(), 4);
    musicFadeOut(300);
    EXPECT_EQ(hear(1).back(), 0);
}

TEST_F(Music, SwitchedOffAndOnItGoesOnWithTheSongThatWasSelectedLast) {
    musicSelectSong(calm);
    hear(1);
    musicShutdown();
    open();
    EXPECT_EQ(hear(1).back(), 1);
    musicShutdown();
    musicSelectSong(war);  // while nobody hears it
    EXPECT_EQ(musicPlaySong(calm), musicNotInitialized);
    open();
    EXPECT_EQ(hear(1).back(), 4);
    // What has ended, or was ended, doesn't come back.
    musicPlaySong(won);
    hear(6);
    musicShutdown();
    open();
    EXPECT_EQ(hear(1).back(), 0);
    musicPlaySong(war);
    musicStopSong();
    musicShutdown();
    open();
    EXPECT_EQ(hear(1).back(), 0);
}

}  // namespace
