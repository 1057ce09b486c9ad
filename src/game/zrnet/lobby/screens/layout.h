// Where things are on the lobby's screens. The game builds the controls from it, and
// tools/art/groups/lobby.cpp paints the pictures.
//
// Each screen has a normal picture, and a pressed one with the other looks of its controls. A
// "look" is a place in that second picture.
#pragma once

#include "game/screen/controls/control.h"

namespace lobbyLayout {

struct Pictures {
    std::string_view pressed, normal;
};

struct List {
    ScreenArea area, scrollBar;
    int arrowHeight;
    ScreenArea thumb;
};

constexpr ScreenArea below(ScreenArea area, int pixels) {
    return {area.x, area.y + pixels, area.width, area.height};
}

constexpr Pictures gameStartPictures{"mp/gamestrt.gfx", "mp/gamestrt.gfx"};

namespace playerName {
constexpr Pictures pictures{"mp/pressed2.gfx", "mp/unpress2.gfx"};
constexpr ScreenArea name{227, 123, 98, 16};
constexpr ScreenArea ipx{197, 198, 174, 23}, tcp = below(ipx, 24), back = below(ipx, 48);
}  // namespace playerName

namespace gameList {
constexpr Pictures pictures{"mp/pressed4.gfx", "mp/unpress4.gfx"};
constexpr List games{{167, 99, 298, 61}, {466, 97, 15, 63}, 16, {466, 125, 15, 8}};
constexpr ScreenArea create{198, 198, 84, 23}, join{282, 198, 84, 23};
constexpr ScreenArea byAddress{366, 198, 84, 23}, back{282, 228, 84, 23};
constexpr ScreenPoint noAddressLook{300, 300}, noAddressPressedLook{300, 330};
}  // namespace gameList

namespace newGame {
constexpr Pictures pictures{"mp/pressed3.gfx", "mp/unpress3.gfx"};
constexpr ScreenArea name{312, 123, 98, 16}, password{312, 148, 98, 13};
constexpr ScreenArea create{240, 186, 84, 22}, back{324, 186, 84, 22};
}  // namespace newGame

namespace connecting {
constexpr Pictures pictures{"mp/connect.gfx", "mp/connect.gfx"};
constexpr ScreenArea status{215, 48, 300, 12};
}  // namespace connecting

// The two screens that ask for one line.
namespace question {
constexpr Pictures passwordPictures{"mp/pressed8.gfx", "mp/unpress8.gfx"};
constexpr Pictures addressPictures{"mp/pressed9.gfx", "mp/unpress9.gfx"};
constexpr ScreenArea password{299, 123, 116, 16}, address{299, 123, 114, 10};
constexpr ScreenArea send{236, 175, 92, 21}, back{340, 175, 92, 21};
constexpr ScreenArea verdict{234, 162, 200, 12};
}  // namespace question

namespace room {
constexpr Pictures pictures{"mp/pressed1.gfx", "mp/unpress1.gfx"};
constexpr ScreenArea settings{500, 121, 76, 16}, addresses{450, 399, 59, 19};
constexpr ScreenArea start{510, 339, 91, 20}, help{600, 400, 30, 18}, cancel{516, 370, 77, 18};
constexpr ScreenPoint lockLook{510, 310}, lockPressedLook{510, 287}, lockedLook{510, 264};
constexpr ScreenPoint noSettingsLook{500, 100};  // on a client
constexpr List chat{{103, 366, 298, 61}, {402, 363, 15, 63}, 16, {402, 391, 15, 8}};
constexpr ScreenArea chatInput{50, 444, 298, 12};

constexpr int descriptionLines = 9;
constexpr ScreenArea description(int line) { return {442, 150 + 16 * line, 180, 16}; }

// The first slot's row.
constexpr ScreenArea type{3, 57, 17, 15}, name{36, 62, 65, 16};
constexpr ScreenArea race{103, 57, 53, 19}, ship{166, 57, 103, 19};
constexpr ScreenArea team{277, 57, 84, 19}, escort{378, 57, 41, 19};
constexpr ScreenArea inRow(ScreenArea first, int slot) { return below(first, 19 * slot); }

constexpr ScreenArea closedIcon{3, 78, 17, 15}, openIcon{3, 96, 17, 15};
constexpr ScreenArea computerIcon{3, 115, 17, 15}, bootIcon{3, 153, 17, 15};

// The cells of an empty slot have no face. Those of a used one show whose they are to change.
enum class Cell { others, own, pressed };
constexpr ScreenPoint cellLook(ScreenArea column, Cell cell) {
    return {column.x, 290 + 20 * int(cell)};
}
}  // namespace room

// What the two screens of the game's settings have in common.
namespace setup {
constexpr ScreenArea ok{222, 382, 92, 21}, cancel{326, 382, 92, 21}, help{459, 439, 32, 19};
constexpr ScreenArea scenarioType{218, 88, 85, 24};
constexpr ScreenArea speed{113, 126, 180, 16}, speedText{205, 114, 50, 12};
constexpr ScreenArea bandwidth{343, 126, 180, 16}, connectionText{480, 114, 130, 12};
constexpr ScreenArea thumb{86, 122, 12, 22};
}  // namespace setup

namespace campaign {
constexpr Pictures pictures{"mp/pressed6.gfx", "mp/unpress6.gfx"};
constexpr List names{{163, 170, 297, 63}, {461, 172, 15, 61}, 16, {461, 197, 15, 9}};
constexpr List instructions{{160, 269, 300, 64}, {461, 269, 15, 63}, 16, {461, 297, 15, 9}};
constexpr ScreenArea difficulty{283, 344, 83, 21}, bandwidthText{435, 114, 50, 12};
}  // namespace campaign

namespace quickMatch {
constexpr Pictures pictures{"mp/pressed5.gfx", "mp/unpress5.gfx"};
constexpr List names{{163, 172, 297, 61}, {461, 170, 15, 63}, 16, {461, 197, 15, 9}};
constexpr ScreenArea sharePoints{447, 87, 85, 25}, bandwidthText{435, 114, 30, 12};
constexpr ScreenArea victory{175, 250, 83, 21}, goal{175, 274, 83, 21}, points{175, 297, 83, 21};
constexpr ScreenArea gameType{407, 249, 82, 22}, basesRepair{407, 273, 82, 22};
constexpr ScreenArea difficulty{407, 297, 82, 21};
// Arrows up; each has the one down right under it.
constexpr ScreenArea victoryUp{264, 251, 9, 9}, goalUp{264, 276, 9, 9};
constexpr ScreenArea pointsUp{264, 299, 9, 9}, difficultyUp{495, 299, 9, 9};
constexpr ScreenArea caption{98, 275, 77, 18};
constexpr ScreenPoint killsLook{98, 275}, timeLook{98, 317};
}  // namespace quickMatch

constexpr ScreenArea arrowDown(ScreenArea up) { return below(up, up.height); }

namespace ship {
constexpr Pictures pictures{"mp/pressed7.gfx", "mp/unpress7.gfx"};
constexpr ScreenArea ok{221, 423, 95, 22}, cancel{327, 424, 91, 21}, help{546, 440, 34, 25};
constexpr ScreenPoint disabledOkLook{47, 424};
constexpr ScreenArea display{30, 62, 256, 168}, className{32, 242, 255, 12};
constexpr List classes{{31, 268, 235, 138}, {266, 266, 22, 144}, 20, {267, 370, 19, 9}};
constexpr int costColumn = 205;
constexpr ScreenArea name{377, 61, 97, 11}, total{560, 61, 50, 12}, maximum{454, 107, 36, 12};

struct People {
    ScreenArea count, experience, points, countUp, experienceUp;
};
constexpr People people[] = {
    {{454, 125, 36, 12},
     {548, 126, 28, 12},
     {597, 127, 42, 12},
     {493, 122, 10, 9},
     {578, 122, 10, 9}},
    {{454, 143, 36, 12},
     {548, 144, 28, 12},
     {597, 144, 42, 12},
     {493, 140, 10, 9},
     {578, 140, 10, 9}},
};
constexpr ScreenArea officer(int index) { return {535, 225 + 18 * index, 41, 16}; }
constexpr ScreenArea officerCost(int index) { return {507, 227 + 18 * index, 28, 12}; }
}  // namespace ship

}  // namespace lobbyLayout
