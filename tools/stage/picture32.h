// What the screen shows, in true colours.
#pragma once

#include <cstdint>
#include <vector>

struct ScreenPicture;

struct Picture32 {
    int width = 0, height = 0;
    std::vector<uint32_t> pixels;  // 0xRRGGBB, the top row first
};

Picture32 toPicture32(const ScreenPicture& screen);
