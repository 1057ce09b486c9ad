// Icons: small pictures shown through sprites, right under every palette, and the loader of
// numbered pictures as one sprite.
//
// Each icon keeps its pixels as loaded. Whenever its sprite is drawn, they are copied anew and
// mapped to the palette in use, so an icon stays correct whatever palette a screen brings.
#pragma once

#include "game/names.h"

#include <string_view>

struct Vector;

// Null when the picture can't be loaded. A "%d" in the name becomes 0.
Sprite* iconLoad(unsigned spriteFlags, std::string_view pattern, const Vector* position,
                 float pixelSize);
void iconFree(Sprite* sprite);
void iconMgrClose();  // complains about icons that are still there

// The pictures 1, 2, 3... of a pattern, up to the first that is missing; null without any.
Sprite* loadNumberedSprite(std::string_view pattern, unsigned flags, int* width, int* height,
                           float pixelSize);
