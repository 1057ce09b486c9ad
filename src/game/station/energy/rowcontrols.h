// The devices that only the rows of the engineering station have.
//
// Both follow what is changed elsewhere, and call `changed` only for the player's own hand.
#pragma once

#include "game/station/frame/screen.h"

// The power of the impulse or the warp drive. At its left end the drive is off.
class DriveSlider {
public:
    DriveSlider(StationScreen& screen, Resource* drive, std::function<void()> changed);
    DriveSlider(const DriveSlider&) = delete;

    void update();  // once a pass

private:
    int scaled(double power, int whole) const;
    void request(int position);
    void drawTrack() const;

    StationScreen& screen_;
    Ref<Resource> drive_;
    bool isWarp_;
    stationLayout::Slider place_;
    double top_;  // the power at its right end
    std::function<void()> changed_;
    ScrollDevicePtr device_;
    std::optional<float> shownRequest_;
};

// A system's priority, from 1 to 9, with two arrows. The ship's priority system shows a white 0.
class PriorityBox {
public:
    PriorityBox(StationScreen& screen, const stationLayout::ScrollBar& place, Resource* system,
                std::function<void()> changed);
    PriorityBox(const PriorityBox&) = delete;

    void update();  // once a pass, unless something lies over it
    bool keepsOrder() const;
    void redraw();  // when that has gone

private:
    int wantedPosition() const;
    void set(int position);

    StationScreen& screen_;
    Ref<Resource> system_;
    std::function<void()> changed_;
    ScrollDevicePtr device_;
    // How much earlier each part comes: an arc that is served before the rest of its bank stays so.
    std::vector<int> leads_;
};
