// What the weapons and the engineering station both show of a bank of weapons or shields.
#pragma once

#include "game/station/layout/places.h"

namespace stationLayout {

// A row of two buttons for each arc. The names are followed by the arc's number.
struct ArcButtons {
    static constexpr int count = 6, rowHeight = 15;

    Button state, level;
    Spot blank;  // the level button of an arc that isn't overloaded
};

// A lamp for each arc, side by side.
struct ArcLamps {
    static constexpr int side = 10, pitch = 22;

    Spot charging, overloaded, strained;
};

}  // namespace stationLayout
