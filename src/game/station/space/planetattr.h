// Who lives on a planet, how far they have come and whom they follow. The code stands in the upper
// half of the body's class code, where a star has its color.
#pragma once

#include <string>

struct PlanetAttributes {
    int allegiance = 0, technology = 0, lifeforms = 0;  // 0 to 15 each
};

constexpr int planetAttrPack(int allegiance, int technology, int lifeforms) {
    return technology << 8 | allegiance << 4 | lifeforms;
}
constexpr PlanetAttributes planetAttrUnpack(int code) {
    return {code >> 4 & 15, code >> 8, code & 15};
}

// A value without a name has that of 0.
std::string planetLifeName(int value);
std::string planetTechnologyName(int value);
std::string planetAllegianceName(int value);

void planetPrintLifeNames();
void planetPrintTechNames();
void planetPrintLiegeNames();
