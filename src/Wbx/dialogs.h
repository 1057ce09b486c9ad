// Ready-made dialogs, pop-up menus, menu bars and timed notices.
//
// A dialog opens its window, polls the input until it is answered, and closes it again; meanwhile
// the poll runs the game on. A request to quit ends each of them as if it were cancelled. Without
// a window system, or when the window can't be made, the answer is -1.
#pragma once

#include "Wbx/rects.h"

#include <functional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

// The program's name. The first call also finds out whether another copy runs.
void winsysSetTitle(std::string_view title);
const std::string& winsysGetTitle();
int winsysIsSecondInstance();
int winsysFatalMessage(std::string_view text);

int winsysMessageBox(std::string_view text, int x, int y, int color);
int winsysYesNoBox(std::string_view question, int x, int y, int color);
// 1 when the second button was chosen.
int winsysInfoBox(std::string_view title, std::span<const std::string> lines, int x, int y,
                  int color, std::string_view secondButton = {});

// 0 when accepted; the text is the default before and the answer after, at most maxLength long.
int winsysStringDialog(std::string& text, int maxLength, std::string_view prompt, int x, int y);
constexpr int numberStartsEmpty = 0xff;  // any of these bits: the field starts without a number
int winsysNumberDialog(int& value, int minimum, int maximum, int flags, std::string_view prompt,
                       int x, int y);
int winsysEditField(int window, std::string& text, int maxLength, int x, int y, int textColor,
                    int fillColor);

// Called for each choice; the list then stays open.
using ListChoice = std::function<void(std::span<const std::string> items, int index)>;
int winsysListDialog(std::string_view title, std::span<const std::string> items,
                     const ListChoice& callback, int x, int y, int color);
int winsysListDialogRun(std::string_view title, std::span<const std::string> items,
                        const ListChoice& callback, int x, int y, int color, int start);

// An empty item is a separator.
int winsysPopupMenu(std::span<const std::string> items, int x, int y, int color);
int winsysPopupCreate(std::span<const std::string> items, int x, int y, int itemColor,
                      int fillColor, Rect& out);
struct MenuBar;
// The chosen item, -1, or below -1 a request for another pull-down: popupOpen(index).
int winsysPopupRun(int window, const Rect& rect, std::span<const std::string> items, int itemColor,
                   int fillColor, const MenuBar* bar, int pullDown);
constexpr int popupOpen(int pullDown) { return -2 - pullDown; }

struct PullDown {
    Rect title;  // in the window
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

int winsysMenuBarCreate(int window, int x, int y, int width, int height, int textColor,
                        int fillColor);
int winsysMenuBarAdd(int window, int x, std::string_view title, int hotKey,
                     std::span<const std::string> items, int itemColor, int fillColor);
void winsysMenuBarDelete(int window);
// Runs a pull-down: its hot key when an item was chosen, which is posted as an event, or -1.
int winsysMenuBarOpen(const MenuBar& bar, int pullDown);
// Offers a key to the menu bars: the key, or the result of the menu that it opened.
int winsysMenuKey(int key);

// Short texts that stack up on the screen and go by themselves, or with a click.
void winsysNoticeInit();
int winsysNoticeShow(std::string_view text, int color);
void winsysNoticeSetDuration(int milliseconds);
void winsysNoticeRemoveAll();
void winsysNoticeTask(int flags);
void winsysNoticeClick(int button, int value);

// A debug output: a scrolling window, opened by the first text.
int winsysDebugWindowPrint(std::string_view text);
void winsysDebugWindowClose(int button, int value);

int winsysTextListWidth(std::span<const std::string> texts);
