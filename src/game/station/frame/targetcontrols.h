// Choosing a target and looking at it, as several stations do.
#pragma once

#include "game/station/frame/screen.h"

void stationAddTargetControls(StationScreen& screen, const stationLayout::TargetControls& place);

// The ship's model in its own colors and the scene's light; the mouse doesn't turn it. The caller
// draws and closes it (bridge/viewer.h).
void stationOpenViewer(const Ship* shown, stationLayout::Box box);
