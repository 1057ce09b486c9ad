// Ready-made dialogs: messages, questions, text, numbers and lists.
//
// A dialog opens its window, polls the input until it is answered, and closes it again; meanwhile
// the poll runs the game on. A request to quit ends each of them as if it were cancelled. Without
// a window system, or when the window can't be made, the answer is -1.
#pragma once

#include "Wbx/menus.h"
#include "Wbx/notices.h"

#include <functional>
#include <span>
#include <string>
#include <string_view>

// The program's name. The first call also finds out whether another copy runs.
void winsysSetTitle(std::string_view title);
const std::string& winsysGetTitle();
void winsysReleaseTitle();  // another copy may take the name
int winsysIsSecondInstance();
// In the system's box or, when it has none, in ours.
int winsysFatalMessage(std::string_view text);

// Color -1: the usual one.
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

// The widest of the texts in the current font.
int winsysTextListWidth(std::span<const std::string> texts);

// ---- For loops that wait for an answer in a window ----

// The next event. Esc as soon as the game shall end or the window is gone.
int winsysDialogEvent(int window);
