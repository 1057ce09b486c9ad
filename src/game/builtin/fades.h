// Fades of the whole picture through the palette, in 64 steps.
#pragma once

void paletteFadeIn(float milliseconds);
void paletteFadeOut(float milliseconds);
