#include "game/ship/show/staticcolors.h"

#include "base/state.h"

namespace {

ProgramState<StaticColors> colors;

}  // namespace

const StaticColors& sensorStaticColors() { return *colors; }

void sensorStaticColorsInit() {
    constexpr int full = 0x10000, whiteRgb15 = 0x7FFF;
    colors->white = colorRgb15ToIndex(whiteRgb15);
    colors->shades = colorShadeTableGet(colors->white);
    for (size_t k = 0; k < colors->greys.size(); ++k) {
        const int intensity = (static_cast<int>(k) - 7) * full / 7 + full;
        colors->greys[k] = colorIntensity(static_cast<uint32_t>(intensity), colors->white);
    }
}

void sensorStaticColorsFree() {
    if (colors->shades) colorShadeTableRelease(colors->white);
    *colors = {};
}
