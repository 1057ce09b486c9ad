// The damage control station's screen.
#pragma once

#include "game/station/layout/places.h"

namespace stationLayout::damage {

constexpr Spot thumb{44, 0};

// One system's line, at the height of its slider.
struct Row {
    Box label, efficiency, level;
    Slider slider;
    Button lock;
    Box time;
};
constexpr Button lockAt(int x, int y) {
    return {"Lock", {x, y - 2, 12, 11}, Kind::toggle, {20, 129}, {20, 29}};
}
constexpr Row systemRow(int y) {
    return {{18, y - 2, 90, 11},       {108, y - 2, 44, 11}, {154, y - 2, 66, 11},
            {{234, y, 104, 8}, thumb}, lockAt(344, y),       {370, y - 2, 56, 11}};
}
constexpr Row bankRow(int arc) {
    const int y = 396 + 15 * arc;
    return {{460, y - 2, 21, 11},     {483, y - 2, 34, 11}, {},
            {{519, y, 50, 8}, thumb}, lockAt(574, y),       {587, y - 2, 40, 11}};
}
constexpr Button bankButton(int y) {
    return {"Bank", {167, y - 1, 40, 13}, Kind::toggle, {0, 182}, {0, 82}};
}
// The last rows close up when the ship lacks one of their systems.
constexpr int firstClosingRow = 355, rowHeight = 15;

constexpr Box macroHeading{460, 56, 166, 13};
constexpr MacroControls macros{4,
                               9,
                               {"F9", {462, 78, 27, 12}, Kind::radio, {0, 115}, {0, 15}},
                               {"Save", {510, 164, 60, 14}, Kind::toggle, {0, 150}, {0, 50}},
                               {496, 80, 130, 64},
                               {460, 146, 164, 12}};

constexpr Box clockHeading{460, 238, 166, 13};
constexpr MissionClock clock{{485, 260, 116, 16}, 24, 5};

constexpr Box powerHeading{460, 294, 166, 13};
constexpr PowerControls power{{"DamgOn", {462, 316, 27, 12}, Kind::toggle, {29, 115}, {29, 15}},
                              {{496, 318, 72, 8}, thumb},
                              {"DamgPr", {606, 313, 18, 18}, Kind::toggle, {0, 129}, {0, 29}}};

constexpr Box bankPanel{460, 368, 167, 100}, bankHeading{460, 374, 167, 13};

}  // namespace stationLayout::damage
