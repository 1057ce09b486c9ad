// The helm station's screen.
#pragma once

#include "game/station/layout/places.h"

namespace stationLayout::helm {

constexpr Box chart{49, 53, 257, 257}, infoLine{97, 317, 161, 15};
constexpr int cellSize = 8, sectorCells = 32;
constexpr Box locationPanel{16, 375, 155, 92}, destinationPanel{174, 375, 155, 92};
constexpr MissionClock clock{{508, 418, 108, 16}, 22, 4};

constexpr Box missionTitle{362, 19, 98, 15}, missionList{362, 41, 98, 145};
constexpr Box placesTitle{362, 199, 98, 15}, placesList{362, 221, 98, 145};
constexpr ScrollBar placesBar{{464, 232, 13, 122},
                              {{464, 219, 13, 12}, {280, 0}, {294, 0}},
                              {{464, 355, 13, 12}, {280, 14}, {294, 14}},
                              {280, 28, 13, 16}};

constexpr ScrollBar lever(Box track, Box thumb) { return {track, {}, {}, thumb}; }
constexpr Box speedThumb{280, 46, 15, 19}, powerThumb{280, 66, 20, 7};
constexpr ScrollBar warp = lever({518, 43, 15, 283}, speedThumb);
constexpr ScrollBar warpPower = lever({538, 43, 20, 283}, powerThumb);
constexpr ScrollBar impulsePower = lever({562, 43, 20, 218}, powerThumb);
constexpr ScrollBar impulse = lever({587, 43, 15, 283}, speedThumb);
constexpr int leverSteps = 1000;
constexpr int standstill = impulsePower.track.height * leverSteps / impulse.track.height;

// The tracks of warp and impulse are columns of segments, counted from below, from a sheet of
// their own.
enum class Segment { commanded, reached, dark };
constexpr int segmentCount = 25, standstillSegment = 6;
constexpr Box segment(Box track, int index) {
    return {track.x + 2, track.y + 264 - 11 * index, 11, 19};
}
constexpr Spot segmentPicture(Segment state, int index) {
    return {24 * int(state) + (index % 2 ? 0 : 12), 0};
}

constexpr Button center{"Center", {20, 345, 42, 13}, Kind::shaped, {0, 150}, {140, 150}};
constexpr Button engage{"Engage", {497, 358, 136, 42}, Kind::push, {0, 0}, {140, 0}};
constexpr Button levels[] = {{"System", {112, 336, 62, 16}, Kind::radio, {0, 114}, {140, 114}},
                             {"Sector", {180, 336, 62, 16}, Kind::radio, {0, 132}, {140, 132}}};
// By ManeuverMode.
constexpr Button courseModes[] = {
    {"Evasive", {359, 408, 120, 19}, Kind::radio, {0, 44}, {140, 44}},
    {"Persue", {359, 427, 120, 19}, Kind::radio, {0, 64}, {140, 64}},
    {"Maintain", {359, 446, 120, 28}, Kind::radio, {0, 84}, {140, 84}}};

// By PadDirection. A pad moves them to its anchor, and adds its number to their names.
constexpr Button padButtons[] = {{"U", {12, 0, 18, 10}, Kind::push, {0, 166}, {140, 166}},
                                 {"D", {12, 30, 18, 10}, Kind::push, {20, 166}, {160, 166}},
                                 {"L", {0, 11, 10, 18}, Kind::push, {40, 166}, {180, 166}},
                                 {"R", {31, 11, 10, 18}, Kind::push, {52, 166}, {192, 166}},
                                 {"I", {11, 12, 9, 16}, Kind::push, {64, 166}, {204, 166}},
                                 {"O", {21, 12, 9, 16}, Kind::push, {76, 166}, {216, 166}}};
struct Pad {
    char number;
    int x, y;
};
constexpr Pad cameraPad{'1', 54, 315}, cellPad{'2', 258, 315};

}  // namespace stationLayout::helm
