// The weapons station's screen.
#pragma once

#include "game/station/layout/banks.h"

namespace stationLayout::weapons {

constexpr Button button(const char* name, Box box, Kind kind, Spot down) {
    return {name, box, kind, {down.x, down.y + 131}, down};
}

constexpr Box viewer{18, 17, 206, 184};

// --- The gunners
constexpr Button fireModes[] = {
    button("FireAtWill", {5, 241, 136, 19}, Kind::radio, {0, 0}),
    button("AttackLocked", {5, 260, 136, 19}, Kind::radio, {137, 0}),
    button("CeaseFire", {5, 279, 136, 19}, Kind::radio, {0, 20}),
};
constexpr Button aimModes[] = {
    button("Auto", {144, 241, 94, 19}, Kind::radio, {137, 20}),
    button("BoreSight", {144, 260, 94, 19}, Kind::radio, {0, 40}),
};

// --- The target
constexpr Button previous = button("Prev", {432, 241, 43, 19}, Kind::push, {274, 0});
constexpr Button dismiss = button("Zero", {475, 241, 19, 19}, Kind::push, {232, 20});
constexpr Button next = button("Next", {494, 241, 43, 19}, Kind::push, {252, 20});
constexpr Button lock = button("Lock", {430, 272, 106, 30}, Kind::toggle, {0, 100});
constexpr Button filters[] = {
    button("Enemy", {540, 239, 94, 19}, Kind::radio, {190, 40}),
    button("Friendly", {540, 258, 94, 19}, Kind::radio, {0, 60}),
    button("InWarp", {540, 277, 94, 19}, Kind::radio, {95, 60}),
    button("Celestial", {540, 296, 94, 19}, Kind::radio, {190, 60}),
    button("All", {540, 315, 94, 19}, Kind::radio, {0, 80}),
};
constexpr Button shorterRange = button("RangeMinus", {250, 186, 15, 22}, Kind::push, {285, 40});
constexpr Button longerRange = button("RangePlus", {268, 186, 15, 22}, Kind::push, {301, 40});
constexpr TargetControls targeting{previous, dismiss, next, shorterRange, longerRange, filters};

constexpr TargetReadout target{
    {253, 16, 165, 190}, {253, 76, 165, 15}, {291, 40}, {259, 136, 153, 12}, {286, 197, 98, 11}};
constexpr Box rangeLabel{254, 174, 80, 11};

constexpr Box subtargets{439, 49, 188, 160}, subtargetHeading{445, 54, 174, 15};
constexpr Box subtargetList{468, 83, 144, 126}, noSubtargets{456, 56, 156, 148};
constexpr Box subtargetLine(int row) { return {468, 83 + 15 * row, 144, 12}; }
constexpr Button subtarget(int row) {
    return button("Sub", {446, 80 + 15 * row, 15, 15}, Kind::radio, {107, 115});
}

// --- The tractor beam
constexpr Spot onOffPicture{200, 100};
constexpr PowerControls tractorPower{
    button("TractorOnBtn", {250, 248, 29, 14}, Kind::toggle, onOffPicture),
    {{283, 251, 79, 8}, {285, 63}, 5, {364, 250, 41, 12}},
    button("TractorPriorityBtn", {406, 246, 18, 18}, Kind::toggle, {296, 20})};
constexpr Button tractor = button("TractorBtn", {290, 285, 85, 18}, Kind::toggle, {95, 80});
constexpr Box tractorStatus{256, 269, 160, 13}, tractorCharge{386, 269, 32, 13};

// --- Cloak and banks. The cloak's row is -1.
constexpr int cloakRow = -1;
constexpr Box bankName(int row) { return {17, 378 + 19 * row, 107, 12}; }
constexpr Button bankOnOff(int row) {
    return button("OnBtn", {124, 376 + 19 * row, 29, 14}, Kind::toggle, onOffPicture);
}
constexpr Button expand(int row) {
    return {"ExpandBtn", {157, 379 + 19 * row, 11, 7}, Kind::toggle, {303, 63}, {291, 63}};
}
constexpr Box arcArea{170, 370, 158, 95}, arcLetters{175, 357, 132, 11};
constexpr Box arcLetter(int arc) { return {175 + ArcLamps::pitch * arc, 357, 10, 11}; }
constexpr Box arcLabel(int arc) { return {171, 375 + ArcButtons::rowHeight * arc, 54, 12}; }
constexpr Spot firstLamp(int row) { return {175, 377 + 19 * row}; }
constexpr ArcLamps lamps{{192, 80}, {203, 80}, {214, 80}};
constexpr ArcButtons arcButtons{button("BankBtn", {231, 373, 53, 14}, Kind::push, {107, 100}),
                                button("LevelBtn", {286, 373, 38, 14}, Kind::push, {161, 100}),
                                {230, 100}};

// --- The own shields
constexpr Box shields{344, 352, 286, 113};
constexpr Spot shieldsFromAbove{358, 364}, shieldsFromAside{430, 360};
constexpr Box facingLine(int facing) { return {494, 370 + 14 * facing, 100, 11}; }
// From each facing's name to its picture; the corners that aren't needed are left out.
constexpr Spot leaders[][6] = {
    {{484, 373}, {468, 373}, {468, 360}, {402, 360}, {402, 364}},
    {{484, 388}, {468, 388}, {468, 464}, {402, 464}, {402, 453}},
    {{484, 402}, {448, 402}, {448, 458}, {360, 458}, {360, 409}, {365, 409}},
    {{484, 416}, {454, 416}, {439, 409}},
    {{484, 430}, {476, 430}, {476, 354}, {444, 354}, {444, 364}},
    {{484, 444}, {460, 444}, {460, 390}, {444, 382}},
};

}  // namespace stationLayout::weapons
