// The clock that helm and damage control show.
#pragma once

#include "game/station/frame/screen.h"

// Weeks, days, hours, minutes and seconds of a duration, without its sign. A field's width includes
// the colon after it. With a refresh.
void stationDrawMissionClock(const StationScreen& screen, stationLayout::Box box, double seconds,
                             int fieldWidth, int separatorWidth, int font);
