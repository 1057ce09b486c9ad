// Round things that are seen from near: globes, skies, shells and rings.
//
// An image has at most 256 texels a side, too few to wrap around a planet. So a sphere is a cube
// that was blown up, and each of its sides, or each quarter of one, gets an image of its own.
#pragma once

#include "tools/art/group.h"
#include "tools/paint/canvas.h"

namespace make {

using Skyscape = std::function<Ink(Vector direction)>;

struct Sphere {
    float radius = 1;
    int cells = 12;  // along an edge of the cube
    int tiles = 1;   // images along it; divides `cells`
    bool inward = false;
    ModelSurface surface = {};  // with a texture, whose image is the start of the tiles' names
};

Model makeSphere(const Sphere&);
// The images that the model's surfaces name. It has to be a sphere around the origin.
void paintSphere(Files&, const Model&, int side, const Skyscape&);

// A flat ring in the x-z plane. Its image runs around it, from the inner edge at the top.
Model makeRing(float inner, float outer, ModelSurface);

void append(Model&, const Model& more);

// For the game's 16-bit texels, which would show steps in a soft gradient.
Photo toDitheredPhoto(const Canvas&);

}  // namespace make
