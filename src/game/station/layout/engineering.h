// The engineering station's screen.
#pragma once

#include "game/station/layout/banks.h"

namespace stationLayout::engineering {

constexpr Button button(const char* name, Box box, Kind kind, Spot down) {
    return {name, box, kind, {down.x, down.y + 100}, down};
}

// --- The rows. A row's controls are placed by its y.
constexpr int damageControlRow = 45, impulseRow = 90, warpRow = 105, securityRow = 207;
constexpr int transporterRow = 224, sickBayRow = 263, sensorsRow = 302, ecmRow = 319;
constexpr int tractorRow = 359, cloakRow = 375;
constexpr int bankRow(int bank) { return 391 + 16 * bank; }

constexpr Box label(int y, int width) { return {16, y, width, 11}; }
constexpr Button onOff(int y) {
    return button("OnBtn", {116, y - 2, 27, 12}, Kind::toggle, {0, 0});
}
constexpr Slider slider(int y) { return {{149, y, 108, 8}, {30, 0}}; }
constexpr ScrollBar priority(int y) {
    return {{320, y - 1, 11, 11},
            {{300, y + 1, 7, 6}, {10, 14}, {10, 114}},
            {{310, y + 1, 7, 6}, {0, 14}, {0, 114}}};
}

constexpr Slider impulse{{119, impulseRow, 160, 7}, {38, 0}}, warp{{119, warpRow, 160, 7}, {46, 0}};
constexpr int impulseTicks[] = {2, 41, 80, 119, 157};
constexpr int warpTicks[] = {2, 16, 32, 48, 64, 80, 96, 112, 128, 144, 157};

constexpr Button alert = button("Critical", {153, sickBayRow - 2, 99, 12}, Kind::push, {0, 52});
constexpr Box sickBayOutput{261, 262, 32, 11};

// --- The banks
constexpr Button expand(int y) {
    return {"OnBank", {149, y + 1, 11, 7}, Kind::toggle, {20, 14}, {34, 14}};
}
constexpr Box bankArea{160, 372, 174, 97};
constexpr int priorityColumnWidth = 50;  // at the right of that area
constexpr Spot firstLamp(int bank) { return {162, 390 + 16 * bank}; }
constexpr ArcLamps lamps{{30, 24}, {42, 24}, {54, 24}};
constexpr ArcButtons arcButtons{button("WBank1", {228, 376, 51, 12}, Kind::push, {0, 66}),
                                button("WBank2", {285, 376, 36, 12}, Kind::push, {55, 66}),
                                {64, 36}};

constexpr MacroControls macros{8,
                               1,
                               button("F", {350, 92, 27, 12}, Kind::radio, {0, 22}),
                               button("Save", {410, 239, 60, 14}, Kind::toggle, {0, 36}),
                               {384, 95, 140, 126},
                               {352, 224, 174, 12}};

// --- Self-destruct
constexpr Box destruct{542, 117, 92, 110};
constexpr Button destructIdle{"Destruct", destruct, Kind::radio, {0, 424}, {0, 424}};
constexpr Button destructArmed{"Destruct", destruct, Kind::radio, {0, 200}, {0, 312}};

// --- Two gauges of dots, which fill from below
constexpr Box gauges{390, 304, 198, 124};
constexpr Spot shareDots[] = {{68, 12}, {58, 12}, {48, 12}};
struct DotGauge {
    static constexpr int dotCount = 42, side = 9;
    struct Row {
        int x, y, dots;
    };
    int step;  // from one dot of a row to the next
    Row rows[9];

    constexpr Box dot(int index) const {
        const Row* row = rows;
        for (; index >= row->dots; ++row) index -= row->dots;
        return {row->x + step * index, row->y, side, side};
    }
};
// clang-format off
constexpr DotGauge reserve{-11, {{430, 416, 3}, {433, 403, 4}, {436, 389, 5},
                                 {439, 375, 5}, {442, 362, 5}, {445, 348, 5},
                                 {448, 334, 5}, {451, 321, 5}, {454, 308, 5}}};
constexpr DotGauge inUse{11, {{515, 417, 5}, {518, 403, 5}, {521, 389, 5},
                              {524, 375, 5}, {527, 362, 5}, {530, 348, 5},
                              {533, 334, 5}, {536, 321, 4}, {539, 308, 3}}};
// clang-format on

}  // namespace stationLayout::engineering
