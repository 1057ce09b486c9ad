// Text in a box of the current named window.
#pragma once

#include <string_view>

struct TextBox {
    int x = 0, y = 0, width = 0, height = 0;
    int font = 0;
};

void textBoxInit(TextBox& box, int x, int y, int width, int height, int font);
void textBoxDraw(const TextBox& box, std::string_view text, int color);
void textBoxClear(const TextBox& box);
void textBoxRefresh(const TextBox& box);  // the same
