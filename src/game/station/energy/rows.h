// The systems among which the engineering station shares out a ship's power, in their order.
//
// A power macro is these rows written down.
#pragma once

#include "base/ref.h"
#include "game/names.h"

#include <string>
#include <string_view>
#include <vector>

// The numbers stand in macro files.
enum class EngineeringRowKind { plain, impulse, warp, sickBay, bank, cloak };

struct EngineeringRow {
    std::string label;
    EngineeringRowKind kind;
    Ref<Resource> resource;
    int y;  // on the screen
};

std::vector<EngineeringRow> engineeringRowsOf(const Ship& ship);  // only for what it has

// Stores the ship's present settings as the player's macro. False: the old one is still there.
[[nodiscard]] bool savePowerMacro(const Ship* ship, int number, std::string_view title);
