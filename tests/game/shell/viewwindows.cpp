#include "tests/support/pixels.h"
#include "tools/stage/stage.h"

#include <gtest/gtest.h>

namespace {

// The mean of green, from 0 to 255, in a part of the picture that is given for 640 x 480.
int light(const Picture32& picture, int left, int top, int width, int height) {
    int sum = 0;
    for (int y = top; y < top + height; ++y)
        for (int x = left; x < left + width; ++x)
            sum += tintAt(picture, x * picture.width / 640, y * picture.height / 480).green;
    return sum / (width * height);
}

class Displays : public testing::TestWithParam<const char*> {};

TEST_P(Displays, ShowShipsWithAWindowOverThem) {
    constexpr const char* script = R"(
        include "shared/space.script"
        openSpace()
        board(loadship("Varkesh Cruiser"))
        loadshipat("Allumbrine Cruiser", 0, 0, 2500)
        createwindow("note", 220, 380, 200, 32)
        select("note")
        fillwin(0.8, 0.8, 0.8)
        refresh()
        wait 1500
        finish()
    )";
    Stage stage(Stage::Source{script, GetParam()});
    bool seen = false;
    stage.shoot(1, [&seen](const Picture32& picture) {
        seen = true;
        EXPECT_GT(light(picture, 270, 190, 100, 100), 8) << "the ship";
        EXPECT_LT(light(picture, 200, 10, 200, 80), 2) << "empty space";
        EXPECT_GT(light(picture, 224, 384, 192, 24), 150) << "the window";
    });
    EXPECT_EQ(stage.run().failure, "");
    EXPECT_TRUE(seen);
}

INSTANTIATE_TEST_SUITE_P(View, Displays, testing::Values("display 640 480", "display 1024 768"));

}  // namespace
