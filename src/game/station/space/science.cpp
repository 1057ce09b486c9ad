#include "game/station/space/science.h"

#include "base/notyet.h"

void scienceRefreshTarget(Ship*) { NOT_YET(); }
