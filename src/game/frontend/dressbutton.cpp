#include "game/frontend/dressbutton.h"

#include "game/screen/namedwindows.h"
#include "game/screen/windowtext.h"
#include "Wbx/color.h"
#include "Wbx/font.h"

namespace {

// Cuts each corner along a diagonal, and darkens the pixels along the cut.
void feBevel(std::vector<uint8_t>& pixels, int width, int height) {
    constexpr int cut = 2;
    constexpr uint32_t darker = 0x9000;
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x) {
            const int fromCorner = std::min(x, width - 1 - x) + std::min(y, height - 1 - y);
            uint8_t& pixel = pixels[size_t(y * width + x)];
            if (fromCorner <= cut) pixel = fromCorner < cut ? 0 : colorIntensity(darker, pixel);
        }
    }
}

std::vector<uint8_t> face(int width, int height, int color) {
    std::vector pixels(size_t(width) * size_t(height), uint8_t(color));
    feBevel(pixels, width, height);
    return pixels;
}

}  // namespace

void feDressButton(std::string_view name, std::string_view label, int font, int width, int height) {
    if (width < 1 || height < 1) return;
    const auto up = face(width, height, nwinColorIndex(0.78f, 0.55f, 0.22f));
    const auto down = face(width, height, nwinColorIndex(1, 0.8f, 0.45f));
    nwinSetButtonImages(name, down.data(), up.data(), nullptr, width, height, width);

    const SelectedFont selected(font);
    const int flags = nwinGetTextFlags();
    nwinSetTextFlags(textNoBackground);
    nwinSetTextColor(0, 0, 0);
    nwinSetButtonTextEx(name, label, 1, 1, 1, 1);
    nwinResetTextColor();
    nwinSetTextFlags(flags);
}
