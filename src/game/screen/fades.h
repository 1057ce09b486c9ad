// Fades of the whole picture through the palette. The game stands still meanwhile.
#pragma once

#include "Wbx/color.h"

void paletteFade(const ColorPalette& from, const ColorPalette& to, float milliseconds);
void paletteFadeIn(float milliseconds);   // from black
void paletteFadeOut(float milliseconds);  // the mouse pointer doesn't fade with the picture
