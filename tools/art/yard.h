// A shipyard: a modeller that has one people's skins, and builds drives, windows and clutter.
#pragma once

#include "base/random.h"
#include "tools/paint/modeller.h"
#include "tools/paint/peoples.h"

#include <numbers>

namespace make {

inline constexpr float turn = 2 * std::numbers::pi_v<float>;
inline constexpr float windowPitch = 1.5f;  // units from one window to the next

inline Ring circle(Vector centre, float radiusX, float radiusY, int corners, float start = 0) {
    Ring ring;
    for (int i = 0; i < corners; i++) {
        const float angle = start + turn * static_cast<float>(i) / static_cast<float>(corners);
        ring.push_back(centre + Vector{std::cos(angle) * radiusX, std::sin(angle) * radiusY, 0});
    }
    return ring;
}

// A cross-section that is narrower above than below: decks and superstructures.
inline Ring deck(float z, float halfWidth, float bottom, float top, float slope, float x = 0) {
    return {{x - halfWidth, bottom, z},
            {x + halfWidth, bottom, z},
            {x + halfWidth - slope, top, z},
            {x - halfWidth + slope, top, z}};
}

class Yard : public Modeller {
public:
    Yard(const People& owner, Vector size)
        : people(owner), random(static_cast<uint32_t>(owner.letter)) {
        const std::string start(1, owner.letter);
        ModelSurface hull{.name = "hull", .specular = 0.25f, .smoothAngle = 0.5f};
        if (owner.letter == 'c') hull.smoothAngle.reset();  // cut stone has edges
        plates = mappedSkin(hull, {start + "top.bmp", start + "side.bmp", start + "end.bmp"}, size);

        ModelSurface worksSurface{.name = "works", .smoothAngle = 0.4f};
        const std::string tile = start + "works.bmp";
        works = mappedSkin(worksSurface, {tile, tile, tile}, {48, 48, 48});

        ModelSurface lit{.name = "windows", .luminosity = 1, .diffuse = 0.2f};
        const std::string rows = start + "lit.bmp";
        windows = mappedSkin(lit, {rows, rows, rows},
                             {16 * windowPitch, 16 * windowPitch, 16 * windowPitch});

        glow = flatSkin(selfLit("glow", people.light));
        core = flatSkin(selfLit("core", mix(people.light, Ink{1, 1, 1}, 0.75f)));
    }

    static ModelSurface selfLit(std::string name, Ink colour) {
        const auto level = [](float value) { return static_cast<uint8_t>(value * 255); };
        return {
            .name = std::move(name),
            .colour = {level(colour.r), level(colour.g), level(colour.b)},
            .luminosity = 1,
            .diffuse = 0.1f,

        };
    }

    // A drive that burns astern: a housing, and a hot throat in it.
    void drive(Vector back, float radius, float length, int corners = 10) {
        const auto ring = [&](float part, float forward) {
            return circle(back + Vector{0, 0, forward}, radius * part, radius * part, corners,
                          turn / 20);
        };
        loft({ring(0.55f, length), ring(0.95f, length * 0.82f), ring(1, length * 0.4f),
              ring(1, length * 0.22f)},
             plates, Ends::open);
        loft({ring(1, length * 0.22f), ring(0.9f, length * 0.2f), ring(0.9f, length * 0.1f),
              ring(0.98f, 0)},
             works, Ends::open);
        face(ring(0.55f, length), works, back);
        const float depth = radius * 0.5f;
        throat(ring(0.98f, 0), ring(0.74f, depth * 0.3f), back, works);
        throat(ring(0.74f, depth * 0.3f), ring(0.5f, depth), back, glow);
        face(ring(0.5f, depth), core, back + Vector{0, 0, length});
    }

    // Rows of windows along a line, as seen from one side. The line is moved to where the image has
    // its rows.
    void windowRow(Vector from, Vector to, Vector side, int rows = 1) {
        const auto snap = [&](float& a, float& b) {
            const float shift = rows % 2 == 0 ? 0 : 0.5f;
            if (a == b) a = b = (std::round(a / windowPitch - shift) + shift) * windowPitch;
        };
        if (side.y == 0) snap(from.y, to.y);
        if (side.y != 0) snap(from.x, to.x);
        strip(from, to, side, windowPitch * static_cast<float>(rows), windows);
    }

    // Small boxes on a deck: the eye takes them for hatches, masts and turrets.
    void clutter(Vector low, Vector high, int count, float height) {
        for (int i = 0; i < count; i++) {
            const Vector at{low.x + random.below(high.x - low.x), low.y,
                            low.z + random.below(high.z - low.z)};
            const float up = (high.y - low.y) * (at.z - low.z) / (high.z - low.z);
            const Vector half{1 + random.below(2.2f), 0, 1.2f + random.below(3.2f)};
            const float tall = height * (0.5f + random.below(0.8f));
            block(at - half + Vector{0, up - 1, 0}, at + half + Vector{0, up + tall, 0},
                  random.below(1) < 0.5f ? works : plates, {0.4f, 0, 0.4f});
        }
    }

    Skin plates, works, windows, glow, core;
    const People& people;
    DecorRandom random;

private:
    // The inner side of a tube, seen from behind.
    void throat(const Ring& outer, const Ring& inner, Vector centre, const Skin& skin) {
        for (size_t i = 0; i < outer.size(); i++) {
            const size_t next = (i + 1) % outer.size();
            Vector away = outer[i] + outer[next] - centre * 2;
            face({outer[i], outer[next], inner[next], inner[i]}, skin,
                 outer[i] + away * 4 + Vector{0, 0, 50});
        }
    }
};

inline constexpr Vector fromRight{1, 0, 0}, fromLeft{-1, 0, 0}, fromAbove{0, 1, 0},
    fromBelow{0, -1, 0}, fromAhead{0, 0, 1};

}  // namespace make
