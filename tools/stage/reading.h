// Reads a picture of the game's screen.
//
//     EXPECT_TRUE(readText(picture, "8400k", hudFont));
//
// Who wants to know all that stands there listens to the fonts, and then looks which of what they
// have printed can be seen:
//
//     ScreenReader reader;  // before the game prints
//     for (const PlacedText& line : reader.read(picture)) ...
#pragma once

#include "tools/stage/picture32.h"
#include "Wbx/rects.h"

#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

struct SeenText {
    Tint letters, ground;
};

// A text of one line, wherever it stands. Blanks before and behind it ask for as much room there.
std::optional<SeenText> readText(const Picture32& picture, std::string_view text, int font);

struct PlacedText : SeenText {
    std::string text;
    Rect place;
};

class ScreenReader {
public:
    ScreenReader();
    ~ScreenReader();
    ScreenReader(const ScreenReader&) = delete;
    ScreenReader& operator=(const ScreenReader&) = delete;

    std::vector<PlacedText> read(const Picture32& picture);

private:
    struct Print {
        const uint8_t* pixels;
        int x, y, font;
        std::string text;
        auto operator<=>(const Print&) const = default;
    };
    std::map<Print, uint64_t> prints_;  // and when each was made last
    uint64_t count_ = 0, lastFrame_ = 0;
    bool reading_ = false;
};
