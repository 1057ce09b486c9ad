// What flies or floats besides the cruisers: fighter, freighter, base, probe and ejected core.
#pragma once

#include "tools/formats/lightwave.h"
#include "tools/paint/peoples.h"

namespace make {

// By the name of its class file. It wears the images of the people's cruiser.
std::optional<Model> makeCraft(const People&, std::string_view name);

}  // namespace make
