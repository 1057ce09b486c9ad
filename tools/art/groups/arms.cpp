// The looks of beams, torpedoes and devices.
#include "base/text.h"
#include "tools/art/group.h"
#include "tools/paint/carving.h"
#include "tools/paint/peoples.h"

#include <numbers>

namespace make {
namespace {

constexpr float turn = 2 * std::numbers::pi_v<float>;
constexpr Ink white{1, 1, 1};

// How much of the view a place of an image covers, and how near to white it is there.
struct Light {
    float cover, heat;
};
using Pattern = std::function<Light(float x, float y)>;  // both from -1 to 1

// Writes NAME.bmp with the colours and NAMEc.bmp with the cover.
void addGlow(Files& files, const std::string& name, int width, int height, Ink color,
             const Pattern& pattern) {
    Canvas colors(width, height), covers(width, height);
    for (int y = 0; y < height; y++) {
        for (int x = 0; x < width; x++) {
            const auto [cover, heat] =
                pattern(float(2 * x + 1) / float(width) - 1, float(2 * y + 1) / float(height) - 1);
            colors.at(x, y) = mix(color, white, clamp01(heat));
            covers.at(x, y) = dim(white, clamp01(cover));
        }
    }
    files["textures/" + name + ".bmp"] = packBmp(toPhoto(colors));
    files["textures/" + name + "c.bmp"] = packBmp(toPhoto(covers));
}

ModelSurface glowing(const std::string& name, const std::string& image, Texture texture) {
    Texture cover = texture;
    texture.image = image + ".bmp";
    cover.image = image + "c.bmp";
    return {.name = name,
            .luminosity = 1,
            .diffuse = 0,
            .doubleSided = true,
            .texture = texture,
            .alpha = cover};
}

// --- Beams and torpedoes -------------------------------------------------------------------------

// The game leaves out a beam image's last two rows and columns, so the middle lies a little early.
Light acrossBeam(float, float y) {
    const float out = std::abs(y + 0.06f) / 0.92f;
    return {smooth(1, 0.2f, out), smooth(0.45f, 0.1f, out)};
}

Light flare(float x, float y) {
    const float out = std::hypot(x + 0.06f, y + 0.06f) / 0.92f;
    return {smooth(1, 0.1f, out), smooth(0.5f, 0.1f, out)};
}

Light star(float x, float y) {
    const float out = std::hypot(x, y);
    const float rays = std::exp(-std::abs(x * y) * 90);
    const float core = smooth(0.26f, 0.1f, out);
    return {(std::exp(-out * 5) * 1.6f + rays * 0.7f) * smooth(1, 0.5f, out) + core, core};
}

Light tail(float across, float along) {  // the head is at -1
    const float left = (1 - along) / 2;
    const float body = smooth(1, 0, std::abs(across) / (0.25f + 0.75f * left));
    return {0.6f * body * left * smooth(1, 0.94f, left), body * left * left * 0.8f};
}

void addBeam(Files& files, const std::string& name, Ink color) {
    addGlow(files, name, 8, 32, color, acrossBeam);
    addGlow(files, name + "f", 32, 32, color, flare);
}

// A star from all sides, one more that twinkles, a short tail, and sparks that stay behind.
void addTorpedo(Files& files, const std::string& name, Ink color) {
    constexpr float radius = 105, length = 620, width = 36;
    addGlow(files, name, 64, 64, color, star);
    addGlow(files, name + "y", 16, 64, color, tail);
    addGlow(files, name + "x", 64, 16, color, [](float x, float y) { return tail(y, -x); });

    Model model;
    const auto addQuad = [&](const std::string& surface, const std::string& image, Axis axis,
                             Vector centre, Vector a, Vector b) {
        const Texture texture{.image = {}, .axis = axis, .size = (a + b) * 2.01f, .centre = centre};
        addPolygon(model, {centre - a - b, centre - a + b, centre + a + b, centre + a - b},
                   addSurface(model, glowing(surface, image, texture)));
    };
    constexpr Vector x{1, 0, 0}, y{0, 1, 0}, z{0, 0, 1};
    addQuad("star_end", name, Axis::z, {}, x * radius, y * radius);
    addQuad("star_top", name, Axis::y, {}, x * radius, z * radius);
    addQuad("star_side", name, Axis::x, {}, y * radius, z * radius);
    addQuad("DILATING", name, Axis::z, z * -4, x * (radius * 1.6f), y * (radius * 1.6f));
    addQuad("tail_top", name + "y", Axis::y, z * (-length / 2), x * width, z * (length / 2));
    addQuad("tail_side", name + "x", Axis::x, z * (-length / 2), y * width, z * (length / 2));
    const auto level = [](float value) { return static_cast<uint8_t>(value * 255); };
    addMark(model, "ParticleStart", z * -40, {level(color.r), level(color.g), level(color.b)});
    addMark(model, "ParticleDir_120_030", z * -50);
    files["objects/" + name + ".lwo"] = packModel(model);
}

// The eight sizes of a glowing particle. Small particles use the first four.
void addParticles(Files& files) {
    constexpr int size = 11;
    constexpr float radii[] = {1, 1.6f, 2.2f, 2.8f, 3.3f, 3.8f, 4.2f, 4.6f};
    for (int number = 1; const float radius : radii) {
        Picture picture(size + 1, size);  // a run of light must not reach the end of its row
        for (int y = 0; y < size; y++) {
            for (int x = 0; x < size; x++) {
                const float out = std::hypot(float(x - size / 2), float(y - size / 2));
                picture.at(x, y) = uint8_t(255 * smooth(radius + 0.6f, radius * 0.4f, out));
            }
        }
        files[textFormat("gfx/vorn%02d.pcx", number++)] = packPcx(picture, greyPalette());
    }
}

// --- Devices -------------------------------------------------------------------------------------

// A cone along z. Its points are never merged: the game stretches some axes a thousandfold.
Model makeCone(const ModelSurface& surface, float length, float nearRadius, float farRadius) {
    constexpr int around = 12, steps = 6;
    Model model{.points = {}, .polygons = {}, .surfaces = {surface}};
    for (int step = 0; step <= steps; step++) {
        const float part = float(step) / steps, radius = std::lerp(nearRadius, farRadius, part);
        for (int i = 0; i < around; i++) {
            const float angle = turn * (float(i) + 0.5f) / around;
            model.points.push_back(
                {std::cos(angle) * radius, std::sin(angle) * radius, part * length});
            const auto point = [&](int k, int next) {
                return static_cast<uint16_t>((step - 1 + next) * around + k % around);
            };
            if (step > 0)
                model.polygons.push_back(
                    {{point(i, 0), point(i + 1, 0), point(i + 1, 1), point(i, 1)}, 0});
        }
    }
    return model;
}

// An image around a cone, `length` long, that flows along it.
Texture flowing(float length, float speed, float timesAround) {
    return {.image = {},
            .mapping = Mapping::cylindrical,
            .size = {1, 1, length},
            .centre = {0, 0, length / 2},
            .velocity = {0, 0, speed},
            .wrapU = timesAround};
}

float wave(float at) { return 0.5f + 0.5f * std::cos(turn * at); }

// The devices' beams cover little: whoever fires one sees the battle through it.

// Threads that run along a beam, brighter and fainter by turns.
Light threads(float x, float y) {
    const float thread = wave(x * 2) * (0.55f + 0.45f * wave(y / 2 + x * 1.5f));
    return {0.15f + 0.6f * thread, thread * thread * 0.6f};
}

Light rings(float, float y) {
    const float ring = std::pow(wave(y / 2), 6.0f);
    return {0.15f + 0.6f * ring, ring * 0.8f};
}

Light net(float x, float y) {
    const float cord = std::pow(std::max(wave(x + y), wave(x - y)), 10.0f);
    return {0.08f + 0.6f * cord, cord * 0.5f};
}

Light zigzags(float x, float y) {
    const float line = std::pow(wave(y * 1.5f + std::abs(x)), 4.0f);
    return {0.12f + 0.5f * line, line * 0.6f};
}

// The game multiplies x and y by 50 times the root of a ship's radius: about 1000 for a cruiser.
void addTractor(Files& files, const std::string& name, Ink color, const Pattern& pattern,
                float speed, float farRadius) {
    constexpr float length = 1000;
    addGlow(files, name, 64, 64, color, pattern);
    files["objects/" + name + ".lwo"] = packModel(
        makeCone(glowing("beam", name, flowing(length, speed, 3)), length, 0.015f, farRadius));
}

// Cones within each other. The game stretches their length of 1 to the emitter's range.
void addEmitter(Files& files, Ink color) {
    addGlow(files, "amfp", 64, 64, color, [](float x, float y) {
        const float spark = std::pow(wave(x * 1.5f) * wave(y / 2 + x), 5.0f);
        return Light{0.08f + 0.7f * spark, spark * 0.8f};
    });
    for (int number = 0; const float radius : {500.0f, 1200.0f, 2000.0f}) {
        const Texture texture = flowing(0.34f, 150 - 35 * float(number), float(2 + 2 * number));
        files[textFormat("objects/amfp%02d.lwo", number++)] =
            packModel(makeCone(glowing("rays", "amfp", texture), 1, 20, radius));
    }
}

// Hoops of light around a ship of radius 1: three around each axis.
void addCage(Files& files, Ink color) {
    constexpr int pieces = 24;
    constexpr float radius = 1.15f, halfWidth = 0.035f;
    addGlow(files, "bars", 8, 32, color, acrossBeam);
    addGlow(files, "barsx", 32, 8, color, [](float x, float y) { return acrossBeam(y, x); });

    Model model;
    for (int axis = 0; axis < 3; axis++) {
        for (const float height : {-0.6f, 0.0f, 0.6f}) {
            Vector side{}, middle{}, size{10, 10, 10};
            side[axis] = halfWidth;
            middle[axis] = height * radius;
            size[axis] = 2.1f * halfWidth;
            // The images lie across x and y, or across x and z.
            const Texture texture{
                .image = {}, .axis = axis == 2 ? Axis::y : Axis::z, .size = size, .centre = middle};
            const uint16_t bars =
                addSurface(model, glowing(textFormat("bars%d%g", axis, double{height}),
                                          axis == 0 ? "barsx" : "bars", texture));
            const auto at = [&](int i) {
                const float angle = turn * float(i) / pieces;
                const float out = radius * std::sqrt(1 - height * height);
                Vector place = middle;
                place[(axis + 1) % 3] = std::cos(angle) * out;
                place[(axis + 2) % 3] = std::sin(angle) * out;
                return place;
            };
            for (int i = 0; i < pieces; i++)
                addPolygon(model, {at(i) - side, at(i) + side, at(i + 1) + side, at(i + 1) - side},
                           bars);
        }
    }
    files["objects/cage.lwo"] = packModel(model);
}

// A grid that faces the viewer. The game fills its image with what lies behind a cloaked ship.
void addCloak(Files& files) {
    constexpr int cells = 16;
    files["textures/cloak.bmp"] = packBmp(toPhoto(Canvas(256, 256, {0, 0, 0, 1})));
    Model model;
    const uint16_t surface = addSurface(
        model,
        {.name = "cloak", .luminosity = 1, .diffuse = 0, .texture = Texture{.image = "cloak.bmp"}});
    const auto at = [](int x, int y) {
        return Vector{float(x) / cells - 0.5f, float(y) / cells - 0.5f, 0};
    };
    for (int y = 0; y < cells; y++)
        for (int x = 0; x < cells; x++)
            addPolygon(model, {at(x, y), at(x, y + 1), at(x + 1, y + 1), at(x + 1, y)}, surface);
    files["objects/cloakobj.lwo"] = packModel(model);
}

}  // namespace

Made makeGroup(const fs::path&) {
    Files files;
    for (const People& people : peoples) {
        const std::string letter(1, people.letter);
        addBeam(files, letter + "beam", people.light);
        addTorpedo(files, letter + "shot", people.light);
    }
    addGlow(files, "shock", 64, 64, peopleOf('v').light, [](float x, float y) {
        const float ring = smooth(0.25f, 0, std::abs(std::hypot(x, y) - 0.68f));
        return Light{ring, ring * ring * 0.6f};
    });
    addParticles(files);
    addTractor(files, "trac", ink(0x7FB8FF), threads, 50, 0.26f);
    addTractor(files, "qcb", peopleOf('v').light, rings, -110, 0.16f);
    addTractor(files, "web", peopleOf('n').light, net, -40, 0.38f);
    addTractor(files, "tremor", peopleOf('c').light, zigzags, -190, 0.22f);
    addEmitter(files, peopleOf('a').light);
    addCage(files, peopleOf('n').light);
    addCloak(files);
    return files;
}

}  // namespace make
