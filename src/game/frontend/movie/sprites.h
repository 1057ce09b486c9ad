// Movie sprites: small movies with a mask, which play over the picture of a bridge.
#pragma once

#include "game/core/paths.h"
#include "Wbx/handle.h"
#include "Wbx/rects.h"

#include <functional>

struct MovieSprite;
void movieSpriteFree(MovieSprite* sprite);
using MovieSpritePtr = Handle<MovieSprite, movieSpriteFree>;

// Null when a file is missing or damaged, or sixteen exist. A rate of -1 is 10.
MovieSpritePtr movieSpriteCreate(const GamePath& movie, const GamePath& alpha, int x, int y,
                                 int priority, int framesPerSecond, int window);
// Another movie of the same size. When that can't be had, the old one stays and has ended anew.
void movieSpriteOpen(MovieSprite* sprite, const GamePath& movie, const GamePath& alpha);
// Asked once after the end: whether its last frame stays. Otherwise the sprite vanishes.
void movieSpriteSetTest(MovieSprite* sprite, std::function<bool()> stays);
void movieSpriteRemove(MovieSprite* sprite);  // it no longer steps

void movieSpritesDraw();                      // steps them, and draws them into their windows
void movieSpritesDrawClip(const Rect& view);  // the parts within a rectangle that was drawn anew
void movieSpritesRefresh();
void movieSpritesResetRate();  // each has a frame due
void movieSpritesFree();
