// The middle of the weapons station: the tractor beam's power, its state, and the button that takes
// hold of the target, lets go of it, or breaks free of another's beam.
#pragma once

#include "game/station/frame/power.h"

// Only for a ship that has such a beam.
class TractorPanel {
public:
    explicit TractorPanel(StationScreen& screen);
    TractorPanel(const TractorPanel&) = delete;

    void update();  // once a pass

private:
    void drawStatus() const;

    StationScreen& screen_;
    PowerBox power_;
    std::optional<bool> repulses_;  // what the button says
};
