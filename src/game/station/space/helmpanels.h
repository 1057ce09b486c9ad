// What the helm tells in words: where the ship is, and where it is bound for.
//
// A destination in the ship's own system is what the map has selected.
#pragma once

#include "game/station/frame/screen.h"
#include "math/location.h"

void helmDrawCurrentLocation(const StationScreen& screen, const Location& here);
void helmDrawDestination(const StationScreen& screen, const Location& here,
                         const Location& destination, bool systemLevel);
void helmDrawInfoLine(const StationScreen& screen, std::string_view text, int role);
void helmDrawSystemName(const StationScreen& screen, const Location& location);  // in that line

// Whether the map's grid cell is one that the ship would have to fly to.
bool helmOtherCellIsSelected(const Ship& ship);
