// The science station.
#pragma once

#include <string_view>

#include "game/names.h"

void scienceRefreshTarget(Ship* ship);  // shows what is the ship's target now

// A script's lines 1 to 20, of 63 characters, which follow the readout's own four. Only while there
// is a readout; their count only grows.
void scienceSetScanLine(int line, std::string_view text);
