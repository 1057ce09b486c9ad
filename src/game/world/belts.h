// Asteroid belts: tracks of rocks that circle a body.
//
// No rock is stored: each frame draws them again from their sector's seed. Near ones are models
// that ships, shots and beams run into; far ones are dots.
#pragma once

#include "game/names.h"
#include "math/location.h"

#include <string>
#include <vector>

struct BeltShape {
    float innerRadius = 0, outerRadius = 0, height = 0;
    int trackCount = 0;
    // By track, from the inside.
    std::vector<std::string> folders;
    std::vector<int> rocksPerSector;
    std::vector<double> speeds;  // degrees a second
    bool noParticles = false;
    float visibilityRadius = 0;  // around the body; 0 is no limit
};

[[nodiscard]] bool beltCreateForBody(Object3D* body, const BeltShape& shape,
                                     const Location& location);
void beltForgetBody(const Object3D* body);
void beltFreeAll();

// Each frame, in this order:
void beltCollideAll();  // places the rocks, and lets the near ones hit ships, shots and beams
void beltDrawAll();     // the near ones
inline void beltUpdateAll() { beltCollideAll(), beltDrawAll(); }  // old name of both
void beltDrawParticles();                                         // the far ones, after the scene
