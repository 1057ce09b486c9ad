// The game's antialiased fonts, for font ids 100 to 200.
//
// Their pixels are coverage levels, 0 to 7, which blend the text's colour over what lies below.
// Start-up loads the fonts and registers aafManager(), and from then on windows, buttons and
// dialogs use them through the current font. Head-up display, chat and credits call the printers
// for the 3D view's back buffer directly.
#pragma once

#include "Wbx/font.h"

#include <cstdint>
#include <span>
#include <string_view>

[[nodiscard]] int aafLoadFonts();  // -1 when there is no font at all
void aafFreeFonts();
FontManager aafManager();

int aafSelectFont(int id);  // a font that isn't there leaves the current one
int aafGetCurrentFont();    // 0 to 15

int aafGetLineHeight();
int aafGetSpacing();
int aafGetLeading();  // rows below the baseline
int aafGetSpaceWidth();
int aafGetCharWidth(uint8_t character);
int aafGetStringWidth(std::string_view text);
int aafGetStringWidthN(std::string_view text, int count);  // of the first characters
int aafGetMonoWidth(std::string_view text);
int aafGetStringArea(std::string_view text);
int aafGetMaxCharWidth();

void aafPrint(const TextTarget&, std::string_view text, int width, int colorAndFlags);

// These return how many characters they have drawn. Each is clipped at its image's edges.
int aafPrintFaded(const TextTarget&, std::string_view text, int width, int color, double factor);

// Into the back buffer. A colour key has red, green and blue from 0 to 31 in bits 16, 8 and 0.
int aafPrintShaded(std::string_view text, int x, int y, uint32_t colorKey);
// From here on x and y count from the current camera's corner of the screen.
int aafPrintToSurface(std::string_view text, int x, int y, uint32_t colorKey, double alpha);
int aafPrintToBuffer16(std::string_view text, int x, int y, std::span<const uint32_t, 256> ramp);
// The dark edge of a text that is printed there next, for one that may lie over a sun.
void aafPrintRim(std::string_view text, int x, int y, double alpha = 1);
