#include "game/screen/designgrid.h"

#include "game/screen/namedwindows.h"

#include <algorithm>

namespace {

// Rounded up, to the left of the screen too.
int scaled(int value, int size, int grid) {
    const int64_t product = int64_t{nearScreen(value)} * size + grid - 1;
    return static_cast<int>(product >= 0 ? product / grid : -((-product + grid - 1) / grid));
}

}  // namespace

int screenX(int x) { return scaled(x, nwinScreenWidth(), 640); }
int screenY(int y) { return scaled(y, nwinScreenHeight(), 480); }

int nearScreen(int pixels) {
    constexpr int farthest = 30000;
    return std::clamp(pixels, -farthest, farthest);
}
