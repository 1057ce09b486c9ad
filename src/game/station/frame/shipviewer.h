// A station's 3D view of a ship, in the model's own colors and the scene's light. The mouse doesn't
// turn it, and it pauses under the selection bar. For more, see bridge/viewer.h.
#pragma once

#include "game/station/frame/screen.h"

class StationViewer {
public:
    static constexpr float usualLight = 0.6f;

    StationViewer(StationScreen& screen, stationLayout::Box box);
    ~StationViewer() { close(); }
    StationViewer(const StationViewer&) = delete;

    void open(Ship* ship, float light = usualLight);  // without a ship, for a draw callback
    void close();
    bool isOpen() const { return open_; }
    Ship* shown() const;  // null once it has gone

    // Shows the own ship's target, or without one the own ship. True when that is a change.
    bool followTarget();
    void draw() const;  // another ship as the own one sees it

private:
    const StationScreen& screen_;
    stationLayout::Box box_;
    Ref<Ship> shown_;
    bool open_ = false;
};
