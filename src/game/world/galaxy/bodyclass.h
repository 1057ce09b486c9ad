// The classes of stars, planets and moons, and the code by which a body names its own.
//
// A class code has the texture in bits 0 to 7, the class in 8 to 11 and a palette color from 16 on.
#pragma once

#include "game/world/objectfile.h"

#include <string>
#include <string_view>
#include <vector>

struct StarClass {
    std::string_view textureGroup;  // the object definition that draws it
    std::string_view name;
    std::vector<int> textures;  // by variant
    std::vector<int> colors;    // by variant, 15 bits; only stars have them
    int childSlots = 0;
    float diameter = 0;  // as the science station shows it
    float radius = 0;    // in the world
    float density = 0;
};

struct BodyClass {
    int color = 0, number = 0, texture = 0;
};

constexpr int bodyClassPack(int color, int number, int texture) {
    return static_cast<int>(unsigned(color) << 16) + number * 256 + texture;
}
constexpr BodyClass bodyClassUnpack(int code) { return {code >> 16, code >> 8 & 15, code & 255}; }

// 0 to 6 are stars, 7 is that of moons, 8 to 14 are planets, and 15 is empty.
const StarClass& starClassOf(int code);
inline float starClassGetDiameter(int code) { return starClassOf(code).diameter; }
inline float starClassGetBodyRadius(int code) { return starClassOf(code).radius; }
inline float starClassGetDensity(int code) { return starClassOf(code).density; }

constexpr int sunTextureCount = 8, bodyTextureCount = 26;
std::string bodyTextureName(int texture);

int bodyRandomClass(ObjectType type);                    // draws from the game's generator
const ObjectDefinition* bodyClassObjectNames(int code);  // null when there is no such definition
double bodyClassMass(ObjectType type, int code);         // 0 unless it is a sun, planet or moon
