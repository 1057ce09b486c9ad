// The hulls of the six peoples, 200 units long or so, with the images that belong to them.
#pragma once

#include "tools/paint/modeller.h"
#include "tools/paint/peoples.h"
#include "tools/paint/render.h"

namespace make {

struct Hull {
    Model model;
    Photos images;  // textures, named after the people's letter
};

Hull makeHull(const People&);

}  // namespace make
