// The pass that draws all ships of a frame, and notes a blip for each one that the player may see.
#pragma once

#include "game/names.h"
#include "math/vector.h"

#include <span>

struct RadarBlip {
    Vector place;  // as the player's ship sees it
    int color;     // a row of the head-up display
    float radius;
};

void shipsDraw();
inline constexpr auto& shipsDrawRadarBlips = shipsDraw;  // old name
std::span<const RadarBlip> shipsGetRadarBlips();         // of this frame

// The radar's range. It is the shortest that shows the target, until the player has set his own.
float shipGetScanRange(const Ship* ship);
void shipKeepScanRange();  // he is content with the present one
void shipCycleSensorRange(Ship* ship);
