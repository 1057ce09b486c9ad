// What the screen shows, in true colours.
#pragma once

#include <algorithm>
#include <cstdint>
#include <vector>

struct ScreenPicture;

struct Picture32 {
    int width = 0, height = 0;
    std::vector<uint32_t> pixels;  // 0xRRGGBB, the top row first
};

struct Tint {
    int red, green, blue;  // 0 to 255
    int brightest() const { return std::max({red, green, blue}); }
};

inline Tint tintAt(const Picture32& picture, int x, int y) {
    const uint32_t pixel = picture.pixels[static_cast<size_t>(y * picture.width + x)];
    return {int(pixel >> 16 & 255), int(pixel >> 8 & 255), int(pixel & 255)};
}

Picture32 toPicture32(const ScreenPicture& screen);
