// The communications station's screen.
#pragma once

#include "game/station/layout/places.h"

namespace stationLayout::comm {

constexpr Box escortPanel{16, 60, 160, 212};
constexpr Box escortName{20, 62, 150, 15}, escortHeading{20, 86, 150, 15};
constexpr Button escortButton(int order) {
    return {"escort", {17, 108 + 18 * order, 27, 12}, Kind::toggle, {0, 320}, {0, 120}};
}
constexpr Box escortOrder(int order) { return {55, 108 + 18 * order, 121, 13}; }

constexpr Box display{208, 66, 209, 198};

constexpr ScrollBar scrollBar(int x, int y, int height) {
    return {{x, y, 13, height},
            {{x, y - 14, 13, 13}, {14, 0}, {14, 200}},
            {{x, y + height + 1, 13, 13}, {0, 0}, {0, 200}},
            {30, 0, 13, 9}};
}

constexpr Box hailHeading{460, 60, 150, 15}, hails{453, 83, 155, 178};
constexpr ScrollBar hailBar = scrollBar(611, 93, 155);
constexpr Button hail{"Hail", {458, 288, 164, 70}, Kind::push, {0, 216}, {0, 16}};

constexpr Button brief{"Brief", {203, 290, 108, 14}, Kind::toggle, {0, 288}, {0, 88}};
constexpr Button log{"Log", {316, 290, 108, 14}, Kind::toggle, {0, 304}, {0, 104}};
constexpr Box notes{212, 315, 192, 145};
constexpr ScrollBar notesBar = scrollBar(407, 324, 122);

}  // namespace stationLayout::comm
