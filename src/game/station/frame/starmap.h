// The 3D map (space/map.h) as helm and library show it. It is open for as long as this lives.
#pragma once

#include "game/station/frame/interval.h"
#include "game/station/frame/screen.h"

class StationMap {
public:
    StationMap(Ship* ship, stationLayout::Box box, float cameraDistance);
    ~StationMap();
    StationMap(const StationMap&) = delete;

    void resetView();  // at rest, from the first direction and distance
    void slowDown();   // once a frame: its turning dies away

private:
    Interval slowing_{0.1};
};
