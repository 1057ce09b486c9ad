// 8-bit animations (".flc"): a palette, a first picture, and what changes from one to the next.
#pragma once

#include "tools/formats/picture.h"

namespace make {

// All frames have the size of the first.
Bytes packFlic(const std::vector<Picture>& frames, int millisecondsPerFrame,
               const Palette& = sharedPalette());

}  // namespace make
