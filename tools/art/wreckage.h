// What is left where a ship breaks: scorched plates, glowing decks, and the pieces that fly away.
#pragma once

#include "tools/art/group.h"

namespace make {

// The images of stumps, and the debris folder "wreck".
Files makeWreckage();

}  // namespace make
