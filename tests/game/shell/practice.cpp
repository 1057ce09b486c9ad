#include "tools/stage/stage.h"

#include <gtest/gtest.h>

namespace {

TEST(Practice, ATargetThatIsShotScoresAndComesBack) {
    constexpr const char* script = R"(
        include "shared/verdict.script"
        include "../scripts/shared/practice.script"
        var first = 0
        critical proc practiceOver(points) {
            expect(points == 100, "the freighter's points, not " + points)
            expect(freighter != first, "another freighter")
            finish()
        }
        createwindow("fullscreen", 0, 0, 640, 480)
        startPractice("Varkesh Cruiser", "Fair Interest")
        first = freighter
        damageShipSys(freighter, "Hull", 95)
    )";
    Stage stage(Stage::Source{script, "0.5 key F\n0.6 key Space\n17 key Esc\n"});
    EXPECT_EQ(stage.run().failure, "");
}

}  // namespace
