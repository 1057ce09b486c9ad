// The star-system editor's window for one body: a row for each property, which its first letter or
// its button edits. It works on a copy until "Keep Changes".
#pragma once

#include "game/names.h"

#include <string_view>

// Returns when the window is closed: true when the changes were kept.
bool syseditRunProperties(std::string_view title, WorldObject* body);

// The editor is laid out for 640 x 480. These give pixels of the real screen.
int syseditScaleX(int x);
int syseditScaleY(int y);
constexpr int syseditButtonWidth = 120, syseditButtonHeight = 16, syseditGap = 4;
constexpr int syseditRowHeight = syseditButtonHeight + syseditGap;

constexpr int syseditBoxX = 40, syseditBoxY = 200;  // of questions and messages, below the panel

// In the current window. A button's callback gets the first letter of its label.
void syseditDrawTitle(std::string_view title, int x, int y, int width);
void syseditAddButton(std::string_view label, int x, int y, void (*callback)(int key, int event));
