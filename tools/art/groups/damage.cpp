// The damage control station.
#include "game/station/layout/damage.h"

#include "tools/art/hulls.h"
#include "tools/art/stationpainter.h"

namespace make {
namespace {

namespace layout = stationLayout::damage;

// The people's cruiser on a drawing board.
Canvas paintShip(const StationPainter& painter) {
    constexpr Box box = layout::bankPanel;
    const Hull hull = makeHull(painter.people);
    Canvas large(3 * box.width, 3 * box.height);
    render(large, hull.model, hull.images,
           {.heading = 112, .pitch = -14, .bank = -24, .position = {0, 0, 600}, .zoom = 3.9f});
    const Canvas ship = large.scaled(box.width, box.height);

    Canvas canvas(box.width, box.height, ink(0));
    canvas.paint(canvas.all(), [&](float x, float y) {
        return faded(painter.panelInk(1), int(x) % 12 == 11 || int(y) % 12 == 7);
    });
    canvas.paint(canvas.all(), [&](float x, float y) {
        const Ink seen = ship.at(int(x), int(y));
        const float light = std::sqrt(clamp01(std::max({seen.r, seen.g, seen.b})));
        return faded(painter.panelInk(2 + int(13 * light)), seen.a);
    });
    return canvas;
}

void paintRepairPanel(StationPainter& painter, Box box, const char* name) {
    painter.panel(box, name);
    const layout::Row row = layout::systemRow(0);
    const auto column = [&](Box under, const char* text) {
        const Box place{under.x - 8, box.y, under.width + 16, 20};
        painter.write(painter.back, painter.letters.small, place, text, painter.accentInk(12),
                      Align::centre);
    };
    column(row.efficiency, "STATE");
    column(row.level, "DAMAGE");
    column(row.slider.track, "SHARE OF WORK");
    column(row.lock.box, "LOCK");
    column(row.time, "READY IN");
}

void paintGroup(StationPainter& painter, int firstRow, const char* name) {
    const int y = firstRow - 15, left = 24 + widthOf(painter.letters.small, name);
    painter.label({18, y, 200, 10}, name, Align::left);
    painter.rule({left, y + 5, 426 - left, 1});
}

void paintRows(StationPainter& painter) {
    paintRepairPanel(painter, {8, 62, 432, 112}, "FRAME");
    paintGroup(painter, 98, "HULL AND GENERATORS");
    painter.label({18, 158, 408, 10}, "WHAT ONE SYSTEM GAINS, THE UNLOCKED ONES GIVE");
    paintRepairPanel(painter, {8, 179, 432, 289}, "SYSTEMS");
    paintGroup(painter, 216, "BOARDING");
    paintGroup(painter, 267, "CREW");
    paintGroup(painter, 318, "DETECTION");
    paintGroup(painter, layout::firstClosingRow, "COMBAT");
    painter.button(layout::lockAt(0, 0), Sign::lock);
    painter.button(layout::bankButton(0));
}

void paintMacros(StationPainter& painter) {
    painter.panel({448, 14, 184, 210}, "MACROS");
    painter.rule({462, layout::macroHeading.bottom() + 3, 156, 1});
    painter.macroControls(layout::macros);
    painter.label({452, 190, 176, 10}, "A NUMBER APPLIES ITS ORDERS");
    painter.label({452, 202, 176, 10}, "CLICK A NAME TO CHANGE IT");
}

void paintClock(StationPainter& painter) {
    painter.panel({448, 228, 184, 60});
    painter.missionClock(layout::clock);
}

void paintPower(StationPainter& painter) {
    painter.panel({448, 290, 184, 54});
    painter.powerControls(layout::power);
    painter.label({496, 331, 72, 10}, "POWER");
    painter.label({564, 331, 58, 10}, "PRIORITY", Align::right);
}

void paint(StationPainter& painter) {
    painter.title({8, 14, 432, 44}, "DAMAGE CONTROL");
    paintRows(painter);
    paintMacros(painter);
    paintClock(painter);
    paintPower(painter);
    painter.panel({448, 347, 184, 127}, "WEAPON BANKS");
    painter.addPicture("damgp", paintShip(painter));
    painter.edgeHints();
}

}  // namespace

Made makeGroup(const fs::path&) { return paintStation("damg", paint); }

}  // namespace make
