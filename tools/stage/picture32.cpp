#include "tools/stage/picture32.h"

#include "platform/directdraw.h"

#include <cstring>

Picture32 toPicture32(const ScreenPicture& screen) {
    Picture32 picture{screen.width, screen.height, {}};
    for (int y = 0; y < screen.height; ++y) {
        const uint8_t* const row = screen.pixels + y * screen.pitch;
        for (int x = 0; x < screen.width; ++x) {
            if (screen.bitsPerPixel == 8) {
                picture.pixels.push_back(screen.palette[row[x]]);
                continue;
            }
            uint16_t pixel;
            std::memcpy(&pixel, row + 2 * x, sizeof pixel);
            picture.pixels.push_back((pixel >> 11) * 255u / 31 << 16 |
                                     (pixel >> 5 & 63) * 255u / 63 << 8 | (pixel & 31) * 255u / 31);
        }
    }
    return picture;
}
