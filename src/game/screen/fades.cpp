#include "game/screen/fades.h"

#include "engine3d/camera.h"
#include "platform/clock.h"
#include "platform/window.h"
#include "Wbx/input.h"
#include "Wbx/mouse.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr ColorPalette black{};

ColorPalette copyOf(ColorPaletteView view) {
    ColorPalette palette;
    std::ranges::copy(view, palette.begin());
    return palette;
}

ColorPalette allOf(float red, float green, float blue) {
    const float parts[] = {red, green, blue};
    ColorPalette palette;
    for (size_t i = 0; i < palette.size(); ++i)
        palette[i] = static_cast<uint8_t>(std::fmin(std::fmax(parts[i % 3] * 31, 0), 63));
    return palette;
}

void show(const ColorPalette& palette) {
    colorSetPalette(palette);
    if (cameraGetCurrent()) cameraInvalidate();
}

}  // namespace

void paletteFade(const ColorPalette& from, const ColorPalette& to, float milliseconds) {
    const int duration = milliseconds > 0 ? static_cast<int>(std::min(milliseconds, 60000.0f)) : 0;
    const uint32_t start = tickCount();
    for (int progress = 0; progress < duration && !inputQuitRequested();
         progress = static_cast<int>(tickCount() - start)) {
        ColorPalette palette;
        for (size_t i = 0; i < palette.size(); ++i)
            palette[i] = static_cast<uint8_t>(from[i] - (from[i] - to[i]) * progress / duration);
        show(palette);
        Window::get().pump();  // for the player who closes the game; nothing else goes on
        frameWait();
    }
    show(to);
}

void paletteFadeIn(float milliseconds) {
    paletteFade(black, copyOf(colorGetTablePalette()), milliseconds);
}

void paletteFadeOut(float milliseconds) {
    const bool wasHidden = mouseIsHidden();
    mouseHideCursor();
    paletteFade(copyOf(colorGetPalette()), black, milliseconds);
    if (!wasHidden) mouseShowCursor();
}

void paletteFadeToColor(float red, float green, float blue, float milliseconds) {
    paletteFade(copyOf(colorGetPalette()), allOf(red, green, blue), milliseconds);
}

void paletteFadeFromColor(float red, float green, float blue, float milliseconds) {
    paletteFade(allOf(red, green, blue), copyOf(colorGetTablePalette()), milliseconds);
}
