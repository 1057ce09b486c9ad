// Makes a bare hull into the model of a class: what the definition names is marked on it.
#pragma once

#include "tools/art/definition.h"
#include "tools/art/layouts.h"
#include "tools/paint/canvas.h"

namespace make {

// The images that an outfitted model wears besides the hull's.
inline constexpr std::string_view scorchedImage = "scorched.bmp", embersImage = "embers.bmp";
std::string plateImage(std::string_view classFile, std::string_view side);  // "top" or "bot"

// Adds name plates, parts that break off with the stumps they leave, and all marks.
Model outfit(Model hull, const Layout&, const Definition&);

// Space has little light of its own. Plates get enough of it to be seen from the shadow side, and
// dark hulls get more.
void liftShadows(Model&, Ink plates);

// An outfitted model for greater distances, without what is smaller than a cell.
Model distantModel(Model outfitted, float cell);

// The ".dmg" file: each polygon lies in an area with the hull, its nearest part and one system.
std::string damageAreas(const Model& outfitted, const Layout&, const Definition&);

}  // namespace make
