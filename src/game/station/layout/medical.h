// The medical station's screen.
#pragma once

#include "game/station/layout/places.h"

namespace stationLayout::medical {

constexpr Box officer(int line) { return {20, 112 + 18 * line, 174, 18}; }

constexpr Box classHeading{224, 113, 200, 18}, className{224, 131, 200, 18};
constexpr Spot shipPicture{232, 154};

constexpr Box recommendedHeading{410, 114, 214, 15}, maximumHeading{410, 182, 214, 15};
struct Complement {
    int y;
    Box number{442, y, 36, 15}, label{486, y, 138, 15};
};
constexpr Complement recommendedCrew{134}, recommendedMarines{152}, maximumCrew{202};

// Experience, staffing, and a bar for each state of health.
constexpr int rowCount = 6;
constexpr Box rowLabel(int row) { return {228, 308 + 21 * row, 116, 21}; }
struct Column {
    int x;
    Box rank{x, 308, 88, 14}, staffing{x, 329, 88, 14};

    constexpr Box bar(int kind) const { return {x, 349 + 21 * kind, 88, 14}; }
    constexpr Box count(int kind) const { return {x - 44, bar(kind).y + 1, 36, 14}; }
};
constexpr Column crew{389}, marines{528};
constexpr Box counts{322, 302, 305, 133};

constexpr Box sickBayHeading{22, 330, 168, 16}, output{145, 354, 32, 12}, monitor{24, 395, 167, 47};
constexpr Button onOff{"OnOff", {16, 352, 31, 14}, Kind::toggle, {0, 80}, {0, 20}};
constexpr Button alert{"Critical", {49, 352, 95, 14}, Kind::push, {0, 96}, {0, 36}};
constexpr Button priority{"Priority", {178, 350, 18, 18}, Kind::toggle, {0, 60}, {0, 0}};

}  // namespace stationLayout::medical
