// The library computer's screen.
#pragma once

#include "game/station/layout/places.h"

namespace stationLayout::library {

constexpr ScrollBar barBetween(int x, int top, int bottom) {
    return {{x, top + 14, 13, bottom - top - 15},
            {{x, top, 13, 13}, {0, 120}, {14, 120}},
            {{x, bottom, 13, 13}, {28, 120}, {42, 120}},
            {56, 120, 13, 16}};
}

constexpr Box heading{174, 124, 192, 12}, text{174, 138, 192, 294};
constexpr Box topics{18, 128, 110, 142}, references{18, 314, 126, 118};
constexpr ScrollBar textBar = barBetween(371, 124, 419), topicBar = barBetween(131, 124, 256);

constexpr Box view{412, 100, 210, 234}, loading{view.x, view.y + 50, view.width, 16};
constexpr Slider zoom{{487, 387, 113, 8}, {72, 120}, 7}, light{{487, 422, 113, 8}, {72, 120}, 7};

// By PadDirection. Each picture shows its own quarter of the dial.
constexpr Box dial{402, 385, 56, 57};
constexpr Button arrows[] = {{"Up", dial, Kind::shaped, {0, 0}, {0, 60}},
                             {"Down", dial, Kind::shaped, {58, 0}, {58, 60}},
                             {"Left", dial, Kind::shaped, {116, 0}, {116, 60}},
                             {"Right", dial, Kind::shaped, {174, 0}, {174, 60}}};

}  // namespace stationLayout::library
