// Choosing a target, as weapons and science do.
#pragma once

#include "game/station/frame/screen.h"

void stationAddTargetControls(StationScreen& screen, const stationLayout::TargetControls& place);
