// Drawing into a window's picture, cut at its edges.
//
// What is drawn comes to the screen with the next winsysWindowDraw, or another refresh. Colours are
// those of Wbx/scheme.h.
#pragma once

#include <span>
#include <string>
#include <string_view>

void winsysWindowFillRect(int id, int x, int y, int width, int height, int color);
void winsysWindowPrint(int id, std::string_view text, int width, int x, int y, int flags);
// One text a line; an empty one becomes a separator when a width is given.
void winsysWindowPrintList(int id, std::span<const std::string> texts, int width, int x, int y,
                           int flags);
void winsysWindowDrawLine(int id, int x1, int y1, int x2, int y2, int color);
void winsysWindowDrawRectangle(int id, int x1, int y1, int x2, int y2, int color);
void winsysWindowDrawBevel(int id, int x1, int y1, int x2, int y2, int light, int dark);
void winsysWindowDrawBorder(int id);
void winsysWindowBrighten(int id, int x, int y, int width, int height);
