// What beams look like: the types of "phasrtex.dat", and the drawing of one beam.
//
// A beam is two crossed quads that turn about its axis and show the first column of a texture
// across their width. A second texture caps its ends; a third is a glow that grows at its front.
#pragma once

#include "engine3d/object.h"

#include <array>
#include <string>
#include <string_view>
#include <vector>

struct PhaserBeam;

struct PhaserTypeLine {
    struct Pictures {
        std::string color, alpha;  // both empty: no such texture
    };
    std::string name;
    std::array<Pictures, 3> textures;
};
std::vector<PhaserTypeLine> phaserParseTypes(std::string_view text);

struct PhaserType {
    explicit PhaserType(const PhaserTypeLine& line);

    std::string name;
    ObjectTree model;
    bool hasCaps = false, hasGlow = false;
};

void phaserDraw(const PhaserBeam& beam);
