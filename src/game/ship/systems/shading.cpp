#include "game/ship/systems/shading.h"

#include "base/notyet.h"

void shipSetShadingLevels(const Ship*) { NOT_YET(); }
