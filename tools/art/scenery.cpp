#include "tools/art/scenery.h"

#include <numbers>

#include "base/random.h"

namespace make {
namespace {

constexpr float pi = std::numbers::pi_v<float>;

struct Look {
    Ink low, middle, high, air;
    float scale;     // of the pattern
    float banded;    // 0 for land, 1 for belts of cloud
    float airiness;  // how thick the rim shines
};

constexpr Look looks[] = {
    {ink(0x6D8FA8), ink(0xB9CFDC), ink(0xF2F8FA), ink(0x9FD4F0), 2.6f, 0, 0.35f},    // ice
    {ink(0x3B302B), ink(0x74604F), ink(0xA8937A), ink(0x8A7A6A), 3.4f, 0, 0.1f},     // rock
    {ink(0x0C2C55), ink(0x4A6444), ink(0xA08C62), ink(0x7FC4FF), 2.2f, 0, 0.9f},     // earthly
    {ink(0x2E5E9E), ink(0x6DA3D6), ink(0xCFE6F5), ink(0x8CC8FF), 1.6f, 0.8f, 0.7f},  // blueGas
    {ink(0x7A4A24), ink(0xC98D4E), ink(0xF0D9AC), ink(0xFFD09A), 1.4f, 1, 0.6f},     // amberGas
    {ink(0x5B3140), ink(0xB87A5E), ink(0xE8D2B8), ink(0xF0B8A0), 1.2f, 1, 0.6f},     // bandedGas
    {ink(0xE06A10), ink(0xFFB03A), ink(0xFFF3C8), ink(0xFFC060), 5.0f, 0, 1},        // sun
    {ink(0xB8D4FF), ink(0xE4F0FF), ink(0xFFFFFF), ink(0xD0E4FF), 5.0f, 0, 1},        // whiteDwarf
};

bool shines(World world) { return world == World::sun || world == World::whiteDwarf; }

Ink ramp(const Look& look, float t) {
    return t < 0.5f ? mix(look.low, look.middle, t * 2) : mix(look.middle, look.high, t * 2 - 1);
}

}  // namespace

void paintSpace(Canvas& canvas, uint32_t seed) {
    const auto width = static_cast<float>(canvas.width), height = static_cast<float>(canvas.height);
    canvas.fill(canvas.all(), {0, 0, 0, 1});
    DecorRandom random(seed);
    // The band of dust is made of stars too faint to count: black stays black between them.
    canvas.shine(canvas.all(), [&](float x, float y) {
        const float across = (y / height - 0.62f) + (x / width - 0.5f) * 0.5f;
        const float band = std::exp(-across * across * 30);
        const float cloud = smooth(0.25f, 0.8f, noise(x / 90 + 3, y / 60, seed, 4));
        if (random.below(1) > band * cloud * 0.3f) return Ink{0, 0, 0, 0};
        return ink(Ramp::steel, static_cast<int>(random.below(3)));
    });
    const int count = canvas.width * canvas.height / 900;
    for (int i = 0; i < count; i++) {
        const int x = static_cast<int>(random.below(width)),
                  y = static_cast<int>(random.below(height));
        constexpr Ink tints[] = {ink(0xC8D8FF), ink(0xFFFFFF), ink(0xFFFFFF), ink(0xFFE2B8)};
        const Ink tint = tints[static_cast<size_t>(random.below(4))];
        const float size = random.below(1);
        const float light = size > 0.97f ? 1 : size > 0.8f ? 0.62f : 0.3f;
        canvas.shine({x, y, 1, 1}, [&](float, float) { return faded(tint, light); });
        if (light < 1) continue;
        canvas.shine({x - 1, y, 3, 1}, [&](float, float) { return faded(tint, 0.22f); });
        canvas.shine({x, y - 1, 1, 3}, [&](float, float) { return faded(tint, 0.22f); });
    }
}

Ink surfaceOf(World world, Vector d, uint32_t seed) {
    const Look& look = looks[static_cast<size_t>(world)];
    const float s = look.scale;
    if (look.banded > 0) {
        // Belts of cloud, torn where they rub against each other.
        const float tear = noise3(d.x * 3 * s, d.y * 7 * s, d.z * 3 * s, seed, 5) - 0.5f;
        const float belt = d.y * 7 + tear * 0.9f;
        const float tone =
            0.5f + 0.34f * std::sin(belt * 2.1f) + 0.2f * std::sin(belt * 5.3f + 1) + tear * 0.35f;
        const float spot = std::hypot((std::atan2(d.x, d.z) - 0.7f) * 0.55f, d.y + 0.32f);
        return mix(ramp(look, clamp01(tone)), look.high, 0.6f * (1 - smooth(0.06f, 0.13f, spot)));
    }
    const float land = noise3(d.x * s + 7, d.y * s, d.z * s, seed, 7);
    const float grain = noise3(d.x * s * 9, d.y * s * 9, d.z * s * 9, seed + 5, 3);
    if (world == World::earthly) {
        const float shore = land + (grain - 0.5f) * 0.05f;
        Ink colour = shore < 0.52f
                         ? mix(dim(look.low, 0.7f), ink(0x1C5C86), smooth(0.36f, 0.52f, shore))
                         : mix(look.middle, look.high, smooth(0.54f, 0.66f, shore));
        colour = mix(colour, ink(0xF4F8FB),
                     smooth(0.72f, 0.86f, std::abs(d.y) + (grain - 0.5f) * 0.25f));
        const float cloud = noise3(d.x * 3.3f, d.y * 6, d.z * 3.3f, seed + 31, 6);
        return mix(colour, ink(0xFFFFFF), smooth(0.53f, 0.74f, cloud) * 0.9f);
    }
    // Craters darken the floor and light their rims.
    const float pit = noise3(d.x * s * 4, d.y * s * 4, d.z * s * 4, seed + 11, 2);
    const float crater = shines(world) ? 0 : smooth(0.68f, 0.78f, pit) * 0.35f;
    return dim(ramp(look, clamp01((land - 0.28f) * 2.1f + (grain - 0.5f) * 0.35f)), 1 - crater);
}

void paintGlobe(Canvas& canvas, World world, uint32_t seed, float cx, float cy, float radius,
                Vector sun, float tilt) {
    const Look& look = looks[static_cast<size_t>(world)];
    vectorNormalize(sun);
    const int reach = static_cast<int>(radius * 1.12f) + 2;
    const Area area{static_cast<int>(cx) - reach, static_cast<int>(cy) - reach, 2 * reach,
                    2 * reach};
    const auto lightAt = [&](float x, float y, float z) {
        return x * sun.x + y * sun.y + z * sun.z;
    };

    canvas.paint(area, [&](float px, float py) {
        const float x = (px - cx) / radius, y = (cy - py) / radius;
        const float out = std::hypot(x, y);
        if (out >= 1 + 0.6f / radius) return Ink{0, 0, 0, 0};
        const float z = std::sqrt(std::max(0.0f, 1 - out * out));
        const Vector turned{x * std::cos(tilt) + y * std::sin(tilt),
                            y * std::cos(tilt) - x * std::sin(tilt), z};
        Ink colour = surfaceOf(world, turned, seed);
        const float facing = lightAt(x, y, z);
        const float day = shines(world) ? 0.75f + 0.25f * z : smooth(-0.06f, 0.9f, facing) * 1.15f;
        colour = dim(colour, day + 0.012f);
        const float rim = std::pow(1 - z, 3.0f) * look.airiness * smooth(-0.25f, 0.5f, facing);
        colour = mix(colour, look.air, clamp01(rim * 0.85f));
        return faded(colour, cover((out - 1) * radius));
    });
    // Air that glows beyond the edge.
    canvas.shine(area, [&](float px, float py) {
        const float x = (px - cx) / radius, y = (cy - py) / radius;
        const float out = std::hypot(x, y) - 1;
        if (out <= 0 || out > 0.1f) return Ink{0, 0, 0, 0};
        const float day = smooth(-0.2f, 0.7f, lightAt(x, y, 0));
        return faded(look.air, look.airiness * day * 0.5f * std::exp(-out * 60));
    });
}

Canvas paintWrapped(World world, uint32_t seed, int width, int height) {
    Canvas canvas(width, height);
    canvas.paint(canvas.all(), [&](float x, float y) {
        const float longitude = 2 * pi * x / static_cast<float>(width);
        const float latitude = pi * (0.5f - y / static_cast<float>(height));
        const float flat = std::cos(latitude);
        return surfaceOf(
            world, {std::sin(longitude) * flat, std::sin(latitude), std::cos(longitude) * flat},
            seed);
    });
    return canvas;
}

Model makeBall(std::string image, float radius, bool shining) {
    constexpr int around = 24, rings = 14;

    Model model;
    model.surfaces.push_back(
        {.name = "ball",
         .luminosity = shining ? 1.0f : 0.0f,
         .smoothAngle = 1.0f,
         .texture =
             Texture{.image = std::move(image), .mapping = Mapping::spherical, .axis = Axis::y}});
    model.points.push_back({0, radius, 0});
    for (int ring = 1; ring < rings; ring++) {
        const float latitude = pi * (0.5f - static_cast<float>(ring) / rings);
        for (int i = 0; i < around; i++) {
            const float longitude = 2 * pi * static_cast<float>(i) / around;
            model.points.push_back(Vector{std::sin(longitude) * std::cos(latitude),
                                          std::sin(latitude),
                                          std::cos(longitude) * std::cos(latitude)} *
                                   radius);
        }
    }
    model.points.push_back({0, -radius, 0});
    const auto point = [&](int ring, int i) {
        if (ring == 0) return uint16_t{0};
        if (ring == rings) return static_cast<uint16_t>(model.points.size() - 1);
        return static_cast<uint16_t>(1 + (ring - 1) * around + i % around);
    };
    for (int ring = 0; ring < rings; ring++) {
        for (int i = 0; i < around; i++) {
            ModelPolygon polygon{
                {point(ring, i), point(ring, i + 1), point(ring + 1, i + 1), point(ring + 1, i)},
                0};
            if (ring == 0) polygon.points.erase(polygon.points.begin());
            if (ring == rings - 1) polygon.points.pop_back();
            std::ranges::reverse(polygon.points);
            model.polygons.push_back(std::move(polygon));
        }
    }
    return model;
}

}  // namespace make
