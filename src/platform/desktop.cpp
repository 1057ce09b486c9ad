#include "platform/desktop.h"

#include <SDL.h>

bool desktopHasRoom(int width, int height) {
    constexpr int frame = 48;
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) return false;
    SDL_Rect free{};
    SDL_GetDisplayUsableBounds(0, &free);
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
    return free.w >= width + frame && free.h >= height + frame;
}
