// The strips at the edges of every station, and the bar that drops from the upper one.
#pragma once

#include "game/station/layout/places.h"

namespace stationLayout {

constexpr Box newStationStrip{31, 0, 578, 2}, leaveStationStrip{5, 478, 630, 2};
// They name the strips, and belong to them. No station has anything in their place.
constexpr Box newStationTab{281, 0, 78, 9}, leaveStationTab{281, 471, 78, 9};
constexpr int leavePointerFrame = 12;

constexpr Box selectBar{31, 0, 578, 76};

constexpr Button barButton(const char* name, Box box, int row) {
    return {name, box, Kind::radio, {0, row}, {100, row}};
}
// In the bar's own pixels, by the stations' numbers.
constexpr Button barButtons[] = {
    barButton("Hud", {508, 10, 52, 59}, 289),  barButton("Weap", {412, 38, 96, 31}, 256),
    barButton("Eng", {268, 9, 96, 29}, 62),    barButton("Damg", {172, 9, 96, 29}, 31),
    barButton("Med", {124, 38, 96, 31}, 157),  barButton("Comm", {76, 9, 96, 29}, 0),
    barButton("Secu", {316, 38, 96, 31}, 223), barButton("Lib", {28, 38, 96, 31}, 124),
    barButton("Sci", {220, 38, 96, 31}, 190),  barButton("Helm", {364, 9, 97, 29}, 93),
};

// The two animations of the screen that the Crysand have in place of security.
constexpr Box latticeStone{6, 74, 314, 265}, latticeTrace{409, 187, 170, 50};

}  // namespace stationLayout
