#include "tools/art/effects.h"

#include "base/random.h"

#include <numbers>

namespace make {
namespace {

constexpr float pi = std::numbers::pi_v<float>;

// From white through orange to the last dark red, as things cool.
Ink heat(float t) {
    constexpr Ink steps[] = {ink(0x1A1210), ink(0x6E1E0A), ink(0xE0500E),
                             ink(0xFF9A2A), ink(0xFFE08A), ink(0xFFFFFF)};
    const float at = clamp01(t) * 4.999f;
    const auto step = static_cast<size_t>(at);
    return mix(steps[step], steps[step + 1], at - static_cast<float>(step));
}

// Calls paint(canvas, t) for each frame. What runs once ends with t = 1; a loop is back there with
// its first frame.
enum class Run { once, loop };
template <class Paint>
Frames film(int size, int count, Run run, Paint paint) {
    Frames frames(static_cast<size_t>(count), Canvas(size, size));
    const auto whole = static_cast<float>(run == Run::once ? count - 1 : count);
    for (int i = 0; i < count; i++)
        paint(frames[static_cast<size_t>(i)], static_cast<float>(i) / whole);
    return frames;
}

// A flash, a rolling ball of fire, and dark smoke.
//
// The game gives a pixel its size, so the number of pixels says how large a blast is. Only a power
// of two is magnified smoothly.
Frames fireball(int size, int count, uint32_t seed) {
    const float middle = static_cast<float>(size) / 2;
    return film(size, count, Run::once, [&](Canvas& canvas, float t) {
        const float grown = 0.26f + 0.66f * std::sqrt(t);
        canvas.paint(canvas.all(), [&](float px, float py) {
            const float x = (px - middle) / middle, y = (py - middle) / middle;
            const float out = std::hypot(x, y) / grown;
            const float roll = noise3(x * 2.6f / grown, y * 2.6f / grown, t * 2.2f, seed, 5);
            const float body = 1 - out + (roll - 0.5f) * 1.15f;
            const float density = smooth(0.02f, 0.32f, body) * smooth(1, 0.8f, out * grown);
            const float glow =
                1.3f * (1 - t * 1.15f) * (0.45f + body * 0.9f) + (roll - 0.5f) * 0.7f * (1 - t);
            const float fading = 1 - smooth(0.55f, 1, t);
            return faded(heat(glow), density * fading);
        });
        const float flash = 1 - smooth(0, 0.22f, t);
        canvas.paint(canvas.all(), [&](float px, float py) {
            const float out = std::hypot(px - middle, py - middle) / middle;
            return Ink{1, 0.98f, 0.92f, flash * smooth(0.75f, 0.12f, out)};
        });
    });
}

// The frames in the middle of larger ones.
Frames centred(const Frames& small, int size) {
    Frames frames(small.size(), Canvas(size, size));
    for (size_t i = 0; i < frames.size(); i++) {
        const int margin = (size - small[i].width) / 2;
        for (int y = 0; y < small[i].height; y++)
            for (int x = 0; x < small[i].width; x++)
                frames[i].at(margin + x, margin + y) = small[i].at(x, y);
    }
    return frames;
}

// Where a hit breaks through a shield: a spurt of fire, and sparks that fly further.
Frames flare(int size, int count, uint32_t seed) {
    const float middle = static_cast<float>(size) / 2;
    Frames frames = centred(fireball(size * 5 / 8, count, seed), size);
    for (size_t i = 0; i < frames.size(); i++) {
        const float t = static_cast<float>(i) / static_cast<float>(count - 1);
        DecorRandom random(seed);
        for (int spark = 0; spark < 14; spark++) {
            const float angle = random.below(2 * pi), reach = middle * (0.5f + random.below(0.45f));
            const float from = reach * smooth(0, 1, t), to = reach * smooth(-0.35f, 0.8f, t);
            const float c = std::cos(angle), s = std::sin(angle);
            frames[i].paint(frames[i].all(), [&](float px, float py) {
                const float away = lineDistance(px, py, middle + c * from, middle + s * from,
                                                middle + c * (to + 0.1f), middle + s * (to + 0.1f));
                return faded(heat(1 - t / 2), cover(away - 2.5f) * smooth(1, 0.6f, t));
            });
        }
    }
    return frames;
}

// A small bright star that turns and flickers.
Frames star(int size, int count, Ink colour, float core, int rays) {
    const float middle = static_cast<float>(size) / 2;
    return film(size, count, Run::loop, [&](Canvas& canvas, float t) {
        const float beat = 0.85f + 0.15f * std::cos(2 * pi * t * 2);
        canvas.shine(canvas.all(), [&](float px, float py) {
            const float x = (px - middle) / middle, y = (py - middle) / middle;
            const float out = std::hypot(x, y) / beat,
                        angle = std::atan2(y, x) + t * 2 * pi / static_cast<float>(rays);
            const float ray =
                std::pow(std::abs(std::cos(angle * static_cast<float>(rays) / 2)), 24.0f);
            const float edge = smooth(1, 0.55f, out * beat);
            const float glow = std::exp(-out * 3.6f) * 0.8f + ray * std::exp(-out * 1.7f) * 0.8f;
            const float white = smooth(core * 1.5f, core * 0.4f, out);
            return faded(mix(colour, Ink{1, 1, 1}, white), clamp01((glow + white) * edge));
        });
    });
}

// Space folds: a ring runs outward and leaves light behind.
Frames foldingRing(int size, int count) {
    const float middle = static_cast<float>(size) / 2;
    return film(size, count, Run::once, [&](Canvas& canvas, float t) {
        canvas.shine(canvas.all(), [&](float px, float py) {
            const float out = std::hypot(px - middle, py - middle) / middle;
            const float ring = std::exp(-std::pow((out - t * 0.92f) * 15, 2.0f)) * (1 - t);
            const float heart = std::exp(-out * (6 + 24 * t)) * (1 - smooth(0.25f, 0.8f, t)) * 1.3f;
            return faded(mix(ink(0x5AA8FF), Ink{1, 1, 1}, clamp01(heart + ring * 0.5f)),
                         clamp01(ring + heart));
        });
    });
}

// A core lets go: the fireball burns blue, and a ring runs ahead of it.
Frames coreBreach(int size, int count) {
    Frames frames = centred(fireball(size / 2, count, 57), size);
    const float middle = static_cast<float>(size) / 2;
    for (size_t i = 0; i < frames.size(); i++) {
        const float t = static_cast<float>(i) / static_cast<float>(count - 1);
        for (Ink& pixel : frames[i].pixels) std::swap(pixel.r, pixel.b);
        frames[i].paint(frames[i].all(), [&](float x, float y) {
            const float behind = 0.1f + 0.85f * t - std::hypot(x - middle, y - middle) / middle;
            const float light = behind < 0 ? smooth(-0.03f, 0, behind) : std::exp(-behind * 22);
            return faded(mix(ink(0x2A7CFF), Ink{1, 1, 1}, light * (1 - t)),
                         light * smooth(1, 0.4f, t));
        });
    }
    return frames;
}

Frames dust(int size, int count) {
    const float middle = static_cast<float>(size) / 2;
    uint32_t seed = 40;
    return film(size, count, Run::once, [&](Canvas& canvas, float) {
        canvas.paint(canvas.all(), [&](float px, float py) {
            const float x = (px - middle) / middle, y = (py - middle) / middle;
            const float cloud = noise(x * 2 + 9, y * 2 + 9, seed, 5);
            const float density = smooth(0.95f, 0.1f, std::hypot(x, y)) * smooth(0.3f, 0.8f, cloud);
            return faded(mix(ink(0x6F7C92), ink(0xD8DEE8), cloud), density * 0.7f);
        });
        seed++;
    });
}

}  // namespace

std::map<std::string, Frames> paintEffects() {
    return {
        {"expla", fireball(64, 18, 3)},
        {"explb", fireball(64, 18, 21)},
        {"explc", fireball(64, 26, 35)},
        {"breach", coreBreach(128, 32)},
        {"shard", star(48, 6, ink(0xFFE79A), 0.16f, 4)},
        {"spark", flare(256, 11, 5)},
        {"photon", star(96, 6, ink(0xFF6A3A), 0.14f, 4)},
        {"hphoto", star(48, 6, ink(0xFF4A6A), 0.22f, 6)},
        {"plasma", star(128, 6, ink(0x62F08A), 0.18f, 3)},
        {"disrup", star(32, 6, ink(0xB6F04F), 0.24f, 2)},
        {"warp", foldingRing(144, 20)},
        {"puff", dust(64, 4)},
    };
}

}  // namespace make
