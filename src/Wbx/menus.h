// Pop-up menus, and menu bars in windows with the menus that hang from them.
//
// An empty item is a separator. A pull-down opens by its title or by its hot key, which the input
// poll offers to all bars; the chosen item comes as the next event.
#pragma once

#include "Wbx/rects.h"

#include <span>
#include <string>
#include <string_view>
#include <vector>

struct PullDown {
    Rect title;      // in the window
    int button = 0;  // over the title
    int hotKey = -1;
    std::vector<std::string> items;
    int itemColor = 0;
    int fillColor = 0;
};

struct MenuBar {
    int window = 0;
    Rect rect;  // in the window
    std::vector<PullDown> pullDowns;
    int textColor = 0;
    int fillColor = 0;
};
constexpr int maxPullDowns = 15;

// The chosen item, or -1.
int winsysPopupMenu(std::span<const std::string> items, int x, int y, int color);
int winsysPopupCreate(std::span<const std::string> items, int x, int y, int itemColor,
                      int fillColor, Rect& out);
// Also, below -1, the request of another pull-down: popupRequest(index).
int winsysPopupRun(int window, const Rect& rect, std::span<const std::string> items, int itemColor,
                   int fillColor, const MenuBar* bar, int pullDown);
constexpr int popupRequest(int pullDown) { return -2 - pullDown; }

int winsysMenuBarCreate(int window, int x, int y, int width, int height, int textColor,
                        int fillColor);
int winsysMenuBarAdd(int window, int x, std::string_view title, int hotKey,
                     std::span<const std::string> items, int itemColor, int fillColor);
void winsysMenuBarDelete(int window);
// Runs a pull-down: its hot key when an item was chosen, or -1.
int winsysMenuBarOpen(const MenuBar& bar, int pullDown);
// Offers a key to the menu bars: the key, or the result of the menu that it opened.
int winsysMenuKey(int key);
