// Space around the camera: its color, the dust that shows motion, and the far backdrops.
#pragma once

#include "game/names.h"
#include "game/world/atmosphere.h"
#include "game/world/belts.h"
#include "game/world/gascloud.h"
#include "game/world/nebula.h"
#include "game/world/puffs.h"

// 0 is open space. Any other palette index fogs the view in that color, and no shield works.
int spaceGetBackdropMode();
void spaceSetBackdropMode(int mode);

enum class DustState : int { automatic = 0, none = 1, points = 2, streaks = 3 };
void spaceSetDustState(DustState state);
void spaceDustAllocate(int count);
void spaceDustFree();
void spaceDustStreaks(float speed);  // draws the dust as fading lines toward the viewer

void systemUpdateFrame(Ship* viewed);  // draws dust and backdrops

int rangeClassFromDistanceSq(double distanceSq);  // 0, the nearest, to 4
