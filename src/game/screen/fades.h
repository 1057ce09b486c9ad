// Fades of the whole picture through the palette. The game stands still meanwhile.
#pragma once

#include "Wbx/color.h"

void paletteFade(const ColorPalette& from, const ColorPalette& to, float milliseconds);
void paletteFadeIn(float milliseconds);   // from black
void paletteFadeOut(float milliseconds);  // the mouse pointer doesn't fade with the picture

// The colour's parts are shares of half the full brightness.
void paletteFadeToColor(float red, float green, float blue, float milliseconds);
void paletteFadeFromColor(float red, float green, float blue, float milliseconds);
