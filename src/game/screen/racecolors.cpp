#include "game/screen/racecolors.h"

#include "base/text.h"
#include "game/screen/namedwindows.h"
#include "game/screen/windowtext.h"
#include "game/ship/life/services.h"
#include "game/ship/ship.h"
#include "Wbx/color.h"

#include <cmath>

namespace {

constexpr std::string_view races = "vandcm";

struct Rgb {
    int red, green, blue;  // 0 to 31
};

// clang-format off
constexpr Rgb roles[][races.size()] = {
    {{20, 0, 0}, { 5,11,24}, {11,23,13}, {15,16, 1}, {18,31,31}, {19,16,25}},  // 1
    {{24,24,12}, {28,25, 4}, {29, 6,16}, {28,22, 5}, {30,12, 3}, {24, 9,24}},  // 2
    {{30, 0, 0}, { 0,23, 7}, {18, 2, 8}, {19,16, 5}, {31, 7, 0}, { 0,27,27}},  // 3
    {{25,25,10}, {28,25, 4}, {29, 6,16}, {28,22, 5}, {30,12, 3}, {24, 9,24}},  // 4
    {{ 8, 0, 0}, { 0, 0, 8}, { 0, 8, 0}, { 8, 8, 1}, { 1, 6, 8}, { 6, 0, 7}},  // 5
    {{16, 0, 0}, { 0, 0,16}, { 0,16, 0}, {16,16, 1}, { 2,12,16}, {13, 4,14}},  // 6
    {{20,20, 0}, { 0,20, 0}, {31,11,28}, {28,22, 5}, {30,12, 3}, { 0,20,22}},  // 7
    {{ 9, 9, 0}, { 0, 9, 0}, {18, 2, 8}, {19,16, 5}, {20, 6, 3}, { 3, 8, 8}},  // 8
    {{25,25, 0}, { 0,25, 0}, {29, 6,16}, {28,22, 5}, {31,12, 3}, { 0,20,22}},  // 9
    {{20, 0, 0}, { 0, 0,20}, {31,11,28}, {20,20, 1}, {20, 6, 3}, {24, 9,24}},  // 10
    {{17, 0, 0}, { 0, 0,17}, { 5,14, 5}, { 9,14, 6}, { 0, 8,10}, { 7, 4,11}},  // 11
    {{22,18, 8}, {22,18, 8}, {22,31,26}, {20,23, 3}, { 6,19,21}, {24, 9,24}},  // 12
    {{ 9, 7, 4}, { 9, 7, 4}, { 4, 8, 7}, {10,12, 1}, { 0, 8,10}, {13, 4,14}},  // 13
    {{26, 6, 0}, {12,18,29}, {11,23,13}, {20,23, 3}, {18,31,31}, {19,16,25}},  // 14
    {{30,15, 0}, {30,30,30}, {30,30,30}, {30,30,30}, {30,30,30}, {30,30,30}},  // 15
    {{30, 0, 0}, {28,25, 4}, {28,25, 4}, {28,25, 4}, {30, 0, 0}, {24, 9,24}},  // 16
    {{20, 0, 0}, { 0, 0,20}, { 0,20, 0}, {20,20, 1}, {30,12, 3}, {19,16,25}},  // 17
    {{30, 7, 5}, { 0,23, 7}, {11,23,13}, {20,23, 3}, { 7,20,24}, {19,16,25}},  // 18
    {{12, 0, 0}, { 0, 0,10}, { 0,10, 0}, { 8,14, 6}, { 0, 8,10}, { 7, 4,11}},  // 19
    {{16, 0, 0}, { 0, 0,16}, { 0,16, 0}, {16,16, 1}, { 2,12,16}, {16, 6,16}},  // 20
    {{24, 0, 0}, { 0, 0,24}, { 0,24, 0}, {24,24, 1}, { 7,20,24}, {24, 9,24}},  // 21
};

struct Color {
    float red, green, blue;
};

constexpr Color textColors[][races.size()] = {
    {{1, 0, 0},          {0, 0, 1},       {0, 1, 0},          {.65f, .75f, .08f}, {.6f, 1, 1},      {.62f, .52f, .81f}},
    {{.75f, 0, 0},       {0, 0, .75f},    {0, .75f, 0},       {.75f, .75f, .1f},  {.2f, .6f, .75f}, {.75f, .25f, .75f}},
    {{.5f, 0, 0},        {0, 0, .5f},     {0, .5f, 0},        {.5f, .5f, .1f},    {.1f, .4f, .5f},  {.5f, .1f, .5f}},
    {{.8f, .8f, 0},      {.9f, .8f, .1f}, {.94f, .19f, .52f}, {.65f, .75f, .08f}, {.9f, .3f, .1f},  {0, .87f, .87f}},
    {{210 / 255.f, .2f, 0},
                         {.1f, .3f, .8f}, {.36f, .74f, .44f}, {.48f, .52f, .03f}, {.6f, 1, 1},      {.62f, .52f, .81f}},
    {{243 / 255.f, 179 / 255.f, 51 / 255.f},
                         {.9f, .8f, .1f}, {.94f, .19f, .52f}, {.9f, .72f, .16f},  {.9f, .3f, .1f},  {0, .87f, .87f}},
    {{.7f, 0, 0},        {0, 0, .75f},    {0, .7f, 0},        {.7f, .7f, .1f},    {.2f, .6f, .75f}, {.75f, .25f, .75f}},
    {{240 / 255.f, 48 / 255.f, 32 / 255.f},
                         {0, 0, .75f},    {0, .7f, 0},        {.65f, .75f, .08f}, {.2f, .6f, .75f}, {.75f, .25f, .75f}},
};

constexpr Color fillColors[][races.size()] = {
    {{.4f, 0, 0},  {0, .3f, 0},  {0, .2f, 0},        {.2f, .2f, 0},      {0, .25f, .3f},     {.22f, .13f, .35f}},
    {{.5f, 0, 0},  {0, 0, .5f},  {.16f, .45f, .16f}, {.29f, .45f, .19f}, {.13f, .48f, .53f}, {.62f, .52f, .81f}},
    {{.75f, 0, 0}, {0, 0, .75f}, {0, .75f, 0},       {.75f, .75f, .1f},  {.05f, .4f, .5f},   {.42f, .13f, .45f}},
};
// clang-format on

// Texts stand on dark panels. A color that is too dark for that gets some white.
Color legible(Color color) {
    constexpr float leastLuminance = 0.175f;  // 4.5 times as bright as black
    const auto luminance = [&color] {
        return 0.2126f * std::pow(color.red, 2.2f) + 0.7152f * std::pow(color.green, 2.2f) +
               0.0722f * std::pow(color.blue, 2.2f);
    };
    while (luminance() < leastLuminance) {
        // Most of all green: blue turns to sky blue, not to violet.
        color.green += (1 - color.green) / 12;
        color.red += (1 - color.red) / 32;
        color.blue += (1 - color.blue) / 32;
    }
    return color;
}

size_t columnOf(int raceLetter) {
    const size_t race = races.find(textLower(static_cast<char>(raceLetter)));
    return race == races.npos ? 0 : race;
}

}  // namespace

int stationRaceColorIndex(int role, int raceLetter) {
    if (role < 1 || role > std::ssize(roles)) return colorRgb15ToIndex(0x7FFF);
    const Rgb& color = roles[role - 1][columnOf(raceLetter)];
    return colorRgb15ToIndex(color.red << 10 | color.green << 5 | color.blue);
}

int stationRaceTextIndex(int role, int raceLetter) {
    if (role < 1 || role > std::ssize(roles)) return colorRgb15ToIndex(0x7FFF);
    const auto part = [](int level) { return static_cast<float>(level) / 31; };
    const Rgb& rgb = roles[role - 1][columnOf(raceLetter)];
    const Color color = legible({part(rgb.red), part(rgb.green), part(rgb.blue)});
    return nwinColorIndex(color.red, color.green, color.blue);
}

int stationPlayerColorIndex(int role) {
    const Ship* const player = shipGetPlayer();
    return stationRaceColorIndex(role, player ? shipGetRaceLetter(player) : races[0]);
}

void stationSetRaceTextColor(int role, int raceLetter) {
    const bool known = role >= 1 && role <= std::ssize(textColors);
    const Color color =
        legible(known ? textColors[role - 1][columnOf(raceLetter)] : Color{1, 1, 1});
    nwinSetTextColor(color.red, color.green, color.blue);
}

void stationFillRaceRect(int kind, int raceLetter, int x, int y, int width, int height) {
    const bool known = kind >= 1 && kind <= std::ssize(fillColors);
    const Color color = known ? fillColors[kind - 1][columnOf(raceLetter)] : Color{};
    nwinFillRect(x, y, width, height, color.red, color.green, color.blue);
}

int stationFontId(bool dialogFamily, int size) {
    constexpr struct {
        int size, dialog, station;
    } fonts[] = {{10, 100, 111}, {12, 101, 112}, {14, 102, 113}, {18, 103, 114}};
    for (const auto& font : fonts)
        if (font.size == size) return dialogFamily ? font.dialog : font.station;
    return 100;
}
