#include "game/shell/mappan.h"

#include "base/state.h"
#include "game/station/space/map.h"

#include <algorithm>

namespace {

constexpr int firstStep = 2, stepGrowth = 5, largestStep = 100;
constexpr int lastMode = 4, lastModeBits = 0x20 | 0x80;

struct MapPan {
    int step = firstStep;
    int mode = 1;
};
ProgramState<MapPan> pan;

void stepMode(bool forward) {
    const int now = pan->mode & 7;
    if (forward && now < lastMode)
        pan->mode = now * 2 | (now * 2 == lastMode ? lastModeBits : 0);
    else if (!forward && now > 1)
        pan->mode = now / 2;
}

}  // namespace

int mapPanMode() { return pan->mode; }

void mapPanKeyHandler(int kind, int event) {
    const bool turns = kind >= panLeft && kind <= panDown;
    if (event == 1 && turns) {
        mapSetRotation(0, 0);
        pan->step = firstStep;
        return;
    }
    if (event == 0 && turns) {
        const int step = pan->step;
        switch (kind) {
            case panLeft:
                mapSetRotation(0, -step);
                break;
            case panRight:
                mapSetRotation(0, step);
                break;
            case panUp:
                mapSetRotation(-step, 0);
                break;
            default:
                mapSetRotation(step, 0);
                break;
        }
        pan->step += stepGrowth;
    }
    if (kind == modeForward || kind == modeBack) stepMode(kind == modeForward);
    pan->step = std::min(pan->step, largestStep);
}
