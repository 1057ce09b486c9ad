// The helm's four levers: warp factor and impulse speed, and the power that each drive asks for.
//
// The two speeds can't be pushed beyond what the drives' power allows, and sink with it.
#pragma once

#include "game/station/frame/screen.h"
#include "game/station/layout/helm.h"

class HelmDrives {
public:
    explicit HelmDrives(const StationScreen& screen);
    HelmDrives(const HelmDrives&) = delete;

    void readMouse();
    void followPower();  // moves the limits, and draws

private:
    struct PowerBar {
        Image unlit, lit;
    };

    Ship& ship() const { return *screen_.ship(); }
    // What a power lever asks for at its top; 0 for a drive that can't deliver.
    double warpScale() const;
    double impulseScale() const;

    ScrollDevicePtr makeLever(const stationLayout::ScrollBar& place, int steps,
                              void (HelmDrives::*moved)(int), void (HelmDrives::*draw)() const);
    void placeLevers();

    void setWarp(int position);
    void setImpulse(int position);
    void setWarpPower(int position);
    void setImpulsePower(int position);

    void drawSegments(stationLayout::Box track, int from, int to,
                      stationLayout::helm::Segment state) const;
    void drawBar(stationLayout::Box track, const PowerBar& bar, double share) const;
    void drawWarp() const;
    void drawImpulse() const;
    void drawWarpPower() const;
    void drawImpulsePower() const;

    const StationScreen& screen_;
    Image segments_;
    PowerBar warpBar_, impulseBar_;
    ScrollDevicePtr warp_, impulse_, warpPower_, impulsePower_;
};
