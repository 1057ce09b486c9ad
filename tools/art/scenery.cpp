#include "tools/art/scenery.h"

#include "base/random.h"

#include <numbers>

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
    {ink(0xF0E4CC), ink(0xFFFAF0), ink(0xFFFFFF), ink(0xD0E4FF), 5.0f, 0, 1},        // whiteDwarf
};

bool shines(World world) { return world == World::sun || world == World::whiteDwarf; }

Ink ramp(const Look& look, float t) {
    return t < 0.5f ? mix(look.low, look.middle, t * 2) : mix(look.middle, look.high, t * 2 - 1);
}

// The neighborhood of `eye`, wound around it.
Vector swirled(Vector d, Vector eye, float reach, float angle) {
    vectorNormalize(eye);
    angle *= smooth(reach, 0, float(vectorDistance(d, eye)));
    const Vector along = eye * float(vectorDot(d, eye));
    return along + (d - along) * std::cos(angle) + vectorCross(eye, d) * std::sin(angle);
}

// Belts of cloud, torn where they rub against each other.
Ink cloudBelts(const Look& look, Vector place, uint32_t seed) {
    constexpr Vector storm{0.5f, -0.3f, -0.81f};
    const Vector d = swirled(place, storm, 0.24f, 5);
    const float rough = smooth(0.3f, 0.7f, noise(d.y * 5 + 9, 0, seed + 3)) * look.banded;
    const float tear = wisps({d.x * 5, d.y * 11, d.z * 5}, 2.6f, seed, 5) - 0.5f;
    const float belt = d.y + tear * (0.03f + 0.13f * rough);
    const float tone = 0.55f + 0.2f * std::sin(belt * 13) +
                       (noise(belt * 17 + 40, 0, seed + 8, 4) - 0.5f) * 0.9f * look.banded;
    const Ink color = mix(ramp(look, clamp01(tone)), mix(look.low, look.middle, 0.6f),
                          0.7f * smooth(0.65f, 1, std::abs(d.y)));
    return mix(color, look.low, 0.55f * smooth(0.11f, 0.04f, float(vectorDistance(place, storm))));
}

Ink fire(const Look& look, Vector d, uint32_t seed) {
    const float cells = std::abs(wisps(d * 17, 1.2f, seed, 3) - 0.5f) * 2;
    const float spots = smooth(0.7f, 0.78f, wisps(d * look.scale, 1, seed + 2, 5));
    const float heat = 0.2f + 0.75f * noiseAt(d * 3.5f, seed + 5, 4) + 0.55f * cells;
    return mix(ramp(look, clamp01(heat)), look.low, spots);
}

Ink landAndSea(const Look& look, Vector d, uint32_t seed) {
    const float height = wisps(d * look.scale + Vector{7, 0, 0}, 0.9f, seed, 8) - 0.5f;
    const float grain = noiseAt(d * 26, seed + 5, 4) - 0.5f;
    const Ink sea = mix(look.low, ink(0x24708E), smooth(-0.05f, 0.005f, height) * 0.8f);
    const float dry = noiseAt(d * 3.4f, seed + 9, 6) + grain * 0.2f + height * 0.6f -
                      0.35f * std::abs(std::abs(d.y) - 0.3f);
    const float ridges = smooth(0.06f, 0, std::abs(wisps(d * 6, 1, seed + 13, 6) - 0.5f)) *
                         smooth(0.04f, 0.14f, height);
    Ink land = mix(dim(look.middle, 0.8f), look.high, smooth(0.4f, 0.6f, dry));
    land = dim(mix(land, ink(0x5C4C3E), ridges * 0.7f), 1 + grain * 0.6f);
    const float frost = smooth(0.87f, 0.9f, std::abs(d.y) + height * 0.5f + grain * 0.08f);
    return mix(mix(sea, land, smooth(0, 0.005f, height)), ink(0xE8F0F6), frost);
}

Ink weather(Ink ground, Vector d, uint32_t seed) {
    for (const Vector eye : {Vector{-0.5f, 0.5f, -0.7f},
                             {0.3f, -0.55f, -0.8f},
                             {-0.9f, -0.4f, 0.1f},
                             {0.8f, 0.5f, 0.2f},
                             {0, -0.5f, 0.9f},
                             {-0.3f, 0.6f, 0.8f}})
        d = swirled(d, eye, 0.42f, std::copysign(2.6f, eye.y));
    const float fronts = wisps({d.x * 3, d.y * 6.5f, d.z * 3}, 1.6f, seed + 31, 6);
    const float cloud = fronts + (noiseAt(d * 34, seed + 37, 3) - 0.5f) * 0.16f;
    const Ink shaded =
        dim(mix(ground, ink(0x7FB4E8), 0.07f), 1 - 0.2f * smooth(0.48f, 0.56f, cloud));
    return mix(shaded, ink(0xFFFFFF), smooth(0.5f, 0.72f, cloud) * 0.92f);
}

// What craters of one size do to the brightness: a dark floor, a pale rim, and a slope in shadow.
float craters(Vector place, uint32_t seed) {
    const Vector cell{std::floor(place.x), std::floor(place.y), std::floor(place.z)};
    const auto chance = [&](uint32_t which) { return noiseAt(cell, seed + which, 1); };
    const float radius = 0.12f + 0.24f * chance(0), room = 1 - 2.7f * radius;
    const Vector offset = place - cell - Vector{0.5f, 0.5f, 0.5f} -
                          Vector{chance(1) - 0.5f, chance(2) - 0.5f, chance(3) - 0.5f} * room;
    const float out = float(vectorLength(offset)) / radius;
    const float slope = smooth(0.45f, 0.9f, out) * smooth(1.02f, 0.9f, out) * offset.y / radius;
    return 1 - 0.14f * smooth(0.95f, 0.7f, out) - 0.3f * slope +
           0.2f * smooth(0.85f, 1, out) * smooth(1.35f, 1, out);
}

Ink barren(const Look& look, Vector d, uint32_t seed, bool cracked) {
    const float land = wisps(d * (look.scale * 0.6f), 0.8f, seed, 7);
    const float grain = noiseAt(d * 30, seed + 5, 3) - 0.5f;
    Ink color = ramp(look, clamp01((land - 0.22f) * 2.1f + grain * 0.3f));
    for (const float size : {2.7f, 4.3f, 7.1f, 11.3f, 19.7f}) {
        const float shade = craters(d * size + Vector{size, 0.3f, 0.6f}, seed += 4);
        color = dim(color, cracked ? std::lerp(1.0f, shade, 0.4f) : shade);
    }
    for (const float size : {1.7f, 2.9f, 5.3f}) {
        const float off = std::abs(noiseAt(d * size, seed += 4, 3) - 0.5f) / size;
        if (cracked) color = mix(color, ink(0x3C6488), smooth(0.0045f, 0, off) * 1.1f / size);
    }
    return color;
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

float noiseAt(Vector place, uint32_t seed, int octaves) {
    return noise3(place.x, place.y, place.z, seed, octaves);
}

float wisps(Vector place, float stir, uint32_t seed, int octaves) {
    Vector moved = place;
    for (int axis = 0; axis < 3; axis++)
        moved[axis] += (noiseAt(place, seed + 20 + 7 * uint32_t(axis), 4) - 0.5f) * stir;
    return noiseAt(moved, seed, octaves);
}

Ink surfaceOf(World world, Vector d, uint32_t seed) {
    const Look& look = looks[static_cast<size_t>(world)];
    if (look.banded > 0) return cloudBelts(look, d, seed);
    if (shines(world)) return fire(look, d, seed);
    if (world == World::earthly) return weather(landAndSea(look, d, seed), d, seed);
    return barren(look, d, seed, world == World::ice);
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
