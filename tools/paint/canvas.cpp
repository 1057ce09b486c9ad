#include "tools/paint/canvas.h"

#include <utility>

namespace make {
namespace {

uint8_t toByte(float value) { return static_cast<uint8_t>(std::lround(clamp01(value) * 255)); }

Colour toColour(Ink c) { return {toByte(c.r), toByte(c.g), toByte(c.b)}; }

uint32_t scramble(uint32_t x, uint32_t y, uint32_t z, uint32_t seed) {
    uint32_t h = x * 0x8DA6B343u ^ y * 0xD8163841u ^ z * 0xCB1AB31Fu ^ seed * 0x9E3779B9u;
    h = (h ^ h >> 15) * 0x2C1B3C6Du;
    h = (h ^ h >> 12) * 0x297A2D39u;
    return h ^ h >> 15;
}

float lattice(int x, int y, int z, uint32_t seed) {
    const uint32_t h = scramble(static_cast<uint32_t>(x), static_cast<uint32_t>(y),
                                static_cast<uint32_t>(z), seed);
    return static_cast<float>(h >> 8) / 16777216.0f;
}

// Distances in colour as the eye sees them, roughly.
int difference(Colour a, Colour b) {
    const int r = a.r - b.r, g = a.g - b.g, blue = a.b - b.b;
    return 3 * r * r + 6 * g * g + 2 * blue * blue;
}

// The nearest entry for a colour of six bits a channel, found once for each.
class Nearest {
public:
    uint8_t operator()(Colour c) {
        uint8_t& known = found[static_cast<size_t>((c.r >> 2) << 12 | (c.g >> 2) << 6 | c.b >> 2)];
        if (known == 0) known = search(c);
        return known;
    }

private:
    static uint8_t search(Colour c) {
        const Palette& palette = sharedPalette();
        const Colour wanted{static_cast<uint8_t>(c.r & 0xFC), static_cast<uint8_t>(c.g & 0xFC),
                            static_cast<uint8_t>(c.b & 0xFC)};
        size_t best = hole + 1;
        for (size_t i = best + 1; i < palette.size(); i++) {
            if (difference(palette[i], wanted) < difference(palette[best], wanted)) best = i;
        }
        return static_cast<uint8_t>(best);
    }

    Bytes found = Bytes(1 << 18);
};

}  // namespace

Ink ink(Ramp ramp, int step, float alpha) {
    const Colour c = sharedPalette()[shade(ramp, step)];
    return {float(c.r) / 255, float(c.g) / 255, float(c.b) / 255, alpha};
}

void Canvas::lay(Ink& below, Ink above) {
    if (above.a <= 0) return;
    const float alpha = above.a + below.a * (1 - above.a);
    const float part = above.a / alpha;
    below = {below.r + (above.r - below.r) * part, below.g + (above.g - below.g) * part,
             below.b + (above.b - below.b) * part, alpha};
}

void Canvas::bevel(Area box, Ink light, Ink dark) {
    fill({box.x, box.bottom() - 1, box.width, 1}, dark);
    fill({box.right() - 1, box.y, 1, box.height}, dark);
    fill({box.x, box.y, box.width - 1, 1}, light);
    fill({box.x, box.y, 1, box.height - 1}, light);
}

void Canvas::copy(const Canvas& from, int x, int y, float alpha) {
    paint({x, y, from.width, from.height}, [&](float px, float py) {
        return faded(from.at(static_cast<int>(px) - x, static_cast<int>(py) - y), alpha);
    });
}

void Canvas::write(const FontSource& font, int x, int y, std::string_view text, Ink colour) {
    for (const char letter : text) {
        const Glyph& glyph = font.glyphs[static_cast<uint8_t>(letter)];
        const int top = y + font.ascent - glyph.height;
        paint({x, top, glyph.width, glyph.height}, [&](float px, float py) {
            const int column = static_cast<int>(px) - x, row = static_cast<int>(py) - top;
            const auto at = static_cast<size_t>(row * glyph.width + column);
            return faded(colour, static_cast<float>(glyph.coverage[at]) / 7);
        });
        x += (letter == ' ' ? font.spaceWidth : glyph.width) + font.spacing;
    }
}

int widthOf(const FontSource& font, std::string_view text) {
    int width = 0;
    for (const char letter : text) {
        width += letter == ' ' ? font.spaceWidth : font.glyphs[static_cast<uint8_t>(letter)].width;
        width += font.spacing;
    }
    return width;
}

Canvas Canvas::scaled(int newWidth, int newHeight) const {
    Canvas out(newWidth, newHeight);
    for (int y = 0; y < newHeight; y++) {
        for (int x = 0; x < newWidth; x++) {
            const int left = x * width / newWidth,
                      right = std::max(left + 1, (x + 1) * width / newWidth);
            const int top = y * height / newHeight,
                      bottom = std::max(top + 1, (y + 1) * height / newHeight);
            Ink sum{0, 0, 0, 0};
            for (int sy = top; sy < bottom; sy++) {
                for (int sx = left; sx < right; sx++) {
                    const Ink& c = at(sx, sy);
                    sum.r += c.r * c.a;
                    sum.g += c.g * c.a;
                    sum.b += c.b * c.a;
                    sum.a += c.a;
                }
            }
            if (sum.a <= 0) continue;
            const auto count = static_cast<float>((right - left) * (bottom - top));
            out.at(x, y) = {sum.r / sum.a, sum.g / sum.a, sum.b / sum.a, sum.a / count};
        }
    }
    return out;
}

float lineDistance(float x, float y, float x1, float y1, float x2, float y2) {
    const float dx = x2 - x1, dy = y2 - y1;
    const float along = clamp01(((x - x1) * dx + (y - y1) * dy) / (dx * dx + dy * dy));
    return std::hypot(x - x1 - dx * along, y - y1 - dy * along);
}

float noise3(float x, float y, float z, uint32_t seed, int octaves) {
    float sum = 0, weight = 1, total = 0;
    for (int i = 0; i < octaves; i++, seed++) {
        const float fx = std::floor(x), fy = std::floor(y), fz = std::floor(z);
        const int ix = static_cast<int>(fx), iy = static_cast<int>(fy), iz = static_cast<int>(fz);
        const float tx = smooth(0, 1, x - fx), ty = smooth(0, 1, y - fy), tz = smooth(0, 1, z - fz);
        const auto row = [&](int dy, int dz) {
            return std::lerp(lattice(ix, iy + dy, iz + dz, seed),
                             lattice(ix + 1, iy + dy, iz + dz, seed), tx);
        };
        sum += weight * std::lerp(std::lerp(row(0, 0), row(1, 0), ty),
                                  std::lerp(row(0, 1), row(1, 1), ty), tz);
        total += weight;
        weight *= 0.5f;
        x *= 2, y *= 2, z *= 2;
    }
    return sum / total;
}

float noise(float x, float y, uint32_t seed, int octaves) {
    return noise3(x, y, 0.5f, seed, octaves);
}

Picture toPicture(const Canvas& canvas) {
    constexpr int flat = 150;  // so near to a palette colour, a pixel takes it as it is
    thread_local Nearest nearest;

    // What a pixel can't show is left to its neighbours on the right and below.
    struct Rest {
        float r = 0, g = 0, b = 0;
        void add(const Rest& other, float part) {
            r += other.r * part, g += other.g * part, b += other.b * part;
        }
    };
    const auto width = static_cast<size_t>(canvas.width);
    std::vector<Rest> here(width + 2), below(width + 2);
    Picture picture(canvas.width, canvas.height);
    for (int y = 0; y < canvas.height; y++) {
        for (size_t x = 0; x < width; x++) {
            const Ink c = canvas.at(static_cast<int>(x), y);
            if (c.a < 0.5f) continue;
            uint8_t& pixel = picture.at(static_cast<int>(x), y);
            pixel = nearest(toColour(c));
            if (difference(sharedPalette()[pixel], toColour(c)) <= flat) continue;
            const Rest owed = here[x + 1];
            const Ink wanted{c.r + owed.r, c.g + owed.g, c.b + owed.b};
            pixel = nearest(toColour(wanted));
            const Colour shown = sharedPalette()[pixel];
            const Rest rest{clamp01(wanted.r) - float(shown.r) / 255,
                            clamp01(wanted.g) - float(shown.g) / 255,
                            clamp01(wanted.b) - float(shown.b) / 255};
            here[x + 2].add(rest, 7.0f / 16);
            below[x].add(rest, 3.0f / 16);
            below[x + 1].add(rest, 5.0f / 16);
            below[x + 2].add(rest, 1.0f / 16);
        }
        here = std::exchange(below, std::vector<Rest>(width + 2));
    }
    return picture;
}

Photo toPhoto(const Canvas& canvas) {
    Photo photo{canvas.width, canvas.height, {}};
    for (const Ink& c : canvas.pixels) photo.pixels.push_back(toColour(c));
    return photo;
}

Picture toMask(const Canvas& canvas) {
    Picture picture(canvas.width, canvas.height);
    std::ranges::transform(canvas.pixels, picture.pixels.begin(),
                           [](const Ink& c) { return toByte(c.a); });
    return picture;
}

const Palette& greyPalette() {
    static const Palette palette = [] {
        Palette greys;
        for (size_t i = 0; i < greys.size(); i++) {
            const auto level = static_cast<uint8_t>(i);
            greys[i] = {level, level, level};
        }
        return greys;
    }();
    return palette;
}

}  // namespace make
