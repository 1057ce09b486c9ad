// The clock that helm and damage control show.
#pragma once

#include "game/station/frame/screen.h"

// How far the mission is from its deadline, before or after it. With a refresh.
void stationDrawMissionClock(const StationScreen& screen, const stationLayout::MissionClock& place);
