// The radars of the head-up display, which draw the blips of blips.h.
#pragma once

#include "game/names.h"

struct InterfaceControl;

enum class RadarMode {
    solid,      // a plane seen at a slant, with a stalk for each ship's height
    boreSight,  // two discs of directions, ahead and astern
    plan,
};
constexpr int scanModeSystemMap = 4;  // the map of the star system takes the radar's place
bool shipShowsRadar(const Ship& ship, RadarMode mode);

void radarDraw(Ship& player, InterfaceControl& control);
void radarDrawRear(Ship& player, InterfaceControl& control);
// All directions on one strip, with the guns' aim and under it the four banks.
void radarDrawGunnery(Ship& player, InterfaceControl& control);
