// Icons: small pictures shown through sprites, right under every palette, and the loader of
// numbered pictures as one sprite.
//
// Each icon keeps its pixels as loaded. Whenever its sprite is drawn, they are copied anew and
// mapped to the palette in use, so an icon stays correct whatever palette a screen brings.
#pragma once

#include "engine3d/sprite.h"

#include <memory>
#include <string_view>

// Null when the picture can't be loaded. A "%d" in the name becomes 0.
SpriteInstance* iconLoad(int spriteFlags, std::string_view pattern, const Vector& position,
                         float pixelSize);
void iconFree(SpriteInstance* sprite);
int iconMgrClose();  // complains about icons that are still there, and tells how many

// The pictures of a pattern from the first number on, up to one that is missing; null without any.
// The pictures of a solid sprite have their alpha in the ".opa" files of the same names.
std::unique_ptr<SpriteTemplate> loadNumberedSprite(std::string_view pattern, int flags, int& width,
                                                   int& height, float pixelSize, int first = 1);
