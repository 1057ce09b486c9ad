#include "tools/stage/reading.h"

#include "base/text.h"
#include "platform/clock.h"
#include "Wbx/buttons.h"
#include "Wbx/color.h"
#include "Wbx/font.h"
#include "Wbx/scheme.h"
#include "Wbx/windows.h"

namespace {

constexpr int visible = 40;  // letters differ so much from their ground

int distance(Tint a, Tint b) {
    return std::max(
        {std::abs(a.red - b.red), std::abs(a.green - b.green), std::abs(a.blue - b.blue)});
}

// Where a pixel of a window's picture, or the first of what a button shows, is on the screen.
std::optional<Rect> placeOf(const uint8_t* pixel) {
    if (!pixel) return Rect{0, 0};  // of the back buffer
    for (int i = 0; i < winsysWindowCount(); ++i) {
        const WinsysWindow& window = *winsysWindowAtPosition(i);
        const auto at = [&](int x, int y) { return Rect{window.rect.x1 + x, window.rect.y1 + y}; };
        if (window.flags.has(WindowFlag::hidden) || !window.buffer) continue;
        const int offset = int(std::clamp<intptr_t>(intptr_t(pixel) - intptr_t(window.buffer.get()),
                                                    -1, window.width * window.height));
        if (offset >= 0 && offset < window.width * window.height)
            return at(offset % window.width, offset / window.width);
        for (const auto& button : window.buttons)
            if (button->currentImage == pixel) return at(button->rect.x1, button->rect.y1);
    }
    return {};
}

// How much of each pixel a text's letters cover, from 0 to 1.
struct Ink {
    int width, height;
    std::vector<double> coverage;
};

Ink inkOf(std::string_view text, int font) {
    const SelectedFont selected(font);
    const FontFunctions& functions = fontCurrent();
    Ink ink{functions.stringWidth(text), functions.lineHeight(), {}};
    std::vector<uint8_t> pixels(size_t(ink.width * ink.height), colorRgb15ToIndex(0));
    functions.print({pixels.data(), ink.width, ink.height, ink.width, 0, 0}, text, ink.width,
                    colorRgb15ToIndex(0x7FFF) | textNoBackground);
    for (const uint8_t pixel : pixels)
        ink.coverage.push_back((colorIndexToRgb15(pixel) >> 5 & 31) / 31.0);
    return ink;
}

Tint mixed(const SeenText& text, double coverage) {
    const auto mix = [=](int letters, int ground) {
        return ground + int(coverage * (letters - ground));
    };
    return {mix(text.letters.red, text.ground.red), mix(text.letters.green, text.ground.green),
            mix(text.letters.blue, text.ground.blue)};
}

bool overlap(const Rect& a, const Rect& b) {
    Rect common;
    if (rectIntersect(a, b, common) != 0) return false;
    const int smaller = std::min(a.width() * a.height(), b.width() * b.height());
    return common.width() * common.height() * 3 > smaller;
}

// The colors of a text that is in the picture, and none where something else is.
std::optional<SeenText> lookAt(const Picture32& picture, const Rect& place, const Ink& ink) {
    if (place.x1 < 0 || place.y1 < 0 || place.x2 >= picture.width || place.y2 >= picture.height)
        return {};
    const double count = double(ink.coverage.size());
    double sum = 0, squares = 0;
    for (const double share : ink.coverage) sum += share, squares += share * share;
    const double spread = squares - sum * sum / count;
    if (spread <= 0) return {};

    SeenText seen{};
    double explained = 0, all = 0;
    int contrast = 0;
    for (int Tint::*const channel : {&Tint::red, &Tint::green, &Tint::blue}) {
        double total = 0, totalSquares = 0, product = 0;
        for (size_t i = 0; i < ink.coverage.size(); ++i) {
            const double value =
                tintAt(picture, place.x1 + int(i) % ink.width, place.y1 + int(i) / ink.width).*
                channel;
            total += value;
            totalSquares += value * value;
            product += value * ink.coverage[i];
        }
        // The straight line through values over coverages, and how much of the differences between
        // the pixels it explains.
        const double slope = (product - total * sum / count) / spread;
        const double ground = (total - slope * sum) / count;
        explained += slope * slope * spread;
        all += totalSquares - total * total / count;
        seen.ground.*channel = std::clamp(int(std::lround(ground)), 0, 255);
        seen.letters.*channel = std::clamp(int(std::lround(ground + slope)), 0, 255);
        contrast = std::max(contrast, int(std::abs(slope)));
    }
    if (contrast < visible || explained < 0.38 * all) return {};
    return seen;
}

}  // namespace

std::optional<SeenText> readText(const Picture32& picture, std::string_view text, int font) {
    const Ink ink = inkOf(text, font);
    const size_t count = ink.coverage.size();
    const auto [least, most] = std::ranges::minmax_element(ink.coverage);
    const size_t ground = size_t(least - ink.coverage.begin());
    const size_t letter = size_t(most - ink.coverage.begin());
    for (int y = 0; y <= picture.height - ink.height; ++y)
        for (int x = 0; x <= picture.width - ink.width; ++x) {
            const auto tintOf = [&](size_t pixel) {
                return tintAt(picture, x + int(pixel) % ink.width, y + int(pixel) / ink.width);
            };
            const SeenText seen{tintOf(letter), tintOf(ground)};
            const int contrast = distance(seen.letters, seen.ground);
            if (contrast < visible) continue;
            const auto fits = [&](size_t pixel) {
                return distance(tintOf(pixel), mixed(seen, ink.coverage[pixel])) < contrast / 3;
            };
            size_t fitting = 0;
            while (fitting < count && fits(fitting)) ++fitting;
            if (fitting == count) return seen;
        }
    return {};
}

ScreenReader::ScreenReader() {
    fontSetListener([this](const TextTarget& at, std::string_view text, int font) {
        if (reading_ || textTrim(text).empty()) return;
        // The back buffer is drawn anew in each frame.
        const uint64_t now = Clock::get().microseconds();
        if (!at.pixels && std::exchange(lastFrame_, now) != now)
            std::erase_if(prints_, [](const auto& print) { return !print.first.pixels; });
        prints_[{at.pixels, at.x, at.y, font, std::string(text)}] = ++count_;
    });
}
ScreenReader::~ScreenReader() { fontSetListener({}); }

std::vector<PlacedText> ScreenReader::read(const Picture32& picture) {
    reading_ = true;
    std::map<uint64_t, const Print*, std::greater<>> newestFirst;
    for (const auto& [print, when] : prints_) newestFirst[when] = &print;
    std::vector<PlacedText> seen;
    for (const auto& [when, print] : newestFirst) {
        const auto corner = placeOf(print->pixels);
        if (!corner) continue;
        const Ink ink = inkOf(print->text, print->font);
        const Rect place =
            rectOf(corner->x1 + print->x, corner->y1 + print->y, ink.width, ink.height);
        const auto covers = [&](const PlacedText& newer) { return overlap(place, newer.place); };
        if (std::ranges::any_of(seen, covers)) continue;
        if (const auto look = lookAt(picture, place, ink))
            seen.push_back({*look, print->text, place});
    }
    reading_ = false;
    return seen;
}
