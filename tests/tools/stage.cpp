#include "tools/stage/stage.h"

#include "base/state.h"

#include <gmock/gmock.h>
#include <set>

namespace {

SceneVerdict verdictOf(const std::string& script, const std::string& cues = "") {
    stateReset(StateLife::mission);
    stateReset(StateLife::program);
    return Stage({"include \"shared/verdict.script\"\n" + script, cues}).run();
}

TEST(Stage, TellsWhyASceneFails) {
    const struct {
        const char *script, *cues, *reason;
    } cases[] = {
        {"expect(1 == 2, \"a wonder\"); finish()", "", "expected a wonder"},
        {"deletewindow(\"none\"); finish()", "", "script error: "},
        {"createwindow(\"w\", 0, 0, 9, 9); select(\"w\"); display(\"none.gfx\"); finish()", "",
         "Missing picture: gfx\\none.pcx"},
        {"soundplay(\"none.efx\", 2); finish()", "", "Missing sound: "},
        {"wait 5000; finish()", "limit 1", "hasn't ended after 1 seconds"},
        {"critical proc spin { while 1 { } }\nspin()", "", "::spin keeps the game waiting"},
        {"quitgame()", "", "without a verdict"},
        {"\nnonsense()", "", "test.script:3: There is no nonsense"},
        {"include \"none.script\"", "", "test.script:2: There is no "},
        {"finish()", "1 key Nokey", "test.keys:1: "},
    };
    for (const auto& one : cases)
        EXPECT_THAT(verdictOf(one.script, one.cues).failure, testing::HasSubstr(one.reason));
}

TEST(Stage, KeysComeOnTimeAndAFrameIsASixtiethOfASecond) {
    const SceneVerdict verdict = verdictOf("addkey(27, finish)", "2 key Esc");
    EXPECT_EQ(verdict.failure, "");
    EXPECT_NEAR(verdict.gameSeconds, 2.05, 0.05);
    EXPECT_NEAR(verdict.frames, verdict.gameSeconds * 60, 1);
}

TEST(Stage, TheSameSceneGivesTheSamePicture) {
    std::vector<uint32_t> pictures[2];
    for (auto& pixels : pictures) {
        stateReset(StateLife::program);
        Stage stage("screens");
        stage.shoot(1.3, [&pixels](const Picture32& picture) { pixels = picture.pixels; });
        ASSERT_EQ(stage.run().failure, "");
    }
    EXPECT_GT(std::set(pictures[0].begin(), pictures[0].end()).size(), 20u);
    EXPECT_TRUE(pictures[0] == pictures[1]);
}

}  // namespace
