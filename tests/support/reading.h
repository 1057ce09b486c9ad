// Reads a picture of the game's screen.
//
//     EXPECT_TRUE(readText(picture, "8400k", hudFont));
#pragma once

#include "tests/support/pixels.h"

#include <optional>
#include <string_view>

struct SeenText {
    Tint letters, ground;
};

// A text of one line, wherever it stands. Blanks before and behind it ask for as much room there.
std::optional<SeenText> readText(const Picture32& picture, std::string_view text, int font);
