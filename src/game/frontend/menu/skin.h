// What the menu's screens are drawn with, all in the current window: the title picture, the side
// panel that scrolls behind the column, and the buttons that are cut from "mainb.gfx".
#pragma once

#include "game/screen/sheet.h"

#include <functional>
#include <string>
#include <string_view>

constexpr int feButtonWidth = 131, feButtonHeight = 21;
constexpr int feListFont = 101, feButtonFont = 105;
constexpr int feTitleSong = 26;

void feShowBackground();  // "main.gfx" and the side panel
void feShowTitle();       // with the version

bool fePanelDraw();  // false while it doesn't scroll
void feClockPause();
void feClockResume();

const ImageRec& feGetButtonPicture();
// Text flags for the items of lists.
int feNormalColor();
int feSelectedColor();
// A part of a picture whose corner lies at 0, `top` of the window.
void feRestoreFrom(const Image& picture, int top, int x, int y, int width, int height);

// Pictures at the sheet's left edge, by their rows; -1: none.
struct FeButtonLook {
    int up = 44, down = 0, hover = 22;
    int width = feButtonWidth, height = feButtonHeight;
    int labelInset = 8;
};
constexpr FeButtonLook fePlainLook{.hover = -1};
constexpr FeButtonLook feDisabledLook{.up = 282, .down = 282, .hover = -1};

struct FeButton {
    std::string_view name, label;
    int x = 0, y = 0;
    FeButtonLook look = {};
    ButtonFlags flags = ButtonFlag::transparent;
};
// The callback gets eventPress and eventRelease, and the other NamedEvents too.
void feAddButton(const FeButton& button, std::function<void(int event)> callback);
void feAddActionButton(const FeButton& button, std::function<void()> released);  // with a click
void feSetButtonLook(std::string_view name, std::string_view label, const FeButtonLook& look);

// For the options screens. A button of the first kind opens controller map 0 to 2.
void feAddKeyConfigButton(std::string_view label, int x, int y, int map);
void feDeleteKeyConfigButtons();
void feAddMovieTestButton(std::string_view label, int x, int y);
void feDeleteMovieTestButton();

// --- For the menu's loop

void feFreeMainButtons();
void fePanelLoad();
void fePanelFree();
void fePanelStart();
void fePanelRefresh();  // when it has moved
