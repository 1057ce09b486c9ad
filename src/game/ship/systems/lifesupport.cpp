#include "game/ship/systems/lifesupport.h"

#include "base/notyet.h"

void shipUpdateLifeSupport(Ship*) { NOT_YET(); }
