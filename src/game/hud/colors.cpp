#include "game/hud/colors.h"

#include "base/state.h"
#include "engine3d/bufferaccess.h"
#include "engine3d/textureformat.h"
#include "game/core/clock.h"
#include "game/hud/hudoptions.h"
#include "game/picture/aaf.h"

#include <cmath>
#include <cstdlib>

namespace {

constexpr int rowCount = 102;
constexpr int wrappedLineHeight = 11, displayWidth = 156;
constexpr size_t longestLine = 63;

using Ramp = std::array<uint32_t, 256>;

struct Colors {
    std::vector<Ramp> rows = std::vector<Ramp>(rowCount);
    HudColor blend;
};
ProgramState<Colors> colors;

const Ramp* rampOf(int row) {
    return row > 0 && row < rowCount ? &colors->rows[static_cast<size_t>(row)] : nullptr;
}

int gradientRow(int best, float share) {
    const int percent = static_cast<int>(100 * std::clamp(std::isnan(share) ? 0 : share, 0.f, 1.f));
    const int step = percent <= 5 ? 0 : (percent - 1) / 5, row = best + 19 - step;
    return step < 5 ? hudBlinkValue(row) : row;
}

}  // namespace

int hudCycle(int firstRow) {
    return firstRow + static_cast<int>(static_cast<int64_t>(clockGetRealTime() * 20) % 8);
}
int hudShieldRow(float share) { return gradientRow(hudShieldFull, share); }
int hudSystemRow(float share) { return gradientRow(hudSystemBest, share); }

void hudSetBlendColor(const HudColor& color) { colors->blend = color; }

void hudSetColorRow(int row, float red, float green, float blue, float strength) {
    if (!rampOf(row)) return;
    // A layout may be read before the screen is there.
    PixelFormat format = d3d_GetPixelFormat(screenFormat);
    if (format.redMax == 0) format = {11, 31, 5, 63, 0, 31};
    const HudColor& blend = colors->blend;
    for (int intensity = 0; uint32_t & pixel : colors->rows[static_cast<size_t>(row)]) {
        const int share = static_cast<int>(float(intensity++) * std::clamp(strength, 0.f, 1.f));
        const auto channel = [share](float own, float other, int most, int shift) {
            const auto level = [most](float part) {
                return int(float(most) * std::clamp(part, 0.f, 1.f));
            };
            return static_cast<uint32_t>((level(own) * share + level(other) * (255 - share)) / 256)
                   << shift;
        };
        pixel = channel(red, blend.red, format.redMax, format.redShift) |
                channel(green, blend.green, format.greenMax, format.greenShift) |
                channel(blue, blend.blue, format.blueMax, format.blueShift);
    }
}

void hudBlitColorRow(const RleImage& image, int x, int y, int row) {
    if (const Ramp* const ramp = rampOf(row); ramp && image)
        blitRlePaletteToBackBuffer(image, x, y, *ramp);
}

void hudPutPixel(int x, int y, int row, int intensity) {
    const Ramp* const ramp = rampOf(row);
    if (const BufferAccess screen(lockColour); ramp && screen)
        screen.put(x, y, static_cast<uint16_t>((*ramp)[static_cast<size_t>(intensity & 255)]));
}

void hudPutCross(int x, int y, int row) {
    hudPutPixel(x, y, row, 255);
    for (const int way : {-2, -1, 1, 2}) {
        const int intensity = std::abs(way) == 1 ? 255 : 127;
        hudPutPixel(x + way, y, row, intensity);
        hudPutPixel(x, y + way, row, intensity);
    }
}

int hudTextWidth(std::string_view text) { return fontCurrent().stringWidth(text); }

int hudPrintColored(std::string_view text, int x, int y, int row) {
    const Ramp* const ramp = rampOf(row);
    return ramp ? aafPrintToBuffer16(text, x, y, *ramp) : 0;
}

void hudDrawTextInBox(std::string_view text, int x, int y, int width, int row, HudAlign align,
                      bool wrap) {
    if (align != HudAlign::left)
        x += (width - hudTextWidth(text)) / (align == HudAlign::right ? 1 : 2);
    if (align != HudAlign::left || !wrap) return (void)hudPrintColored(text, x, y, row);
    for (; !text.empty(); y += wrappedLineHeight)
        hudPrintColored(hudTakeLine(text, width, longestLine), x, y, row);
}

std::string_view hudTakeLine(std::string_view& text, int width, size_t longest) {
    size_t fits = std::min<size_t>(1, text.size());
    while (fits < std::min(text.size(), longest) && hudTextWidth(text.substr(0, fits + 1)) <= width)
        ++fits;
    const size_t blank = fits < text.size() ? text.rfind(' ', fits) : text.npos;
    const std::string_view line = text.substr(0, blank == text.npos ? fits : blank);
    text.remove_prefix(blank == text.npos ? fits : blank + 1);
    return line;
}

std::string hudTruncateText(std::string_view text) {
    const SelectedFont font(hudFont);
    if (hudTextWidth(text) <= displayWidth) return std::string(text);
    do text.remove_suffix(1);
    while (!text.empty() && hudTextWidth(text) > displayWidth - hudTextWidth("..."));
    return std::string(text) + "...";
}
