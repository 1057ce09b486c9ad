// The moving pictures of fire, shots and dust: one canvas for each frame.
#pragma once

#include "tools/paint/canvas.h"

#include <map>
#include <string>

namespace make {

using Frames = std::vector<Canvas>;

// By their names in the game, which adds the number of the frame.
std::map<std::string, Frames> paintEffects();

}  // namespace make
