#include "game/frontend/credits.h"

#include "tests/support/windowsystem.h"

#include <gtest/gtest.h>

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
