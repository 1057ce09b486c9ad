// What a part of the game's picture shows.
//
//     const auto isFiery = [](Tint seen) { return seen.red > 160 && seen.red > seen.blue + 40; };
//     EXPECT_GT(countPixels(picture, {200, 120, 240, 240}, isFiery), 20);
#pragma once

#include "tools/stage/picture32.h"

#include <algorithm>

struct PictureArea {
    int left, top, width, height;
};

// The area may reach beyond the picture.
int countPixels(const Picture32& picture, PictureArea area, auto test) {
    int count = 0;
    for (int y = std::max(area.top, 0); y < std::min(area.top + area.height, picture.height); ++y)
        for (int x = std::max(area.left, 0); x < std::min(area.left + area.width, picture.width);
             ++x)
            count += test(tintAt(picture, x, y));
    return count;
}
