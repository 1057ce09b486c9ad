// The science station's screen.
#pragma once

#include "game/station/layout/places.h"

namespace stationLayout::science {

constexpr Spot pressed(Spot up) { return {up.x, up.y + 236}; }
constexpr Button button(const char* name, Box box, Kind kind, Spot up) {
    return {name, box, kind, up, pressed(up)};
}

constexpr Box viewer{335, 50, 290, 276};

// --- The scopes
constexpr Box foreScope{163, 78, 115, 115}, aftScope{42, 78, 115, 115};
constexpr int scopeRadius = 41;  // of a ship that lies abeam
constexpr Box rangeLabel{12, 166, 30, 11}, rangeName{119, 189, 82, 11};

// --- The target
constexpr Button filters[] = {
    button("Enemy", {14, 237, 93, 19}, Kind::radio, {0, 49}),
    button("Friendly", {14, 256, 93, 19}, Kind::radio, {0, 69}),
    button("InWarp", {14, 275, 93, 19}, Kind::radio, {0, 89}),
    button("Celestial", {14, 294, 93, 19}, Kind::radio, {0, 109}),
    button("All", {14, 313, 93, 21}, Kind::radio, {0, 129}),
};
constexpr TargetControls targeting{button("Prev", {118, 237, 45, 20}, Kind::push, {68, 188}),
                                   button("Zero", {164, 237, 21, 20}, Kind::push, {46, 188}),
                                   button("Next", {186, 237, 45, 20}, Kind::push, {0, 188}),
                                   button("RangeDown", {12, 180, 11, 19}, Kind::push, {58, 0}),
                                   button("RangeUp", {30, 180, 11, 19}, Kind::push, {74, 0}),
                                   filters};
constexpr Button scan = button("Scan", {121, 266, 111, 34}, Kind::push, {0, 152});
constexpr Button probe = button("Probe", {244, 296, 63, 22}, Kind::push, {0, 210});
constexpr Box probeCount{260, 254, 32, 19};

// --- What is known of it
constexpr Box picture{11, 375, 178, 90}, noTarget{11, 405, 178, 15}, noDetails{90, 395, 78, 13};
constexpr Box reading(int row) { return {104, 377 + 11 * row, 78, 12}; }
constexpr Box details{201, 377, 138, 88};
constexpr ScrollBar detailsBar{{343, 390, 13, 60},
                               {{343, 376, 13, 13}, {14, 0}, pressed({14, 0})},
                               {{343, 451, 13, 13}, {0, 0}, pressed({0, 0})},
                               {29, 0, 13, 9}};

// --- Power
constexpr PowerControls powerControls(const char* onOff, const char* priority, int y) {
    return {button(onOff, {394, y, 27, 17}, Kind::toggle, {29, 15}),
            {{430, y + 2, 80, 8}, {44, 0}},
            button(priority, {549, y - 3, 18, 18}, Kind::toggle, {0, 29})};
}
constexpr PowerControls scanners = powerControls("ScanOn", "ScanPr", 390);
constexpr PowerControls ecm = powerControls("EcmOn", "EcmPr", 438);
constexpr Box scannersLabel{430, 372, 102, 15}, ecmLabel{430, 420, 102, 15};

}  // namespace stationLayout::science
