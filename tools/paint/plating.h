// Paints what hulls are covered with: plates with seams and wear, and rows of lit windows.
#pragma once

#include "tools/paint/peoples.h"

namespace make {

struct PlatingStyle {
    uint32_t seed = 1;
    int smallest = 9;        // plates are split until they are about so wide, in pixels
    bool mirrored = false;   // the left half is the right one's mirror image
    float contrast = 0.16f;  // between plates
};

Canvas paintPlates(int width, int height, const People&, const PlatingStyle&);

// A square of dark wall with a window every eight pixels, most of them lit.
Canvas paintWindows(int size, const People&, uint32_t seed);

}  // namespace make
