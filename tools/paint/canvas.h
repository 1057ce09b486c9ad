// The painter: a picture in true colour, a few brushes, and the way from there to picture files.
//
// A shape is a distance: below zero inside, in pixels. One brush covers all shapes with soft edges,
// and the colour may change from place to place.
#pragma once

#include "tools/formats/fonts.h"
#include "tools/formats/picture.h"

#include <algorithm>
#include <cmath>
#include <string_view>

namespace make {

struct Ink {
    float r = 0, g = 0, b = 0, a = 1;
};

constexpr Ink ink(uint32_t rgb, float alpha = 1) {
    return {float(rgb >> 16 & 255) / 255, float(rgb >> 8 & 255) / 255, float(rgb & 255) / 255,
            alpha};
}
Ink ink(Ramp, int step, float alpha = 1);  // of the shared palette, so that it needs no dithering

constexpr Ink mix(Ink from, Ink to, float part) {
    const float rest = 1 - part;
    return {from.r * rest + to.r * part, from.g * rest + to.g * part, from.b * rest + to.b * part,
            from.a * rest + to.a * part};
}
constexpr Ink dim(Ink c, float f) { return {c.r * f, c.g * f, c.b * f, c.a}; }
constexpr Ink faded(Ink c, float alpha) { return {c.r, c.g, c.b, c.a * alpha}; }

constexpr float clamp01(float value) { return std::clamp(value, 0.0f, 1.0f); }
constexpr float smooth(float from, float to, float value) {
    const float t = clamp01((value - from) / (to - from));
    return t * t * (3 - 2 * t);
}

struct Area {
    int x = 0, y = 0, width = 0, height = 0;
    constexpr Area inset(int by) const { return {x + by, y + by, width - 2 * by, height - 2 * by}; }
    constexpr int right() const { return x + width; }
    constexpr int bottom() const { return y + height; }
};

class Canvas {
public:
    Canvas(int w, int h, Ink fill = {0, 0, 0, 0})
        : width(w), height(h), pixels(static_cast<size_t>(w) * static_cast<size_t>(h), fill) {}

    Ink& at(int x, int y) { return pixels[static_cast<size_t>(y) * width + x]; }
    const Ink& at(int x, int y) const { return pixels[static_cast<size_t>(y) * width + x]; }
    Area all() const { return {0, 0, width, height}; }

    // For each pixel of the area that the canvas has; the function gets the pixel's middle.
    template <class InkAt>
    void paint(Area area, InkAt inkAt) {
        forEach(area, [&](Ink& pixel, float x, float y) { lay(pixel, inkAt(x, y)); });
    }
    // Like paint, but the colour is light that adds to what is there.
    template <class InkAt>
    void shine(Area area, InkAt inkAt) {
        forEach(area, [&](Ink& pixel, float x, float y) {
            const Ink light = inkAt(x, y);
            pixel.r += light.r * light.a;
            pixel.g += light.g * light.a;
            pixel.b += light.b * light.a;
            pixel.a = std::max(pixel.a, clamp01(light.a * std::max({light.r, light.g, light.b})));
        });
    }

    void fill(Area area, Ink colour) {
        paint(area, [&](float, float) { return colour; });
    }
    // A one-pixel frame, lit from above and left.
    void bevel(Area, Ink light, Ink dark);
    void copy(const Canvas& from, int x, int y, float alpha = 1);
    void write(const FontSource&, int x, int y, std::string_view text, Ink);

    Canvas scaled(int newWidth, int newHeight) const;  // each pixel the mean of what it covers

    int width, height;
    std::vector<Ink> pixels;

private:
    static void lay(Ink& below, Ink above);

    template <class Touch>
    void forEach(Area area, Touch touch) {
        for (int y = std::max(0, area.y); y < std::min(height, area.bottom()); y++) {
            for (int x = std::max(0, area.x); x < std::min(width, area.right()); x++) {
                touch(at(x, y), static_cast<float>(x) + 0.5f, static_cast<float>(y) + 0.5f);
            }
        }
    }
};

int widthOf(const FontSource&, std::string_view text);

// Distances of shapes, and how much of a pixel at a distance they cover.
constexpr float cover(float distance) { return clamp01(0.5f - distance); }
float lineDistance(float x, float y, float x1, float y1, float x2, float y2);

// Smooth noise from 0 to 1, the same for the same seed everywhere. `octaves` add finer grain.
float noise(float x, float y, uint32_t seed, int octaves = 1);
float noise3(float x, float y, float z, uint32_t seed, int octaves = 1);

// To the shared palette. What is more than half transparent becomes the transparent colour;
// gradients are dithered, flat colours are not.
Picture toPicture(const Canvas&);
Photo toPhoto(const Canvas&);
Picture toMask(const Canvas&);  // alpha as grey, for a palette of greys
const Palette& greyPalette();

}  // namespace make
