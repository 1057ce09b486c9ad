// What surrounds the bodies: shells, rings, the rocks of belts, nebulae and the far sky.
#include "base/random.h"
#include "base/text.h"
#include "tools/art/scenery.h"
#include "tools/art/spheres.h"
#include "tools/paint/carving.h"

#include <numbers>

namespace make {
namespace {

constexpr float turn = 2 * std::numbers::pi_v<float>;

std::array<uint8_t, 3> levelsOf(uint32_t rgb) {
    return {uint8_t(rgb >> 16), uint8_t(rgb >> 8), uint8_t(rgb)};
}

ModelSurface glowing(std::string name, uint32_t rgb) {
    return {.name = std::move(name), .colour = levelsOf(rgb), .luminosity = 1, .diffuse = 0};
}

Ink operator+(Ink a, Ink b) { return {a.r + b.r, a.g + b.g, a.b + b.b}; }

// --- Shells --------------------------------------------------------------------------------------

// The game thins a shell out toward its rim. These face inward, so that the body hides their thick
// middle, and a rim of light remains. Each is a little larger than its gas: whoever is in that has
// the shell for his sky.
Made makeHalos() {
    constexpr struct {
        const char* name;
        float radius;
        uint32_t color;
    } halos[] = {{"air", 40500, 0x70B4FF},
                 {"gas", 72000, 0xFFB070},
                 {"glare", 175000, 0xFFF0D2},
                 {"corona", 175000, 0xFF8A30}};
    Files files;
    for (const auto& [name, radius, color] : halos)
        files[textFormat("shells/%s.lwo", name)] = packModel(makeSphere(
            {.radius = radius, .cells = 14, .inward = true, .surface = glowing(name, color)}));
    return files;
}

// The function gets the part of a turn, and the way from the inner edge to the outer.
Model paintedRing(Files& files, const std::string& name, float inner, float outer, int width,
                  ModelSurface surface, Ink (*inkAt)(float around, float out)) {
    constexpr int height = 256;
    Canvas colors(width, height), cover(width, height);
    for (int y = 0; y < height; y++) {
        for (int x = 0; x < width; x++) {
            const Ink ink = inkAt(float(x) / float(width), float(y) / (height - 1));
            colors.at(x, y) = {ink.r, ink.g, ink.b};
            cover.at(x, y) = ink;
        }
    }
    files["textures/" + name + ".bmp"] = packBmp(toPhoto(colors));
    files["textures/" + name + ".pcx"] = packPcx(toMask(cover), greyPalette());
    surface.texture = Texture{.image = name + ".bmp"};
    surface.alpha = Texture{.image = name + ".pcx"};
    return makeRing(inner, outer, std::move(surface));
}

Ink iceRing(float, float out) {
    const float bands = noise(out * 22, 0, 3, 3);
    const auto gap = [out](float at, float width) {
        return smooth(width * 0.4f, width, std::abs(out - at));
    };
    const float body = smooth(0, 0.3f, out) * smooth(1, 0.94f, out) * gap(0.62f, 0.045f);
    return faded(mix(ink(0x887766), ink(0xEEDDCC), smooth(0.25f, 0.7f, bands)),
                 body * gap(0.86f, 0.014f) * (0.5f + 0.55f * bands));
}

Ink fallingGas(float around, float out) {
    const float angle = around * turn + std::sqrt(out) * 7;
    const float streaks = noise3(std::sin(angle) * 1.3f, std::cos(angle) * 1.3f, out * 15, 8, 4);
    const float heat = clamp01((1 - out) * (1 - out) * 1.1f + (streaks - 0.5f) * 0.8f);
    const Ink color = heat < 0.5f ? mix(ink(0x70180C), ink(0xFF8A28), heat * 2)
                                  : mix(ink(0xFF8A28), ink(0xFFF6DC), heat * 2 - 1);
    return faded(color,
                 smooth(0, 0.04f, out) * smooth(1, 0.35f, out) * clamp01(0.4f + heat * 1.4f));
}

Made makeRings() {
    Files files;
    const ModelSurface ice{.name = "ring", .luminosity = 0.6f, .diffuse = 0.7f};
    files["shells/ring.lwo"] = packModel(paintedRing(files, "ring", 34000, 62000, 8, ice, iceRing));

    // Seen from anywhere, the inside of the larger ball is a thin ring around the black one. That
    // one is black from within, too, where ships end.
    Model hole = makeSphere(
        {.radius = 9350, .cells = 14, .inward = true, .surface = glowing("light", 0xFFE6BC)});
    ModelSurface dark = glowing("dark", 0);
    dark.doubleSided = true;
    append(hole, makeSphere({.radius = 9000, .cells = 14, .surface = std::move(dark)}));
    append(hole, paintedRing(files, "hole", 11500, 42000, 256, glowing("gas", 0), fallingGas));
    files["shells/hole.lwo"] = packModel(hole);
    return files;
}

// --- Rocks ---------------------------------------------------------------------------------------

// A lump from which flat pieces have been struck.
Model makeRock(uint32_t seed, float radius, int cells) {
    Model ball = makeSphere({.cells = cells});
    DecorRandom random(seed);
    const auto anywhere = [&] {
        Vector direction;
        for (int axis = 0; axis < 3; axis++) direction[axis] = random.below(2) - 1;
        return vectorNormalized(direction);
    };
    const Vector stretch{1, 0.6f + random.below(0.25f), 0.7f + random.below(0.3f)};
    for (int cut = 0; cut < 14; cut++) {
        const Vector normal = anywhere();
        const float depth = 0.68f + random.below(0.25f);
        for (Vector& point : ball.points)
            point -= normal * std::max(0.0f, float(vectorDot(point, normal)) - depth);
    }
    for (Vector& point : ball.points) {
        point *= radius * (0.86f + 0.36f * noiseAt(point * 2.2f, seed, 3));
        for (int axis = 0; axis < 3; axis++) point[axis] *= stretch[axis];
    }

    Modeller rock;
    const Skin skin =
        rock.mappedSkin({.name = "stone",
                         .colour = levelsOf(0xD0AC90),  // of the dots that stand for far rocks
                         .luminosity = 0.14f,
                         .smoothAngle = 0.45f},
                        {"stone.bmp", "stone.bmp", "stone.bmp"}, Vector{1, 1, 1} * (2.2f * radius));
    for (const ModelPolygon& polygon : ball.polygons) {
        const Ring corners = cornersOf(ball, polygon);
        rock.face({corners[0], corners[1], corners[2]}, skin, {});
        rock.face({corners[0], corners[2], corners[3]}, skin, {});
    }
    return rock.model;
}

Made makeRocks() {
    // A rock collides at its three nearest levels.
    constexpr std::pair<int, int> levels[] = {{4000, 6}, {10000, 3}, {22000, 2}, {60000, 1}};
    constexpr float radii[] = {400, 150, 220, 180, 300, 160, 250, 360};
    Files files;
    for (uint32_t seed = 1; const float radius : radii) {
        for (const auto& [distance, cells] : levels)
            files[textFormat("rocks/rock%u/r_%d.lwo", seed, distance)] =
                packModel(makeRock(seed * 7919, radius, cells));
        seed++;
    }
    Canvas stone(128, 128);
    stone.paint(stone.all(), [](float x, float y) {
        const float pits = smooth(0.66f, 0.76f, noise(x / 5, y / 5, 9, 2));
        const float tone = smooth(0.2f, 0.8f, noise(x / 22, y / 22, 4, 6));
        return dim(mix(ink(0x6A5E54), ink(0xB4A490), tone), 1 - 0.35f * pits);
    });
    files["textures/stone.bmp"] = packBmp(toPhoto(stone));

    Canvas blip(5, 5);
    blip.paint(blip.all(), [](float x, float y) {
        return faded(ink(Ramp::sand, 9), cover(std::hypot(x - 2.5f, y - 2.5f) - 1.8f));
    });
    addPictures(files, {{"gfx/rdr01ast", toPicture(blip)}});
    return files;
}

// --- Far away ------------------------------------------------------------------------------------

bool isBlack(const Model& sky, const ModelPolygon& polygon, const Skyscape& inkAt) {
    Ring places = cornersOf(sky, polygon);
    places.push_back(middleOf(places));
    return std::ranges::all_of(places, [&](Vector place) {
        const Ink ink = inkAt(vectorNormalized(place));
        return ink.r + ink.g + ink.b < 0.012f;
    });
}

// The galaxy from within: it runs around the y axis, and is thickest toward z.
Ink dustBand(Vector d) {
    const float core = smooth(0.55f, 1, d.z), width = 0.22f + 0.14f * core;
    const float across = d.y - 0.3f * d.x + (noiseAt(d * 3, 2, 3) - 0.5f) * 0.12f;
    const float glow = smooth(width, 0, std::abs(across));
    if (glow == 0) return {};
    const float clouds = smooth(0.2f, 0.85f, wisps(d * 9, 1.2f, 5, 5));
    const float lanes = smooth(0.42f, 0.62f, wisps({d.x * 6, across * 20, d.z * 6}, 1.5f, 9, 5)) *
                        smooth(width * 0.6f, 0, std::abs(across + 0.01f));
    const Ink tint = mix(ink(0x5670B0), ink(0xD8BC9C), core * glow * glow);
    return dim(tint, glow * (0.4f + 0.6f * clouds) * (1 - 0.85f * lanes) * (0.5f + 0.1f * core));
}

// Away from the band, far clouds tell one side of the sky from another.
Ink farSky(Vector d) {
    constexpr struct {
        Vector at;
        uint32_t heart;
    } clouds[] = {{{0.36f, 0.91f, 0.22f}, 0x5C9CB0},    {{-0.69f, 0.6f, 0.41f}, 0xA87088},
                  {{-0.33f, 0.71f, -0.63f}, 0x7C90D8},  {{0.33f, -0.71f, 0.63f}, 0xA88870},
                  {{-0.36f, -0.91f, -0.22f}, 0x8470B8}, {{0.69f, -0.6f, -0.41f}, 0x589C98}};
    Ink sky = dustBand(d);
    for (const auto& [at, heart] : clouds) {
        const float near = smooth(0.74f, 0.98f, float(vectorDot(d, at)));
        if (near == 0) continue;
        const float billows = wisps(d * 2.4f, 1.9f, 71, 7);
        const float body = near * smooth(0.45f, 1.45f, near + (billows - 0.5f) * 2.6f);
        const float threads = smooth(0.14f, 0, std::abs(wisps(d * 3.4f, 2.2f, 31, 7) - 0.5f));
        const float dust = smooth(0.46f, 0.62f, wisps(d * 4.2f, 1.8f, 47, 7));
        const float light = body * (0.75f + 0.5f * threads) * (1 - 0.8f * dust) - 0.04f;
        const Ink gas = mix(ink(0x2C4C9C), ink(heart), clamp01(light * 1.6f));
        sky = sky + dim(gas, 0.57f * std::max(0.0f, light));
    }
    return sky;
}

// As polygons they are sharp on every screen. Each of a star's layers covers those before it.
void addStars(Model& sky) {
    constexpr uint32_t tints[] = {0xA8C0FF, 0xE8ECFF, 0xFFE8C8, 0xFFB888};
    constexpr struct {
        float rank, light, radius;
    } layers[] = {{0, 0.4f, 60}, {0.65f, 0.7f, 70}, {0.93f, 0.2f, 150}, {0.93f, 1, 85}};
    DecorRandom random(11);
    for (int i = 0; i < 800; i++) {
        const float y = random.below(2) - 1, angle = random.below(turn), out = std::sqrt(1 - y * y);
        const Vector at{out * std::cos(angle), y, out * std::sin(angle)};
        const Vector right = vectorNormalized(vectorCross(at, {0.3f, 0.8f, 0.5f}));
        const Vector up = vectorCross(at, right);
        const auto tint = static_cast<size_t>(random.below(4));
        const float brightness = random.below(1);
        for (const auto& [rank, light, radius] : layers) {
            if (brightness < rank) continue;
            ModelSurface surface = glowing(textFormat("star%zu %.1f", tint, light), tints[tint]);
            surface.luminosity = light;
            surface.doubleSided = true;
            Ring corners;
            for (float way = 0; way < 6; way++)
                corners.push_back(
                    at * 49000 +
                    (right * std::cos(way * turn / 6) + up * std::sin(way * turn / 6)) * radius);
            addPolygon(sky, corners, addSurface(sky, surface));
        }
    }
}

Made makeFarSky() {
    ModelSurface surface = glowing("sky", 0);
    surface.texture = Texture{.image = "dust"};
    Model sky =
        makeSphere({.radius = 50000, .cells = 16, .tiles = 2, .inward = true, .surface = surface});
    // Each pixel that isn't drawn is time won, in every frame.
    std::erase_if(sky.polygons, [&](const auto& one) { return isBlack(sky, one, farSky); });
    addStars(sky);
    tidy(sky);
    Files files{{"clusters/objects/dust.lwo", packModel(sky)}};
    paintSphere(files, sky, 256, farSky);
    return files;
}

Ink glowingGas(Vector d) {
    if (d.z <= 0) return {};
    const float billows = wisps(d * 2.6f, 1.7f, 14, 7);
    const float body = smooth(0.05f, 0.95f, d.z + (billows - 0.55f) * 1.5f) * smooth(0, 0.3f, d.z);
    const float threads = 1 - std::abs(wisps(d * 3.4f, 2.2f, 31, 6) - 0.5f) * 5;
    const float dust = smooth(0.5f, 0.68f, wisps(d * 3.8f, 1.4f, 47, 6));
    const float heart = smooth(0.72f, 1.08f, d.z + (billows - 0.5f) * 0.7f);
    const Ink gas = mix(ink(0x40207A), ink(0xB04890), smooth(0.35f, 0.7f, billows));
    const Ink lit =
        dim(gas, 0.7f + 0.4f * smooth(0.3f, 1, threads)) + dim(ink(0x58B4C8), heart * 0.7f);
    return dim(lit, body * (1 - 0.8f * dust));
}

// The half behind the dome is black: it shows only from within the fog, whose color it takes.
Made makeNebula() {
    ModelSurface surface = glowing("gas", 0x3C2660);
    surface.texture = Texture{.image = "veil"};
    Model dome = makeSphere({.cells = 12, .tiles = 2, .inward = true, .surface = surface});
    for (ModelSurface& tile : dome.surfaces) {
        if (tile.texture->centre.z > 0) continue;
        tile.texture.reset();
        tile.colour = {};  // else its rim would show from outside
        tile.luminosity = 0;
    }
    // The dome is drawn without depth, so its outside has to come after all of its inside.
    for (ModelPolygon polygon : std::vector(dome.polygons)) {
        std::ranges::reverse(polygon.points);
        if (!isBlack(dome, polygon, glowingGas)) dome.polygons.push_back(polygon);
    }
    Files files{{"shells/veil.lwo", packModel(dome)}};
    paintSphere(files, dome, 256, glowingGas);
    return files;
}

}  // namespace

Made makeGroup(const fs::path&) {
    return makeSideBySide({makeHalos, makeRings, makeRocks, makeFarSky, makeNebula});
}

}  // namespace make
