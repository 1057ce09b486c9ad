// The colours of windows and dialogs, and the texture that fills them.
//
// A colour word is a palette index, colorFill or one of six interface colours; text flags may
// stand above it. A colour scheme file replaces the six colours and the texture.
#pragma once

#include "Wbx/draw.h"

#include <optional>
#include <string_view>

constexpr int colorFill = 256;  // the window's fill: the fill texture, or else colorFace
constexpr int colorFace = 0x101;
constexpr int colorLight = 0x102;
constexpr int colorDark = 0x103;
constexpr int colorTitle = 0x104;
constexpr int colorMessage = 0x105;
constexpr int colorWarning = 0x106;

constexpr int textShadow = 0x10000;
constexpr int textUnderline = 0x20000;
constexpr int textMonospaced = 0x40000;
constexpr int textRefresh = 0x1000000;       // copy the printed area to the screen
constexpr int textNoBackground = 0x2000000;  // leave what lies between the letters
constexpr int textClip = 0x4000000;          // cut at the window's right edge

// The palette index that a colour word stands for, its flags kept. colorFill stays as it is while
// there is a texture.
int winsysColorIndex(int color);
int winsysBlackIndex();
const FillTexture* winsysFillTexture();  // null: none

void winsysResetColorScheme();
// A texture's name, then six lines of red, green and blue in percent. 0, or -1 without the file.
int winsysLoadColorScheme(std::string_view name);
// From an IFF picture with 256 colours, in those of the palette.
std::optional<FillTexture> winsysLoadFillTexture(std::string_view name);
