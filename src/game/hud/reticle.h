// The middle of the view: the reticle, the brackets round the target, and arrows toward what is
// out of sight. The brackets' colour tells which weapons can reach it.
#pragma once

#include "game/core/bridge.h"

void hudDrawReticleOverlay(Ship* player, int x, int y);
bool hudShipOnScreen(const Ship* ship);
void hudDrawTargetCorners(int left, int top, int right, int bottom, bool bright);

Bridge::ViewRect hudGetTargetViewRect();  // of the target's close view; empty while there is none

// Off, the present target is locked.
void hudSetTargetAutoSelect(bool on);
