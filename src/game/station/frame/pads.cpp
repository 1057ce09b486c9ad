#include "game/station/frame/pads.h"

#include "base/state.h"
#include "game/bridge/viewer.h"
#include "game/screen/mousetarget.h"
#include "game/station/space/map.h"

namespace {

constexpr int firstStep = 2, stepGrowth = 5, largestStep = 100;
constexpr float firstRate = 0.05f, rateGrowth = 0.05f, largestRate = 0.5f;

struct Pad {
    int step = firstStep;
    float rate = firstRate;
};

struct Pads {
    Pad map, viewer;
};
ProgramState<Pads> pads;

void turn(Pad& pad, int direction, bool pressed, void (*rotate)(int, int)) {
    const int step = !pressed                                     ? 0
                     : direction == padUp || direction == padLeft ? -pad.step
                                                                  : pad.step;
    direction < padLeft ? rotate(0, step) : rotate(step, 0);
    pad.step = pressed ? std::min(pad.step + stepGrowth, largestStep) : firstStep;
}

void hear(Pad& pad, int direction, int event, void (*rotate)(int, int), void (*zoom)(float)) {
    if (event > eventRelease || direction < padUp || direction > padZoomOut) return;
    const bool pressed = event == eventPress;
    if (direction < padZoomIn) return turn(pad, direction, pressed, rotate);
    if (pressed) zoom(direction == padZoomIn ? pad.rate : -pad.rate);
    pad.rate = pressed ? std::min(pad.rate + rateGrowth, largestRate) : firstRate;
}

template <class Rotation>
void nudge(Rotation rates, int direction, bool pressed, void (*rotate)(int, int)) {
    constexpr int step = 5, tooFast = 100;
    if (!pressed) return rotate(0, 0);
    int& rate = direction < padLeft ? rates.y : rates.x;
    rate += direction == padUp || direction == padLeft ? -step : step;
    if (std::abs(rate) < tooFast) rotate(rates.x, rates.y);
}

}  // namespace

void stationMapPanZoom(int direction, int event) {
    hear(pads->map, direction, event, mapSetRotation, mapZoomBy);
}

void stationViewPanZoom(int direction, int event) {
    hear(pads->viewer, direction, event, viewerSetRotation, viewerZoomBy);
}

void stationTurnMap(int direction, bool pressed) {
    nudge(mapGetRotation(), direction, pressed, mapSetRotation);
}

void stationTurnViewer(int direction, bool pressed) {
    nudge(viewerGetRotation(), direction, pressed, viewerSetRotation);
}
