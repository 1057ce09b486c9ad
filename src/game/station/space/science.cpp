#include "game/station/space/science.h"

#include "base/notyet.h"

void scienceRefreshTarget(Ship*) { NOT_YET(); }

void scienceSetScanLine(int, std::string_view) { NOT_YET(); }
