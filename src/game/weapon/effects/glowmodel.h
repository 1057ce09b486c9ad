// The translucent models of the weapons' effects: those read from files, and those made of quads
// whose corners are set anew for every drawing.
#pragma once

#include "engine3d/object.h"

#include <string_view>

// "objects\<name>.lwo" with all polygons translucent, or null.
[[nodiscard]] ObjectTree glowModelLoad(std::string_view name);
float glowModelLargestZ(const Object3D& model);  // at least 0

// Self-lit quads with two sides; quad n has the points 4n to 4n + 3.
[[nodiscard]] ObjectTree glowModelOfQuads(int count, uint32_t color);

void glowModelSetRadius(Object3D& model, float radius);
