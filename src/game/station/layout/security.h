// The security station's screen.
#pragma once

#include "game/station/layout/places.h"

namespace stationLayout::security {

constexpr Button teamButton(const char* name, int x, int y) {
    return {name, {x, y, 100, 14}, Kind::radio, {0, 0}, {0, 16}};
}
constexpr Button teams[] = {teamButton("Team1", 23, 49), teamButton("Team2", 168, 49),
                            teamButton("Team3", 23, 174), teamButton("Team4", 168, 174)};
constexpr Box teamPanel(int team) {
    return {14 + 144 * (team % 2), 64 + 125 * (team / 2), 118, 90};
}
constexpr int teamLineHeight = 11;

constexpr Button capture = teamButton("Capture", 96, 334);
constexpr Button objective(int number) {
    const Box box{number % 2 ? 160 : 26, 360 + 20 * (number / 2), 70, 14};
    return {"btn", box, Kind::radio, {0, 32}, {0, 48}};
}
constexpr Box objectiveState(int number) {
    return {objective(number).box.x + 78, objective(number).box.y + 1, 36, 13};
}

constexpr Spot thumb{104, 0};
constexpr Slider marines{{336, 347, 80, 8}, thumb};
constexpr Box staying{300, 346, 34, 11}, going{418, 346, 34, 11}, sliderLabels{300, 332, 148, 11};
constexpr Box teamSize{300, 310, 52, 18}, teamSizeLabel{362, 310, 88, 18};

constexpr Box lockLabel{298, 410, 108, 13}, lock{416, 410, 36, 13}, lockWarning{298, 425, 154, 19};
constexpr Button transport{"Transport", {302, 450, 70, 14}, Kind::toggle, {0, 32}, {0, 48}};
constexpr Button retrieve{"Retrieve", {379, 450, 70, 14}, Kind::toggle, {0, 32}, {0, 48}};

constexpr TargetReadout target{{299, 78, 153, 181}, {299, 108, 153, 15}, {331, 78},
                               {299, 174, 153, 12}, {334, 247, 83, 11},  true};
constexpr Box targetLabels{302, 224, 150, 11};
constexpr Button stepper(const char* name, int x, int picture) {
    return {name, {x, 238, 11, 19}, Kind::push, {12 * picture, 64}, {12 * picture, 84}};
}
constexpr Button rangeDown = stepper("RangeDown", 300, 0), rangeUp = stepper("RangeUp", 318, 1);
constexpr Button previous = stepper("Prev", 422, 2), next = stepper("Next", 440, 3);

constexpr Box internal{469, 78, 162, 181};
constexpr Spot ownShip{541, 78};
constexpr Box ownMarines{469, 96, 76, 11}, ownMarinesLabel{469, 108, 76, 11};
constexpr Box ownPowerLabel{469, 132, 76, 11}, ownPower{469, 144, 76, 11};
constexpr Box alert{469, 176, 162, 20};
constexpr int intruderRows = 3;
constexpr Box intruderCell(int row, int column) {  // row 0 has the headings
    return {469 + 54 * column, 202 + 14 * row, 54, 14};
}

constexpr PowerControls powerControls(const char* onOff, const char* priority, int y) {
    return {{onOff, {471, y - 2, 27, 12}, Kind::toggle, {52, 64}, {52, 84}},
            {{505, y, 71, 8}, thumb},
            {priority, {612, y - 5, 18, 18}, Kind::toggle, {80, 64}, {80, 84}}};
}
constexpr Box securityHeading{473, 390, 136, 13}, transporterHeading{473, 429, 136, 13};
constexpr PowerControls securityPower = powerControls("SecuOn", "SecuPr", 409);
constexpr PowerControls transporterPower = powerControls("TransOn", "TransPr", 448);

}  // namespace stationLayout::security
