#include "tools/stage/stage.h"

#include "base/state.h"
#include "base/text.h"
#include "tools/formats/files.h"
#include "tools/stage/words.h"

#include <gmock/gmock.h>
#include <set>
#include <unistd.h>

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

TEST(Stage, WhatIsKeptOutlivesIt) {
    const auto place = std::filesystem::temp_directory_path() / textFormat("kept%d", getpid());
    stateReset(StateLife::program);
    {
        Stage stage(
            Stage::Source{"include \"shared/verdict.script\"\n"
                          "filewrite(\"systems/new.txt\", \"kept\"); finish()"});
        stage.keep("systems", place);
        EXPECT_EQ(stage.run().failure, "");
    }
    EXPECT_EQ(make::readText(place / "new.txt"), "kept");
    std::filesystem::remove_all(place);
}

// "Gone" is painted over, and "Hidden" has the color of its ground.
constexpr const char* printing = R"(
    createwindow("page", 100, 50, 300, 200)
    select("page")
    setfont(101)
    settextcolor(1.0, 1.0, 1.0)
    format("Gone", 20, 20, 200, 20, 0)
    fillwin(0.0, 0.0, 0.0)
    format("Shields", 20, 40, 200, 20, 0)
    settextcolor(0.8, 0.2, 0.1)
    format("down", 120, 40, 200, 20, 0)
    settextcolor(0.0, 0.0, 0.0)
    format("Hidden", 20, 80, 200, 20, 0)
    refresh()
    wait 1000
    filewrite("verdict.txt", "passed")
    quitgame())";

TEST(ScreenWords, TellWhatThePlayerReadsOtherwise) {
    const auto scene = std::filesystem::temp_directory_path() / textFormat("w%d.script", getpid());
    const auto file = std::filesystem::path(scene).replace_extension(".words");
    ASSERT_TRUE(make::writeFile(scene, make::toBytes(printing)));
    constexpr const char *head = "at 0.5, white\n", *row = "    Shields | down (red)\n";
    const std::pair<std::string, std::string> cases[] = {
        {std::string(head) + row, ""},
        {std::string(head) + "    Shields | up (red)\n",
         "at 0.5\n- Shields | up (red)\n+ Shields | down (red)\n"},
        {std::string(head) + "    Shields | down\n",
         "at 0.5\n- Shields | down\n+ Shields | down (red)\n"},
        {std::string(head) + row + "    Gone\n", "at 0.5\n- Gone\n"},
    };
    for (const auto& [written, difference] : cases) {
        stateReset(StateLife::program);
        ASSERT_TRUE(make::writeFile(file, make::toBytes(written)));
        Stage stage(scene.string());
        const ScreenWords words(stage);
        EXPECT_EQ(stage.run().failure, "");
        EXPECT_EQ(words.difference(), difference);
        EXPECT_TRUE(words.renew());
        EXPECT_EQ(make::readText(file), std::string(head) + row);
    }
    std::filesystem::remove(scene);
    std::filesystem::remove(file);
}

}  // namespace
