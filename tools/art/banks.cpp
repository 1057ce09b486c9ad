#include "tools/art/banks.h"

namespace make {

using stationLayout::ArcLamps;

Canvas arcLamp(int strain) {
    constexpr Ramp ramps[] = {Ramp::green, Ramp::amber, Ramp::red};
    const Ramp ramp = ramps[strain];
    Canvas lamp(ArcLamps::side, ArcLamps::side, ink(ramp, 3));
    // Its height tells the same as its color.
    const int height = 4 + 2 * strain;
    lamp.fill({1, lamp.height - 1 - height, lamp.width - 2, height},
              ink(ramp, strain == 2 ? 9 : 11));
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

Canvas smallArrow(Box box, Sign sign, Ink colour) {
    const bool upright = sign == Sign::up || sign == Sign::down;
    const float forward = sign == Sign::up || sign == Sign::left ? -1 : 1;
    Canvas canvas(box.width, box.height, ink(0));
    canvas.paint(canvas.all(), [&](float x, float y) {
        const float dx = x - float(box.width) / 2, dy = y - float(box.height) / 2;
        const float along = forward * (upright ? dy : dx), across = std::abs(upright ? dx : dy);
        return faded(colour, cover(std::max(-3 - along, across - 0.6f * (2.8f - along))));
    });
    return canvas;
}

void paintExpandButton(StationPainter& painter, const stationLayout::Button& place) {
    painter.putOnSheet(place.up, smallArrow(place.box, Sign::right, painter.panelInk(12)));
    painter.putOnSheet(place.down, smallArrow(place.box, Sign::left, painter.accentInk(13)));
}

}  // namespace make
