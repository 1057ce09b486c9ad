// Animations as our tools pack them, played by the game.
#include "tools/formats/flic.h"

#include "game/picture/flic.h"
#include "platform/fakes.h"
#include "tests/support/datafolder.h"
#include "Wbx/database.h"

#include <algorithm>
#include <gtest/gtest.h>

// Changes far to the right, long runs of one colour, and a last column that stands alone.
TEST(PackFlic, WidePicturesComeBackAsTheyWere) {
    FakeClock clock;
    Installed<Clock> installed(clock);
    const DataFolder folder;
    ASSERT_TRUE(dbOpen(std::nullopt, "", ""));
    flicInit();

    std::vector<make::Picture> pictures(5, make::Picture(901, 4, 7));
    pictures[1].at(880, 1) = 20;
    std::fill_n(&pictures[2].at(3, 0), 700, uint8_t{9});
    for (int x = 0; x < 901; x++) pictures[3].at(x, 3) = static_cast<uint8_t>(x * x);
    pictures[4].at(900, 2) = 200;

    folder.put("anims/wide.flc", make::packFlic(pictures, 10));
    const FlicPtr flic = flicLoad("wide.flc");
    ASSERT_TRUE(flic);
    for (const make::Picture& picture : pictures) {
        ASSERT_EQ(flicRead(flic), flicOk);
        const FlicFrame& frame = *flicGetFrame(flic);
        EXPECT_TRUE(
            std::ranges::equal(picture.pixels, std::span(frame.pixels, picture.pixels.size())));
        clock.advance(10);
    }
}
