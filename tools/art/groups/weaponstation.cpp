// The weapons station.
#include "game/station/layout/weapons.h"
#include "tools/art/banks.h"

namespace make {
namespace {

namespace layout = stationLayout::weapons;

void paintButtons(StationPainter& painter, std::span<const stationLayout::Button> places,
                  std::initializer_list<const char*> texts) {
    for (size_t i = 0; const char* const text : texts) painter.button(places[i++], text);
}

// Brackets in the corners, just outside of what the game draws.
void paintViewer(StationPainter& painter) {
    constexpr int length = 22;
    const Box box = layout::viewer.inset(-2);
    painter.panel({3, 11, 238, 203});
    for (const int x : {box.x, box.right() - length})
        for (const int y : {box.y, box.bottom() - 1})
            painter.back.fill({x, y, length, 1}, painter.accentInk(9));
    for (const int x : {box.x, box.right() - 1})
        for (const int y : {box.y, box.bottom() - length})
            painter.back.fill({x, y, 1, length}, painter.accentInk(9));
}

// Sights with nothing in them.
Canvas paintNoTarget(const StationPainter& painter) {
    Canvas canvas(layout::noSubtargets.width, layout::noSubtargets.height, ink(0));
    canvas.paint(canvas.all(), [&](float x, float y) {
        const float dx = std::abs(x - 78.5f), dy = std::abs(y - 62.5f), away = std::hypot(dx, dy);
        const float rings = std::min(std::abs(away - 52), std::abs(away - 30)) - 0.5f;
        const float hairs = std::max({std::min(dx, dy) - 0.5f, 12 - away, away - 60});
        return faded(painter.panelInk(5), cover(std::min(rings, hairs)));
    });
    painter.write(canvas, painter.letters.small, {0, 130, canvas.width, 12}, "NO SHIP TARGETED",
                  painter.panelInk(11), Align::centre, 1);
    return canvas;
}

void paintTarget(StationPainter& painter) {
    painter.panel({244, 11, 182, 203});

    painter.panel({429, 11, 208, 203}, "TARGET SYSTEMS");
    painter.label({445, 35, 180, 12}, "CHOOSE WHAT THE GUNNERS AIM AT", Align::left);
    painter.addPicture("weapl", paintNoTarget(painter));
    for (const bool chosen : {false, true}) {
        constexpr auto place = layout::subtarget(0);
        Canvas mark(place.box.width, place.box.height, ink(0));
        mark.paint(mark.all(), [&](float x, float y) {
            const float away = std::hypot(x - 7.5f, y - 7.5f), ring = std::abs(away - 5.5f) - 0.6f;
            return chosen ? faded(painter.accentInk(12), cover(std::min(ring, away - 3)))
                          : faded(painter.panelInk(9), cover(ring));
        });
        painter.putOnSheet(chosen ? place.down : place.up, mark);
    }
}

void paintOrders(StationPainter& painter) {
    painter.panel({3, 218, 238, 85}, "GUNNERS");
    painter.heading({150, 218, 84, 20}, "AIMING");
    paintButtons(painter, layout::fireModes, {"FIRE AT WILL", "TARGET ONLY", "CEASE FIRE"});
    paintButtons(painter, layout::aimModes, {"AUTOMATIC", "BORE SIGHT"});

    painter.panel({427, 218, 210, 122}, "TARGET");
    painter.heading({546, 218, 84, 20}, "AMONG");
    painter.targetControls(layout::targeting);
    painter.label({432, 260, 105, 10}, "CLEAR");
    painter.button(layout::lock, "LOCK");
    painter.label({430, 307, 106, 10}, "A LOCKED TARGET");
    painter.label({430, 318, 106, 10}, "IS FOUND AGAIN");
}

void paintTractor(StationPainter& painter) {
    painter.panel({244, 218, 182, 90}, "TRACTOR BEAM");
    painter.powerControls(layout::tractorPower);
    painter.button(layout::tractor);
}

void paintBanks(StationPainter& painter) {
    painter.panel({3, 351, 332, 118});
    painter.button(layout::bankOnOff(0), Sign::power);
    paintExpandButton(painter, layout::expand(0));
    paintArcControls(painter, layout::arcButtons, layout::lamps);

    painter.panel({244, 311, 182, 37});
    constexpr std::pair<int, const char*> keys[] = {
        {254, "CHARGE"}, {310, "125-150%"}, {374, "MORE"}};
    for (int strain = 0; const auto& [x, text] : keys) {
        painter.back.copy(arcLamp(strain++), x, 317);
        painter.label({x + 13, 317, 50, 10}, text, Align::left);
    }
    painter.label({248, 332, 174, 10}, "THE ARROWS OPEN A BANK'S ARCS");
}

void paint(StationPainter& painter) {
    painter.title({3, 304, 238, 46}, "WEAPONS");
    paintViewer(painter);
    paintTarget(painter);
    paintOrders(painter);
    paintTractor(painter);
    paintBanks(painter);
    painter.panel({338, 350, 299, 119});
    painter.write(painter.back, painter.letters.small, {494, 340, 100, 10}, "OWN SHIELDS",
                  painter.accentInk(12), Align::left, 1);
    painter.edgeHints();
}

}  // namespace

Made makeGroup(const fs::path&) { return paintStation("weap", paint); }

}  // namespace make
