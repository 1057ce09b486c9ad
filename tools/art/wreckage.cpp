#include "tools/art/wreckage.h"

#include "base/text.h"
#include "tools/art/outfit.h"
#include "tools/art/yard.h"

namespace make {
namespace {

constexpr int imageSize = 64;

Canvas paintScorched() {
    Canvas canvas(imageSize, imageSize);
    canvas.paint(canvas.all(), [](float x, float y) {
        return mix(ink(0x161414), ink(0x5E5650), smooth(0.3f, 0.8f, noise(x / 7, y / 7, 3, 3)));
    });
    return canvas;
}

// Decks and bulkheads, with fire in some of the rooms.
Canvas paintEmbers() {
    Canvas canvas(imageSize, imageSize);
    canvas.paint(canvas.all(), [](float x, float y) {
        const float heat = smooth(0.42f, 0.75f, noise(x / 8, y / 8, 11, 3));
        const Ink fire = heat < 0.6f ? mix(ink(0x1C0E0A), ink(0xE0500E), heat / 0.6f)
                                     : mix(ink(0xE0500E), ink(0xFFD87A), (heat - 0.6f) / 0.4f);
        const bool wall = int(y) % 4 == 0 || (int(x) + int(y) / 4 * 5) % 8 == 0;
        return wall ? mix(fire, ink(0x221C1A), 0.75f) : fire;
    });
    return canvas;
}

class Scrapyard : public Modeller {
public:
    Scrapyard(float pieceSize, uint32_t seed) : size(pieceSize), random(seed) {
        const std::string scorched(scorchedImage), embers(embersImage);
        const Vector covers{300, 300, 300};
        // The game dresses surfaces named so in the images of the ship that lost the piece.
        plates = mappedSkin({.name = "Empty", .luminosity = 0.35f}, {scorched, scorched, scorched},
                            covers);
        glowing = mappedSkin({.name = "embers", .luminosity = 0.85f}, {embers, embers, embers},
                             covers * 0.25f);
    }

    void panel() {
        const Ring rim = ragged(0, 1, 6);
        Ring under = rim;
        for (Vector& p : under) p.z -= size * 0.08f;
        face(rim, plates, {0, 0, -size});
        face(under, plates, {0, 0, size});
        loft({rim, under}, glowing, Ends::open);
    }

    void lump() {
        const Ring waist = ragged(0, 0.7f, 5);
        loft({ragged(-0.5f, 0.3f, 5), waist}, glowing);
        loft({waist, ragged(0.55f, 0.35f, 5)}, plates);
    }

    void section() {
        const Ring a = ragged(-0.9f, 0.5f, 6), b = ragged(0.9f, 0.4f, 6);
        loft({a, ragged(0, 0.6f, 6), b}, plates, Ends::open);
        face(a, glowing, {});
        face(b, glowing, {});
        block(Vector{-0.06f, -0.06f, -1.4f} * size, Vector{0.06f, 0.06f, 1.2f} * size, plates);
    }

private:
    Ring ragged(float z, float radius, int corners) {
        Ring ring = circle({0, 0, z * size}, radius * size, radius * size * 0.7f, corners);
        for (Vector& p : ring) {
            const float part = 0.7f + random.below(0.3f);
            p.x *= part, p.y *= part;
        }
        return ring;
    }

    float size;
    DecorRandom random;
    Skin plates, glowing;
};

}  // namespace

Files makeWreckage() {
    constexpr std::pair<const char*, void (Scrapyard::*)()> kinds[] = {
        {"panel", &Scrapyard::panel}, {"rock", &Scrapyard::lump}, {"ship", &Scrapyard::section}};
    constexpr std::pair<const char*, float> sizes[] = {
        {"large", 48}, {"medium", 30}, {"small", 16}};
    Files files{{"textures/" + std::string(scorchedImage), packBmp(toPhoto(paintScorched()))},
                {"textures/" + std::string(embersImage), packBmp(toPhoto(paintEmbers()))}};
    uint32_t seed = 1;
    for (const auto& [kind, build] : kinds) {
        for (const auto& [sizeName, size] : sizes) {
            for (const int number : {1, 2}) {
                Scrapyard yard(size, seed++);
                (yard.*build)();
                tidy(yard.model);
                files[textFormat("junkbox/wreck/%s/%s/piece%d.lwo", kind, sizeName, number)] =
                    packModel(yard.model);
            }
        }
    }
    return files;
}

}  // namespace make
