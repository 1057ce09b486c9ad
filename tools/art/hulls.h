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

Hull makeHull(const People&);  // their cruiser
// A craft of craft.h in their colours; any other name gives the cruiser.
Hull makeHull(const People&, std::string_view model);

}  // namespace make
