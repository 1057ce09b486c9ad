#include "game/world/galaxy/bodyclass.h"

#include "base/random.h"
#include "base/text.h"
#include "Wbx/color.h"

namespace {

constexpr int starClasses = 7, moonClass = 7, firstPlanetClass = 8, planetClasses = 7;
constexpr int beltClasses = 5;

const std::array<StarClass, 16>& classes() {
    static const std::vector<int> giants{0, 1, 2, 3, 4}, ice{8, 10, 11, 16, 20, 22, 24};
    static const std::vector<int> giantColors{0x1F, 0x3DFF, 0x7FFF, 0x7DE0, 0x7C00};
    // clang-format off
    static const std::array<StarClass, 16> table{{
        {"pl20", "Supergiant",       giants, giantColors, 16, 500000000, 20000, 100},
        {"pl20", "Large Giant",      giants, giantColors, 16, 200000000, 20000, 75},
        {"pl15", "Giant",            giants, giantColors, 16, 100000000, 15000, 60},
        {"pl10", "Subgiant",         giants, giantColors, 16, 5000000,   10000, 50},
        {"pl10", "Main Sequence",    {0, 1, 2, 5, 6, 3, 4},
            {0x1F, 0x3DFF, 0x7FFF, 0x7FEF, 0x7FE0, 0x7DE0, 0x7C00}, 14, 1500000, 10000, 40},
        {"pl9",  "Dwarf",            {6, 3, 4}, {0x7FE0, 0x7DE0, 0x7C00}, 2, 200000, 9000, 1000},
        {"pl5",  "White Dwarf",      {7}, {0x7FFF},                    2, 5000,   5000,  1000},
        {"pl2",  "Ice Rock",         ice, {},                          0, 2000,   2000,  2},
        {"pl2",  "Ice Rock",         ice, {},                          0, 2000,   2000,  2},
        {"pl3",  "Rock",             {10, 11, 14, 16, 20, 22, 24}, {}, 0, 3000,   3000,  3},
        {"pl8",  "Terrestrial",      {13, 15, 19, 23, 25}, {},         2, 13000,  8000,  5},
        {"pl9",  "Small Gas Giant",  {8, 12, 18, 21}, {},              3, 40000,  9000,  1.5f},
        {"pl10", "Medium Gas Giant", {8, 12, 17, 18}, {},              4, 80000,  10000, 1.5f},
        {"pl15", "Large Gas Giant",  {8, 9, 12, 17}, {},               5, 125000, 15000, 1},
        {"pl20", "Huge Gas Giant",   {8, 9, 12, 17}, {},               5, 250000, 20000, 1},
        {},
    }};
    // clang-format on
    return table;
}

struct Masses {
    double sun, planet, moon;
};
constexpr Masses masses[16] = {
    {1.991e22, 2e22, 1e15}, {1.991e23, 4e22, 5e15}, {1.991e24, 6e22, 1e16}, {1.991e25, 8e22, 5e16},
    {1.991e26, 1e23, 1e17}, {1.991e27, 3e23, 5e17}, {1.991e28, 5e23, 1e18}, {1.991e29, 7e23, 5e18},
    {1.991e30, 9e23, 1e19}, {1.991e32, 2e24, 5e19}, {1.991e34, 4e24, 1e20}, {1.991e36, 5e24, 5e20},
    {1.991e38, 8e24, 1e21}, {1.991e40, 1e25, 5e21}, {1.991e42, 3e25, 1e22}, {1.991e44, 5e25, 5e22},
};

int randomVariantOf(int number) {
    const StarClass& kind = classes()[static_cast<size_t>(number)];
    const size_t variant = static_cast<size_t>(randNext()) % kind.textures.size();
    const int color = kind.colors.empty() ? 0 : colorRgb15ToIndex(kind.colors[variant]);
    return bodyClassPack(color, number, kind.textures[variant]);
}

}  // namespace

const StarClass& starClassOf(int code) {
    return classes()[static_cast<size_t>(bodyClassUnpack(code).number)];
}

std::string bodyTextureName(int texture) {
    return texture < sunTextureCount ? textFormat("sun%d", texture + 1)
                                     : textFormat("pltxt%d", texture - sunTextureCount + 1);
}

int bodyRandomClass(ObjectType type) {
    switch (type) {
        case ObjectType::sun:
            return randomVariantOf(randNext() % starClasses);
        case ObjectType::planet:
            return randomVariantOf(randNext() % planetClasses + firstPlanetClass);
        case ObjectType::moon:
            randNext();
            return randomVariantOf(moonClass);
        case ObjectType::belt:
            return bodyClassPack(0, randNext() % beltClasses, 0);
        default:
            return 0;
    }
}

const ObjectDefinition* bodyClassObjectNames(int code) {
    return objmgrFindDefinitionByName(starClassOf(code).textureGroup);
}

double bodyClassMass(ObjectType type, int code) {
    const Masses& row = masses[bodyClassUnpack(code).number];
    switch (type) {
        case ObjectType::sun:
            return row.sun;
        case ObjectType::planet:
            return row.planet;
        case ObjectType::moon:
            return row.moon;
        default:
            return 0;
    }
}
