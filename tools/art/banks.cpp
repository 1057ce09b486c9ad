#include "tools/art/banks.h"

namespace make {

using stationLayout::ArcLamps;

Canvas arcLamp(int strain) {
    constexpr Ramp ramps[] = {Ramp::green, Ramp::amber, Ramp::red};
    const Ramp ramp = ramps[strain];
    Canvas lamp(ArcLamps::side, ArcLamps::side, ink(ramp, 3));
    // Its height tells the same as its color.
    const int height = 4 + 2 * strain;
    lamp.fill({1, lamp.height - 1 - height, lamp.width - 2, height}, ink(ramp, strain == 2 ? 9 : 11));
    return lamp;
}

void paintArcControls(StationPainter& painter, const stationLayout::ArcButtons& buttons,
                      const ArcLamps& lamps) {
    painter.button(buttons.state);
    painter.button(buttons.level);
    Canvas blank(buttons.level.box.width, buttons.level.box.height, ink(0));
    blank.bevel(blank.all(), painter.panelInk(2), painter.panelInk(2));
    painter.putOnSheet(buttons.blank, blank);
    for (int strain = 0; const auto spot : {lamps.charging, lamps.overloaded, lamps.strained})
        painter.putOnSheet(spot, arcLamp(strain++));
}

void paintExpandButton(StationPainter& painter, const stationLayout::Button& place) {
    const Box box = place.box;
    painter.putOnSheet(place.up, painter.buttonPicture(box.width, box.height, false, Sign::right));
    painter.putOnSheet(place.down, painter.buttonPicture(box.width, box.height, true, Sign::left));
}

}  // namespace make
