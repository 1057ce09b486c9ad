#include "tools/formats/palette.h"

#include <algorithm>
#include <cmath>

namespace make {
namespace {

struct Hue {
    int r, g, b;
    int steps;
};

constexpr Hue ramps[] = {
    {200, 204, 210, 16},  // grey, a little cool
    {72, 128, 224, 16},   // blue
    {255, 181, 71, 16},   // amber
    {88, 214, 244, 16},   // cyan
    {92, 214, 104, 16},   // green
    {255, 74, 56, 16},    // red
    {210, 116, 255, 16},  // violet
    {226, 190, 124, 16},  // sand
    {112, 140, 170, 18},  // steel: hulls and panels
    {24, 122, 130, 18},   // deep teal
    {166, 66, 40, 18},    // rust
    {118, 130, 62, 18},   // moss
    {255, 128, 24, 18},   // fire
    {92, 70, 168, 18},    // dusk
    {206, 140, 116, 18},  // clay: skin and sandstone
};

double brightness(double r, double g, double b) { return 0.3 * r + 0.59 * g + 0.11 * b; }

// The palette registers hold six bits, so nothing finer is asked for.
uint8_t sixBits(double value) {
    return static_cast<uint8_t>(std::clamp(static_cast<int>(std::lround(value / 4)), 0, 63) * 4);
}

// Even steps of brightness: up to the hue itself by dimming it, from there on by adding white.
Colour step(const Hue& hue, int index, int last) {
    const double wanted = 244.0 * index / last;
    const double own = brightness(hue.r, hue.g, hue.b);
    if (wanted <= own) {
        const double f = wanted / own;
        return {sixBits(hue.r * f), sixBits(hue.g * f), sixBits(hue.b * f)};
    }
    const double f = (wanted - own) / (255 - own);
    return {sixBits(hue.r + (255 - hue.r) * f), sixBits(hue.g + (255 - hue.g) * f),
            sixBits(hue.b + (255 - hue.b) * f)};
}

Palette makeSharedPalette() {
    Palette palette{};
    palette[hole] = {252, 0, 252};
    size_t next = 2;
    for (const Hue& hue : ramps) {
        for (int i = 0; i < hue.steps; i++) {
            // The longer ramps leave out black, which the others have.
            const bool filler = hue.steps > 16;
            palette[next++] = step(hue, i + filler, hue.steps - 1 + filler);
        }
    }
    // A screen that matches colours anew must find this black before the transparent one.
    // The display shows no difference.
    palette[shade(Ramp::grey, 0)] = {0, 0, 4};
    return palette;
}

struct Rgb5 {
    int r, g, b;
};

// Lighter, darker and mixed colours.
class Mixer {
public:
    Mixer(const Palette& palette, const Matcher& matcher) : match(matcher) {
        std::ranges::transform(palette, colours.begin(), [](Colour c) {
            return Rgb5{c.r >> 3, c.g >> 3, c.b >> 3};
        });
    }

    uint8_t lit(size_t colour, int level) const {
        const Rgb5 c = colours[colour];
        if (level < 128) return match(c.r * level / 128, c.g * level / 128, c.b * level / 128);
        const int up = level - 128;
        return match(c.r + (31 - c.r) * up / 128, c.g + (31 - c.g) * up / 128,
                     c.b + (31 - c.b) * up / 128);
    }

    uint8_t sum(size_t a, size_t b) const {
        const int red = colours[a].r + colours[b].r, green = colours[a].g + colours[b].g,
                  blue = colours[a].b + colours[b].b;
        const int most = std::max({red, green, blue});
        if (most < 32) return match(red, green, blue);
        const int over = most - 31;
        const uint8_t base =
            match(std::max(0, red - over), std::max(0, green - over), std::max(0, blue - over));
        return lit(base, most + 97);
    }

    uint8_t product(size_t a, size_t b) const {
        return match(colours[a].r * colours[b].r >> 5, colours[a].g * colours[b].g >> 5,
                     colours[a].b * colours[b].b >> 5);
    }

private:
    std::array<Rgb5, 256> colours{};
    const Matcher& match;
};

}  // namespace

void putColour(ByteWriter& pen, Colour c) {
    pen.u8(c.r);
    pen.u8(c.g);
    pen.u8(c.b);
}

const Palette& sharedPalette() {
    static const Palette palette = makeSharedPalette();
    return palette;
}

Matcher::Matcher(const Palette& palette, const Entries& without) : nearest(32768) {
    for (int cell = 0; cell < 32768; cell++) {
        const int r = (cell >> 10) * 8 + 4, g = (cell >> 5 & 31) * 8 + 4, b = (cell & 31) * 8 + 4;
        int best = 1 << 30;
        for (size_t i = 0; i < 256; i++) {
            if (without[i]) continue;
            const int dr = palette[i].r - r, dg = palette[i].g - g, db = palette[i].b - b;
            const int distance = dr * dr + dg * dg + db * db;
            if (distance >= best) continue;
            best = distance;
            nearest[static_cast<size_t>(cell)] = static_cast<uint8_t>(i);
        }
    }
}

Bytes packSharedColours() {
    return packColours(sharedPalette(), Matcher::Entries().set(transparent).set(hole));
}

Bytes packColours(const Palette& palette, const Matcher::Entries& unmatched) {
    constexpr uint32_t tablesFollow = 0x4E455743;

    const Matcher matcher(palette, unmatched);
    ByteWriter pen;
    for (const Colour c : palette)
        putColour(pen, {uint8_t(c.r >> 2), uint8_t(c.g >> 2), uint8_t(c.b >> 2)});
    pen.bytes(matcher.table());

    const Mixer mixer(palette, matcher);
    pen.u32le(tablesFollow);
    for (size_t colour = 0; colour < 256; colour++) {
        for (int level = 0; level < 256; level++) pen.u8(mixer.lit(colour, level));
    }
    for (size_t a = 0; a < 256; a++) {
        for (size_t b = 0; b < 256; b++) pen.u8(mixer.sum(a, b));
    }
    for (size_t a = 0; a < 256; a++) {
        for (size_t b = 0; b < 256; b++) pen.u8(mixer.product(a, b));
    }
    return std::move(pen.data);
}

}  // namespace make
