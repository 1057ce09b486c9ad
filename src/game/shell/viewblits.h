// Ways to bring the 8-bit windows to the screen while there is a 3D view.
//
// The library's own functions draw them as they are, on a larger display scaled like everything
// else. The mixing set, for a paused game, lays them half transparent over the scene as it was when
// the set came in. The flip set leaves the scene where a window's pixel is colour 0. The front end
// has a set of its own (frontend/screenblit.h).
#pragma once

#include "Wbx/rects.h"
#include "Wbx/video.h"

#include <cstdint>

void mainSaveBlits();  // remembers the library's own functions, at start-up

// Chooses between the front end's set, the mixing one and the library's own, once a tick.
void mainChooseBlits();

void mainHookWbx();
void mainHookSrmr();
void mainHookFlip();
void mainFlipSetClip(const Rect& clip);  // where the flip set may leave the scene; empty at first

int mainSrmrBlit(const uint8_t* source, int pitch, int sourceRows, int sourceX, int sourceY,
                 int width, int height, int x, int y);
int mainSrmrBlitKeyed(const uint8_t* source, int pitch, int sourceRows, int sourceX, int sourceY,
                      int width, int height, int x, int y, int key);
int mainFlipBlit(const uint8_t* source, int pitch, int sourceRows, int sourceX, int sourceY,
                 int width, int height, int x, int y);
int mainFlipBlitRect(const uint8_t* source, int pitch, int sourceRows, int sourceX, int sourceY,
                     int width, int height, int x, int y);
int mainFlipBlitKeyed(const uint8_t* source, int pitch, int sourceRows, int sourceX, int sourceY,
                      int width, int height, int x, int y, int key);
