#include "tools/art/craft.h"

#include "tools/art/yard.h"

namespace make {
namespace {

// A circle that lies flat, for what stands upright.
Ring level(float y, float radius, int corners, Vector centre = {}) {
    Ring ring = circle({}, radius, radius, corners, turn / 2 / static_cast<float>(corners));
    for (Vector& p : ring) p = centre + Vector{p.x, y, p.y};
    return ring;
}

// The cruiser's wedge with all but the drives and a seat taken away.
void buildFighter(Yard& yard) {
    const auto body = [](float z, float w, float up, float down) {
        return Ring{{w, 0, z},  {w * 0.45f, up, z},    {-w * 0.45f, up, z},
                    {-w, 0, z}, {-w * 0.5f, -down, z}, {w * 0.5f, -down, z}};
    };
    yard.loft({body(98, 3, 1, 1), body(50, 13, 8, 6), body(0, 20, 13, 9), body(-52, 22, 14, 10),
               body(-64, 17, 9, 7)},
              yard.plates);
    yard.loft({deck(48, 3, 7, 8.5f, 1), deck(26, 7, 9, 18, 3), deck(8, 8, 11, 20, 3.5f)},
              yard.glow);
    yard.loft({deck(8, 8.5f, 11, 20.5f, 3.5f), deck(-44, 7, 12, 16, 3)}, yard.works);
    yard.mirrored = true;
    const auto wing = [](float x, float front, float back, float y, float thick) {
        return Ring{
            {x, y, front}, {x, y + thick, back + 14}, {x, y, back}, {x, y - thick, back + 14}};
    };
    yard.loft({wing(14, 40, -58, 0, 6), wing(46, -12, -62, -2, 4), wing(70, -42, -66, -7, 2)},
              yard.plates);
    yard.loft({Ring{{25, 10, -24}, {27, 10, -60}, {23, 10, -60}},
               Ring{{35, 38, -58}, {36, 38, -74}, {34, 38, -74}}},
              yard.plates);
    yard.block({67, -9.5f, -62}, {72, -4.5f, -6}, yard.works, {1, 0, 1});
    yard.strip({34, 40, -2}, {60, 40, -38}, fromAbove, 3, yard.glow);
    yard.drive({25, 1, -80}, 12, 62, 8);
}

// A cut stone at the head of a long keel, which carries the cargo in two rows of crystals.
void buildFreighter(Yard& yard) {
    const auto facets = [](Vector at, float radius) {
        return circle(at, radius, radius * 0.85f, 6);
    };
    yard.loft({facets({0, 2, 124}, 0.5f), facets({0, 2, 106}, 13), facets({0, 1, 82}, 19),
               facets({0, 0, 66}, 17), facets({0, 0, 58}, 8)},
              yard.plates);
    yard.loft({facets({0, 0, 60}, 8), facets({0, 0, -76}, 8)}, yard.works, Modeller::Ends::open);
    yard.loft({facets({0, 0, -70}, 8), facets({0, 0, -80}, 24), facets({0, 0, -100}, 26),
               facets({0, 0, -108}, 18)},
              yard.plates);
    yard.loft({Ring{{-3, 18, -78}, {3, 18, -78}, {3, 18, -104}, {-3, 18, -104}},
               Ring{{-1, 42, -98}, {1, 42, -98}, {1, 42, -108}, {-1, 42, -108}}},
              yard.plates);
    yard.mirrored = true;
    for (const float z : {34.0f, -6.0f, -46.0f}) {
        for (const float y : {-14.0f, 14.0f}) {
            const auto hold = [&](float along, float radius) {
                return facets({20, y, z + along}, radius);
            };
            yard.loft({hold(19, 6), hold(13, 15), hold(1, 15)}, yard.plates);
            yard.loft({hold(1, 14), hold(-1, 14)}, yard.glow, Modeller::Ends::open);
            yard.loft({hold(-1, 15), hold(-13, 15), hold(-19, 6)}, yard.plates);
        }
        yard.block({4, -9, z - 4}, {14, 9, z + 4}, yard.works);
    }
    yard.windowRow({40, 6, 102}, {40, 6, 68}, fromRight, 2);
    yard.windowRow({40, 6, -82}, {40, 6, -99}, fromRight, 2);
    yard.drive({14, 0, -122}, 9, 22, 6);
}

// A stack of decks on a spindle, and four wedges as docks.
void buildBase(Yard& yard) {
    constexpr int corners = 12;
    const auto stack = [&](std::initializer_list<std::array<float, 2>> profile, const Skin& skin) {
        std::vector<Ring> rings;
        for (const auto& [y, radius] : profile) rings.push_back(level(y, radius, corners));
        yard.loft(rings, skin, Modeller::Ends::open);
    };
    stack({{148, 0.1f}, {104, 1.6f}, {100, 9}, {90, 24}, {86, 25}}, yard.plates);
    stack({{86, 25}, {80, 25}}, yard.windows);
    stack({{80, 25}, {72, 13}}, yard.plates);
    stack({{72, 13}, {40, 17}}, yard.works);
    stack({{40, 17}, {36, 42}, {30, 46}}, yard.plates);
    stack({{30, 46}, {24, 46}}, yard.windows);
    stack({{24, 46}, {20, 50}, {10, 76}, {4.5f, 80}}, yard.plates);
    stack({{4.5f, 80}, {-4.5f, 80}}, yard.windows);
    stack({{-4.5f, 80}, {-12, 74}, {-24, 36}}, yard.plates);
    stack({{-24, 36}, {-27, 35}}, yard.glow);
    stack({{-27, 35}, {-38, 18}, {-66, 14}}, yard.works);
    stack({{-66, 14}, {-72, 26}, {-84, 26}}, yard.plates);
    stack({{-84, 26}, {-88, 24}}, yard.glow);
    stack({{-88, 24}, {-104, 8}, {-136, 0.1f}}, yard.plates);
    for (int i = 0; i < 4; i++) {
        const float angle = turn * static_cast<float>(i) / 4;
        const auto turned = [&](std::vector<Ring> rings) {
            const float c = std::round(std::cos(angle)), s = std::round(std::sin(angle));
            for (Ring& ring : rings)
                for (Vector& p : ring) p = {p.x * c + p.z * s, p.y, p.z * c - p.x * s};
            return rings;
        };
        yard.loft(turned({deck(70, 9, -6, 7, 2), deck(104, 7, -5, 5, 2)}), yard.works);
        yard.loft(turned({deck(100, 10, -7, 8, 3), deck(112, 30, -8, 9, 7), deck(132, 34, -7, 7, 7),
                          deck(146, 22, -3, 2, 4)}),
                  yard.plates);
        yard.loft(turned({deck(112, 8, 8, 18, 2), deck(128, 6, 6, 15, 2)}), yard.works);
        yard.loft(turned({deck(146, 16, -2, 1, 1), deck(146.6f, 16, -2, 1, 1)}), yard.glow);
        yard.loft(turned({deck(74, 1, 6, 8, 0), deck(100, 1, 4, 6.4f, 0)}), yard.glow);
    }
    yard.mirrored = true;
    yard.clutter({30, 17, -40}, {46, 17, 40}, 7, 4);
}

void buildProbe(Yard& yard) {
    const auto ring = [](float z, float radius) { return circle({0, 0, z}, radius, radius, 8); };
    yard.loft({ring(30, 0.5f), ring(24, 4), ring(20, 5)}, yard.glow, Modeller::Ends::open);
    yard.loft({ring(20, 5), ring(14, 7), ring(-12, 7), ring(-16, 5)}, yard.plates);
    yard.drive({0, 0, -26}, 5.5f, 14, 8);
    yard.mirrored = true;
    yard.block({6, -0.5f, -12}, {25, 0.5f, 0}, yard.works);
}

// A column of light between two caps, in a cage of rods.
void buildCore(Yard& yard) {
    constexpr int corners = 8;
    for (const float side : {-1.0f, 1.0f}) {
        yard.loft({level(side * 22, 14, corners), level(side * 25, 17, corners),
                   level(side * 33, 16, corners), level(side * 39, 7, corners)},
                  yard.plates);
        yard.loft({level(side * 22, 8, corners), level(side * 9, 11, corners)}, yard.glow,
                  Modeller::Ends::open);
    }
    yard.loft({level(-9, 11, corners), level(9, 11, corners)}, yard.core, Modeller::Ends::open);
    for (const Vector& rod : level(0, 14.5f, 4))
        yard.loft({level(-24, 1.8f, 4, rod), level(24, 1.8f, 4, rod)}, yard.works,
                  Modeller::Ends::open);
}

struct Design {
    std::string_view name;
    Vector size;  // what one image covers
    void (*build)(Yard&);
};

constexpr Design designs[] = {
    {"vfig", {420, 320, 420}, buildFighter}, {"cfre", {140, 100, 240}, buildFreighter},
    {"vbas", {150, 110, 150}, buildBase},    {"probe", {160, 120, 160}, buildProbe},
    {"core", {160, 120, 160}, buildCore},
};

}  // namespace

std::optional<Model> makeCraft(const People& people, std::string_view name) {
    const auto design = std::ranges::find(designs, name, &Design::name);
    if (design == std::end(designs)) return std::nullopt;
    Yard yard(people, design->size);
    design->build(yard);
    return std::move(yard.model);
}

}  // namespace make
