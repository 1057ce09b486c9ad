#include "tools/art/hulls.h"

#include "tools/art/craft.h"
#include "tools/art/yard.h"
#include "tools/paint/plating.h"

namespace make {
namespace {

// A broad wedge with a forked bow, a bridge that stands up at the back, two drives.
void buildVarkesh(Yard& yard) {
    const auto wedge = [](float z, float w, float up, float down, float rim) {
        return Ring{{w, rim, z},        {w * 0.6f, up * 0.72f, z},  {w * 0.2f, up, z},
                    {-w * 0.2f, up, z}, {-w * 0.6f, up * 0.72f, z}, {-w, rim, z},
                    {-w, -rim, z},      {-w * 0.5f, -down, z},      {w * 0.5f, -down, z},
                    {w, -rim, z}};
    };
    yard.loft({wedge(74, 20, 6, 4.5f, 1.8f), wedge(58, 29, 8, 6, 2), wedge(18, 46, 12, 9, 2.4f),
               wedge(-26, 64, 15, 11, 2.8f), wedge(-60, 76, 17, 12, 3.2f),
               wedge(-70, 77, 15, 11, 3), wedge(-78, 70, 11, 8, 2)},
              yard.plates);
    yard.loft({deck(66, 4, 4, 10, 1), deck(30, 14, 7, 16.5f, 2.5f), deck(-18, 25, 10, 21, 3.5f),
               deck(-62, 33, 12, 23.5f, 4), deck(-70, 30, 12, 21, 4)},
              yard.plates);
    yard.loft({deck(14, 4, 15, 20, 1), deck(-10, 11, 18, 27, 2), deck(-56, 17, 20, 30, 3),
               deck(-62, 16, 20, 28, 3)},
              yard.plates);

    // The bridge leans forward over a broad neck.
    yard.loft({Ring{{-10, 26, -60}, {10, 26, -60}, {7, 26, -22}, {-7, 26, -22}},
               Ring{{-7.5f, 41, -60}, {7.5f, 41, -60}, {5, 41, -34}, {-5, 41, -34}}},
              yard.works);
    yard.loft({deck(-63, 9, 37, 44, 2), deck(-56, 15, 36, 47.5f, 3), deck(-40, 12, 37, 47, 3),
               deck(-29, 5, 39, 44, 1.5f)},
              yard.plates);
    yard.block({-3.5f, 46.5f, -58}, {3.5f, 51, -46}, yard.works, {1, 0, 2});

    yard.mirrored = true;
    yard.loft({Ring{{4, 4.5f, 66}, {19, 3, 66}, {20, -2.5f, 66}, {5, -4, 66}},
               Ring{{5, 3.6f, 84}, {14.5f, 2.6f, 84}, {15, -2, 84}, {6, -3, 84}},
               Ring{{6.5f, 2, 112}, {9.5f, 1.4f, 112}, {9.5f, -1, 112}, {6.5f, -1.4f, 112}},
               Ring{{7.2f, 0.5f, 126}, {7.6f, 0.5f, 126}, {7.6f, 0.2f, 126}, {7.2f, 0.2f, 126}}},
              yard.plates);
    yard.block({9, 46, -58}, {9.7f, 58, -57.3f}, yard.works, {0.2f, 0, 0.2f});
    yard.block({5, -17, -52}, {14, -9, 20}, yard.plates, {-2, 0, -6});
    yard.drive({42, 1, -104}, 14, 66, 12);
    yard.drive({64, 0, -84}, 5, 26, 8);

    // Lights follow the rim of the wedge and the steps of its decks.
    yard.windowRow({30, 0, 70}, {82, 0, -59}, fromRight, 2);
    yard.windowRow({25, 1, 108}, {25, 1, 76}, fromRight);
    yard.windowRow({40, 12.5f, 28}, {40, 12.5f, 4}, fromRight);
    yard.windowRow({40, 18, -4}, {40, 18, -60}, fromRight, 2);
    yard.windowRow({40, 25, -8}, {40, 25, -56}, fromRight, 2);
    yard.windowRow({40, 42, -32}, {40, 42, -58}, fromRight, 2);
    yard.windowRow({0, 42, 10}, {3, 42, 10}, fromAhead, 2);
    yard.clutter({40, 13.5f, -60}, {56, 12, -20}, 6, 3);
    yard.clutter({3, 21, -50}, {14, 23, -16}, 3, 4);
    yard.clutter({26, 10, 2}, {34, 11, 20}, 2, 2);
}

// A needle through a ring.
void buildAllumbrine(Yard& yard) {
    const auto spindle = [](float z, float r) {
        return circle({0, 0, z}, r, r * 0.9f, 12, turn / 24);
    };
    yard.loft({spindle(138, 0.4f), spindle(112, 2.4f), spindle(86, 4.8f), spindle(82, 6.4f),
               spindle(50, 9.4f), spindle(46, 7.6f), spindle(26, 8.8f), spindle(22, 13),
               spindle(-34, 14), spindle(-40, 10)},
              yard.plates, Modeller::Ends::open);
    yard.loft({spindle(-40, 10), spindle(-66, 8), spindle(-68, 11)}, yard.works,
              Modeller::Ends::open);
    yard.loft({spindle(-68, 11), spindle(-84, 10)}, yard.plates);
    yard.drive({0, 0, -104}, 9, 24, 12);

    // The ring: a band with a lit inner face, held by three arms.
    constexpr int parts = 36;
    constexpr float inner = 56, outer = 63, front = 4, back = -14;
    const auto around = [](float angle, float radius, float z) {
        return Vector{std::cos(angle) * radius, std::sin(angle) * radius, z};
    };
    for (int i = 0; i < parts; i++) {
        const float a = turn * static_cast<float>(i) / parts,
                    b = turn * static_cast<float>(i + 1) / parts;
        const bool gate = i % 12 == 2;
        const float thick = gate ? 3.5f : 0;
        const auto section = [&](float angle) {
            return Ring{around(angle, inner, front - 2),
                        around(angle, inner + 2, front + thick),
                        around(angle, outer + thick, front + thick - 3),
                        around(angle, outer + thick, back + 4),
                        around(angle, inner + 3, back),
                        around(angle, inner, back + 3)};
        };
        yard.loft({section(a), section(b)}, gate ? yard.works : yard.plates,
                  gate ? Modeller::Ends::closed : Modeller::Ends::open);
        const auto band = [&](float radius, float z, float width, const Skin& skin, float side) {
            const Vector half{0, 0, width / 2}, from = around(a, radius, z),
                                                to = around(b, radius, z);
            yard.face({from - half, to - half, to + half, from + half}, skin, (from + to) * side);
        };
        band(inner - 0.3f, -5, 2.4f, yard.glow, 1);
        if (!gate) band(outer + 0.3f, -3.75f, 2 * windowPitch, yard.windows, 0.25f);
    }
    for (int i = 0; i < 3; i++) {
        const float angle = turn * (static_cast<float>(i) / 3 + 2.5f / parts);
        const Vector side = around(angle + turn / 4, 1, 0);
        const auto section = [&](float radius, float width, float z, float length) {
            const Vector c = around(angle, radius, z);
            const Vector along{0, 0, length};
            return Ring{c - side * width - along, c + side * width - along,
                        c + side * width + along, c - side * width + along};
        };
        yard.loft({section(9, 3.4f, -8, 20), section(22, 1.7f, -6, 10), section(48, 1.4f, -5, 6),
                   section(57, 3, -5, 7)},
                  yard.plates);
    }
    yard.mirrored = true;
    yard.windowRow({20, 0, 20}, {20, 0, -32}, fromRight, 2);
    yard.windowRow({20, 0, 80}, {20, 0, 52}, fromRight, 1);
    yard.windowRow({3, 20, 80}, {3, 20, 52}, fromAbove, 1);
    yard.windowRow({3, -20, 20}, {3, -20, -30}, fromBelow, 1);
    // Fins at the needle's end.
    yard.loft({Ring{{8, -1, -62}, {8, 1, -62}, {8, 1, -92}, {8, -1, -92}},
               Ring{{30, -0.5f, -92}, {30, 0.5f, -92}, {30, 0.5f, -106}, {30, -0.5f, -106}}},
              yard.plates);
    yard.strip({40, 0, -93.5f}, {40, 0, -104}, fromRight, 0.9f, yard.glow);
}

// Wings of overlapping segments, swept back like a gliding bird's.
void buildNolvari(Yard& yard) {
    const auto body = [](float z, float w, float up, float down, float y) {
        return Ring{{w, y, z},
                    {w * 0.7f, y + up * 0.7f, z},
                    {w * 0.2f, y + up, z},
                    {-w * 0.2f, y + up, z},
                    {-w * 0.7f, y + up * 0.7f, z},
                    {-w, y, z},
                    {-w * 0.6f, y - down, z},
                    {w * 0.6f, y - down, z}};
    };
    yard.loft({body(96, 1, 1, 1, -5), body(84, 5, 4, 3, -4), body(58, 9.5f, 8, 5, -2),
               body(40, 10.5f, 10, 6, 0), body(36, 13, 12, 7, 0), body(-8, 17, 14, 9, 2),
               body(-46, 14, 12, 8, 3), body(-50, 11, 9, 6, 3), body(-74, 8, 7, 5, 4)},
              yard.plates);
    yard.loft({body(30, 3, 14, 2, 3), body(14, 6, 18, 2, 4), body(-24, 6, 19, 2, 4),
               body(-40, 3, 13, 2, 4)},
              yard.works);
    yard.mirrored = true;
    struct Feather {
        float in, out, frontIn, frontOut, backIn, backOut, y, rise;
    };
    constexpr Feather feathers[] = {{14, 35, 34, 20, -44, -46, 1, 3},
                                    {31, 53, 25, 4, -52, -60, 6.5f, 3.5f},
                                    {49, 70, 8, -14, -64, -76, 12.5f, 5},
                                    {66, 85, -12, -38, -78, -94, 20, 7},
                                    {81, 98, -36, -70, -94, -114, 29.5f, 10}};
    for (const Feather& f : feathers) {
        const float thick = 5.4f - f.in * 0.04f;
        const auto section = [&](float x, float front, float back, float y, float height) {
            const float length = front - back;
            return Ring{{x, y, front},
                        {x, y + height, front - length * 0.28f},
                        {x, y + height * 0.6f, back + length * 0.2f},
                        {x, y, back},
                        {x, y - height * 0.6f, front - length * 0.4f}};
        };
        yard.loft({section(f.in, f.frontIn, f.backIn, f.y, thick),
                   section(f.out, f.frontOut, f.backOut, f.y + f.rise, thick * 0.7f)},
                  yard.plates);
    }
    // Each segment shines along the edge that lies under the next, and has a row of cabins.
    for (const Feather& f : feathers) {
        const float front = (f.frontIn + f.frontOut) / 2, back = (f.backIn + f.backOut) / 2;
        yard.strip({f.out - 5.6f, 90, f.frontOut - 8}, {f.out - 5.6f, 90, f.backOut + 7}, fromAbove,
                   1.1f, yard.glow);
        yard.windowRow({f.in + 5, 90, front - 16}, {f.in + 5, 90, back + 22}, fromAbove, 1);
    }
    yard.windowRow({24, 9, 34}, {24, 9, -40}, fromRight, 1);
    yard.windowRow({20, 1, 80}, {20, 1, 42}, fromRight, 1);
    yard.windowRow({14, 18, 14}, {14, 18, -24}, fromRight, 2);
    yard.drive({11, 4, -90}, 6.5f, 44, 10);
    yard.drive({27, 4, -68}, 4.5f, 28, 8);
    yard.clutter({6, 14, -40}, {11, 12, 20}, 4, 2.5f);
}

// Blocks on blocks, and none in the middle.
void buildDask(Yard& yard) {
    const auto box = [&](Vector low, Vector high, const Skin& skin, float bevel = 1.6f) {
        const float x = bevel, y = bevel;
        const auto ring = [&](float z, float inset) {
            const float l = low.x + inset, r = high.x - inset, b = low.y + inset,
                        t = high.y - inset;
            return Ring{{l + x, b, z}, {r - x, b, z}, {r, b + y, z}, {r, t - y, z},
                        {r - x, t, z}, {l + x, t, z}, {l, t - y, z}, {l, b + y, z}};
        };
        yard.loft({ring(low.z, bevel), ring(low.z + bevel, 0), ring(high.z - bevel, 0),
                   ring(high.z, bevel)},
                  skin);
    };
    box({-26, -12, -74}, {14, 10, 58}, yard.plates);
    box({-20, -8, 52}, {4, 6, 92}, yard.plates);
    box({-14, -4, 88}, {-2, 3, 108}, yard.works, 1);
    box({10, -20, -58}, {44, 2, 12}, yard.plates);
    box({40, -15, -46}, {56, -4, -6}, yard.works);
    box({-16, 8, -66}, {22, 26, 4}, yard.plates);
    box({2, 24, -60}, {26, 40, -22}, yard.plates);
    box({5, 38, -57}, {25, 56, -35}, yard.works);
    box({3, 53, -59}, {27, 62, -33}, yard.plates);
    box({-40, -4, -40}, {-24, 8, 24}, yard.works);
    box({-46, -9, -30}, {-38, 4, 8}, yard.plates);
    box({-18, -26, -36}, {4, -10, 30}, yard.works);
    box({16, 0, 10}, {24, 10, 30}, yard.works, 1);
    box({-24, 8, 20}, {-8, 15, 44}, yard.works, 1);
    yard.block({20, 61, -50}, {21.2f, 80, -48.8f}, yard.works, {0.3f, 0, 0.3f});

    yard.drive({-14, -1, -92}, 9, 24, 8);
    yard.drive({5, -1, -92}, 9, 24, 8);
    yard.drive({27, -9, -76}, 9, 24, 8);
    yard.drive({-35, 2, -50}, 5, 14, 8);

    const auto rows = [&](Vector side, float y, float from, float to, int count) {
        yard.windowRow({side.x * 70, y, from}, {side.x * 70, y, to}, side, count);
    };
    rows(fromLeft, 6.5f, -70, -44, 2);
    rows(fromLeft, -6, 28, 54, 2);
    rows(fromLeft, 21, -62, 0, 2);
    rows(fromLeft, 14, -62, 0, 1);
    rows(fromLeft, 35, -56, -26, 2);
    rows(fromLeft, 0, 60, 88, 1);
    rows(fromRight, 6, 32, 54, 2);
    rows(fromRight, -4, 16, 54, 1);
    rows(fromRight, -1.5f, -54, 8, 1);
    rows(fromRight, -17, -54, 8, 1);
    rows(fromRight, 21, -62, 0, 2);
    rows(fromRight, 14, -62, 0, 1);
    rows(fromRight, 35, -56, -26, 3);
    rows(fromRight, 0, 62, 88, 1);
    yard.windowRow({5, 57.5f, 10}, {25, 57.5f, 10}, fromAhead, 2);
    yard.windowRow({-12, 20, 40}, {20, 20, 40}, fromAhead, 2);
    yard.windowRow({5, 47, 10}, {25, 47, 10}, fromAhead, 2);
    yard.windowRow({-24, -6, 70}, {12, -6, 70}, fromAhead, 1);
    yard.windowRow({-18, 1, 100}, {2, 1, 100}, fromAhead, 1);
    yard.windowRow({26, -6, 40}, {42, -6, 40}, fromAhead, 2);
    yard.windowRow({5, 33, 0}, {24, 33, 0}, fromAhead, 1);
    yard.strip({-23, 20, 49}, {11, 20, 49}, fromAbove, 1.6f, yard.glow);
    yard.strip({5, 70, -57}, {5, 70, -35}, fromAbove, 1.2f, yard.glow);
    yard.clutter({-22, 10, 6}, {10, 10, 46}, 6, 4);
    yard.clutter({26, 2, -54}, {40, 2, 8}, 4, 4);
    yard.clutter({-12, 26, -60}, {-2, 26, 0}, 3, 4);
    yard.clutter({-18, 6, 60}, {2, 6, 86}, 3, 2);
}

// Long facets, like a cut stone, and smaller stones grown beside it.
void buildCrysand(Yard& yard) {
    const auto cut = [&](Vector tail, Vector tip, float radius, int sides, float start) {
        const Vector along = tip - tail;
        const auto ring = [&](float at, float part, float lean) {
            Ring points;
            for (int i = 0; i < sides; i++) {
                const float angle =
                    start + turn * static_cast<float>(i) / static_cast<float>(sides);
                const float own = 1 - 0.16f * static_cast<float>((i * 5 + sides) % 3);
                const float r = radius * part * own;
                // The end is cut aslant, so that each facet has a length of its own.
                const float cutAt = at + lean * std::sin(angle * 2 + start);
                points.push_back(tail + along * cutAt +
                                 Vector{std::cos(angle) * r, std::sin(angle) * r * 0.78f, 0});
            }
            return points;
        };
        yard.loft({ring(0, 0.42f, 0), ring(0.09f, 0.94f, 0.02f), ring(0.36f, 1, 0),
                   ring(0.64f, 0.95f, 0.07f), ring(0.9f, 0.3f, 0.03f), ring(1, 0.01f, 0)},
                  yard.plates);
    };
    cut({0, 0, -92}, {0, 4, 126}, 28, 9, 0.17f);
    yard.mirrored = true;
    cut({25, -6, -98}, {39, -8, 52}, 13.5f, 7, 0.5f);
    cut({15, 16, -90}, {24, 30, 24}, 10, 6, 0.1f);
    cut({43, -2, -86}, {66, 2, 4}, 8, 6, 0.8f);
    cut({12, -16, -82}, {16, -30, 34}, 9, 6, 0.3f);
    // Light gathers in the clefts between the stones.
    yard.strip({12, 60, 44}, {12, 60, 8}, fromAbove, 1.4f, yard.glow);
    yard.strip({3, 60, -20}, {3, 60, -78}, fromAbove, 1.2f, yard.glow);
    yard.strip({8, -60, 44}, {8, -60, 20}, fromBelow, 1.4f, yard.glow);
    yard.windowRow({50, 3, 92}, {50, 3, 50}, fromRight, 1);
    yard.windowRow({50, 9, 60}, {50, 9, 30}, fromRight, 1);
    yard.windowRow({60, -8, 24}, {60, -8, -10}, fromRight, 1);
    yard.windowRow({80, 0, -14}, {80, 0, -60}, fromRight, 1);
    yard.windowRow({6, 60, 66}, {6, 60, 20}, fromAbove, 1);
    yard.drive({9, 0, -106}, 6.5f, 28, 6);
    yard.drive({25, -6, -108}, 5.5f, 24, 6);
    yard.drive({43, -2, -95}, 3.5f, 20, 6);
}

// A crescent whose horns point ahead and end in hooks.
void buildMorivanth(Yard& yard) {
    constexpr int parts = 15;
    const auto section = [](float angle, float width, float thick, float radius, float y) {
        const float s = std::sin(angle), c = -std::cos(angle);
        const auto at = [&](float out, float up) {
            return Vector{s * (radius + out), y + up, c * (radius + out) * 1.15f - 4};
        };
        return Ring{
            at(width, 0),  at(width * 0.35f, thick),         at(-width * 0.4f, thick * 0.85f),
            at(-width, 0), at(-width * 0.3f, -thick * 0.8f), at(width * 0.4f, -thick * 0.7f)};
    };
    yard.mirrored = true;
    std::vector<Ring> horn;
    for (int i = 0; i <= parts; i++) {
        const float t = static_cast<float>(i) / parts;
        const float taper = std::sqrt(1 - t * 0.97f);
        const float lift = 10 * t * t + 14 * std::pow(t, 12.0f);
        horn.push_back(section(t * 2.62f, 21 * taper, 9.5f * taper, 74 - 14 * t * t, lift));
    }
    yard.loft(horn, yard.plates);
    // Hooks: thorns on the outer edge, each bent ahead.
    constexpr std::array<float, 2> thorns[] = {{0.62f, 32}, {1.2f, 28}, {1.75f, 22}};
    for (const auto& place : thorns) {
        const float angle = place[0], size = place[1];
        const float s = std::sin(angle), c = -std::cos(angle);
        const auto thorn = [&](float out, float ahead, float width, float y) {
            const Vector p{s * (84 + out - 17 * angle * angle / 8), y,
                           c * (84 + out) * 1.15f - 4 + ahead};
            const Vector side{-c * width, 0, s * width};
            return Ring{p - side, p + Vector{0, width * 0.5f, 0}, p + side,
                        p - Vector{0, width * 0.5f, 0}};
        };
        yard.loft(
            {thorn(-6, 0, 8, 2), thorn(size * 0.45f, size * 0.1f, 5, 4),
             thorn(size * 0.8f, size * 0.5f, 3, 6), thorn(size * 0.82f, size * 1.15f, 0.2f, 7)},
            yard.plates);
    }
    for (size_t i = 1; i < 12; i++) {
        const Ring &a = horn[i], &b = horn[i + 1];
        const Vector above{0, 30, 0};
        yard.strip((a[1] + a[2]) * 0.5f + above, (b[1] + b[2]) * 0.5f + above, fromAbove, 1.4f,
                   i % 2 ? yard.glow : yard.windows);
        // The inner rim is lined with cabins.
        const auto rim = [&](const Vector& p, float up) {
            return Vector{p.x * 0.995f, p.y + up, (p.z + 4) * 0.995f - 4};
        };
        yard.face({rim(a[3], -0.75f), rim(b[3], -0.75f), rim(b[3], 0.75f), rim(a[3], 0.75f)},
                  yard.windows, a[3] * 1.2f);
    }
    yard.mirrored = false;
    // The heart, where the horns meet.
    const auto heart = [](float z, float w, float h, float y) {
        return circle({0, y, z}, w, h, 10, turn / 20);
    };
    yard.loft({heart(-30, 1, 1, 6), heart(-44, 10, 7, 5), heart(-64, 19, 14, 4),
               heart(-88, 22, 17, 3), heart(-108, 16, 13, 2), heart(-116, 10, 8, 2)},
              yard.plates);
    yard.loft({heart(-58, 2, 2, 16), heart(-74, 6, 6, 19), heart(-94, 6, 7, 20),
               heart(-116, 2, 3, 29), heart(-128, 0.2f, 0.2f, 42)},
              yard.plates);
    yard.mirrored = true;
    yard.windowRow({26, 4, -64}, {26, 4, -46}, fromRight, 2);
    yard.windowRow({9, 50, -62}, {9, 50, -90}, fromAbove, 1);
    yard.strip({3, 40, -36}, {8, 40, -46}, fromAbove, 1.2f, yard.glow);
    yard.drive({11, 1, -126}, 6, 26, 10);
    yard.drive({33, 0, -106}, 4.5f, 24, 8);
    yard.clutter({24, 7, -90}, {40, 7, -76}, 3, 3);
}

struct Design {
    char letter;
    Vector size;  // what one image covers
    void (*build)(Yard&);
    bool symmetric;
    int smallestPlate;
};

constexpr Design designs[] = {
    {'v', {170, 128, 240}, buildVarkesh, true, 9},
    {'a', {150, 150, 260}, buildAllumbrine, true, 14},
    {'n', {210, 128, 220}, buildNolvari, true, 10},
    {'d', {130, 130, 220}, buildDask, false, 8},
    {'c', {140, 100, 240}, buildCrysand, true, 22},
    {'m', {220, 128, 250}, buildMorivanth, true, 12},
};

// Stripes and marks in the people's colour, where a crew would paint them.
void paintMarks(Canvas& top, const People& people) {
    const float middle = static_cast<float>(top.width) / 2;
    top.paint(top.all(), [&](float x, float y) {
        const float away = std::abs(x - middle);
        const float band = std::abs(away - 15) - 1.6f;
        const bool there = (y > 60 && y < 108) || (y > 150 && y < 164);
        const float worn = 0.55f + 0.45f * smooth(0.3f, 0.5f, noise(x / 2, y / 3, 99, 2));
        return faded(dim(people.light, 0.8f), there ? cover(band) * worn : 0);
    });
}

}  // namespace

const People& peopleOf(char letter) { return *std::ranges::find(peoples, letter, &People::letter); }

static Photos paintHullImages(const People& people) {
    const Design& design = *std::ranges::find(designs, people.letter, &Design::letter);
    const auto seed = static_cast<uint32_t>(people.letter);
    const std::string start(1, people.letter);
    const PlatingStyle style{
        .seed = seed, .smallest = design.smallestPlate, .mirrored = design.symmetric};
    PlatingStyle beside = style, fine = style;
    beside.seed += 50, beside.mirrored = false;
    fine.seed += 90, fine.mirrored = false, fine.smallest = 5, fine.contrast = 0.3f;

    Canvas top = paintPlates(256, 256, people, style);
    paintMarks(top, people);
    Canvas works = paintPlates(128, 128, people, fine);
    for (Ink& pixel : works.pixels) pixel = dim(pixel, 0.62f);

    return {{start + "top.bmp", toPhoto(top)},
            {start + "side.bmp", toPhoto(paintPlates(256, 128, people, beside))},
            {start + "end.bmp", toPhoto(paintPlates(128, 128, people, beside))},
            {start + "works.bmp", toPhoto(works)},
            {start + "lit.bmp", toPhoto(paintWindows(128, people, seed))}};
}

Hull makeHull(const People& people) {
    const Design& design = *std::ranges::find(designs, people.letter, &Design::letter);
    Yard yard(people, design.size);
    design.build(yard);
    return {std::move(yard.model), paintHullImages(people)};
}

Hull makeHull(const People& people, std::string_view model) {
    auto craft = makeCraft(people, model);
    return craft ? Hull{std::move(*craft), paintHullImages(people)} : makeHull(people);
}

}  // namespace make
