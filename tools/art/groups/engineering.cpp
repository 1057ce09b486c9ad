// The engineering station.
#include "game/station/layout/engineering.h"

#include "tools/art/banks.h"

namespace make {
namespace {

namespace layout = stationLayout::engineering;
using stationLayout::ArcButtons;
using stationLayout::ArcLamps;

// --- The rows

void paintGroup(StationPainter& painter, int top, int bottom, const char* name) {
    painter.panel({6, top, 333, bottom - top}, name);
    painter.write(painter.back, painter.letters.small, {272, top, 59, 20}, "PRIORITY",
                  painter.panelInk(12), Align::right);
}

void paintRows(StationPainter& painter) {
    using namespace layout;
    paintGroup(painter, 14, 63, "REPAIR");
    paintGroup(painter, 66, 133, "DRIVES");
    painter.label({119, 117, 40, 10}, "OFF", Align::left);
    painter.label({239, 117, 40, 10}, "FULL", Align::right);
    paintGroup(painter, 182, 239, "MARINES");
    paintGroup(painter, 239, 278, "MEDICAL");
    paintGroup(painter, 278, 334, "SCIENCE");
    paintGroup(painter, 334, 473, "TACTICAL");

    painter.panel({6, 136, 333, 43});
    painter.label({16, 141, 313, 10}, "A SLIDER ASKS FOR POWER; ITS BAR SHOWS WHAT ARRIVES.");
    painter.label({16, 152, 313, 10}, "WHEN POWER RUNS SHORT, PRIORITY 1 IS SERVED FIRST");
    painter.label({16, 163, 313, 10}, "AND PRIORITY 9 LAST.");

    for (const int y :
         {damageControlRow, securityRow, transporterRow, sensorsRow, ecmRow, tractorRow})
        painter.slider(slider(y));
    painter.slider(impulse);
    painter.slider(warp);
    painter.button(onOff(0), Sign::power);
    painter.button(alert);
    // The arrows say which way the number goes.
    for (const auto& [arrow, sign] :
         {std::pair(priority(0).up, Sign::up), {priority(0).down, Sign::down}}) {
        painter.putOnSheet(arrow.normal, smallArrow(arrow.box, sign, painter.panelInk(12)));
        painter.putOnSheet(arrow.pressed, smallArrow(arrow.box, sign, painter.accentInk(13)));
    }
}

void paintBanks(StationPainter& painter) {
    constexpr Box area = layout::bankArea;
    constexpr const char* arcs[] = {"FORE", "AFT", "PORT", "STARBOARD", "DORSAL", "VENTRAL"};
    Canvas overview(area.width, area.height, ink(0)), panel = overview;
    panel.bevel(panel.all(), painter.accentInk(6), painter.accentInk(6));
    for (int arc = 0; const char* const name : arcs) {
        const int x = layout::firstLamp(0).x - area.x + arc * ArcLamps::pitch;
        painter.write(overview, painter.letters.small, {x, 4, ArcLamps::side, 10}, {name, 1},
                      painter.panelInk(11), Align::centre);
        overview.fill({x + 4, 17, 1, area.height - 20}, painter.panelInk(1));
        const Box button = layout::arcButtons.state.box.moved(0, arc++ * ArcButtons::rowHeight);
        painter.write(panel, painter.letters.small,
                      {0, button.y - area.y, button.x - area.x - 5, button.height}, name,
                      painter.panelInk(11), Align::right);
    }
    painter.addPicture("engp", overview);
    painter.addPicture("engk", panel);
    paintExpandButton(painter, layout::expand(0));
    paintArcControls(painter, layout::arcButtons, layout::lamps);
}

// --- The gauges

Canvas paintDot(Ink colour, bool lit) {
    Canvas dot(layout::DotGauge::side, layout::DotGauge::side, ink(0));
    dot.paint(dot.all(), [&](float x, float y) {
        const float away = std::hypot(x - 4.5f, y - 4.5f);
        return faded(colour, cover(lit ? away - 4.2f : std::abs(away - 3.6f) - 0.5f));
    });
    return dot;
}

void paintGauges(StationPainter& painter) {
    constexpr Box area = layout::gauges;
    painter.panel({344, 265, 293, 208}, "POWER BALANCE");
    painter.heading({area.x + 8, 287, 76, 16}, "RESERVE", Align::centre);
    painter.heading({area.x + 122, 287, 76, 16}, "IN USE", Align::centre);

    Canvas sockets(area.width, area.height, ink(0));
    for (const layout::DotGauge& gauge : {layout::reserve, layout::inUse})
        for (int i = 0; i < gauge.dotCount; i++)
            sockets.copy(paintDot(painter.panelInk(4), false), gauge.dot(i).x - area.x,
                         gauge.dot(i).y - area.y);
    painter.addPicture("engr", sockets);

    constexpr const char* sources[] = {"AUXILIARY CELLS", "IMPULSE REACTOR", "WARP CORE"};
    constexpr const char* uses[] = {"WEAPONS, SHIELDS", "OTHER SYSTEMS", "DRIVES"};
    const Ink inks[] = {painter.accentInk(10), painter.panelInk(7), ink(Ramp::grey, 14)};
    for (int share = 0; share < 3; share++) {
        const Canvas dot = paintDot(inks[share], true);
        const int y = 456 - 12 * share;
        painter.putOnSheet(layout::shareDots[share], dot);
        painter.back.copy(dot, 376, y);
        painter.label({389, y, 100, 9}, sources[share], Align::left);
        painter.back.copy(dot, 504, y);
        painter.label({517, y, 110, 9}, uses[share], Align::left);
    }
}

// --- Self-destruct

// The red button under its striped cover, which parts in the middle.
Canvas paintDestruct(const StationPainter& painter, float open, bool pressed) {
    Canvas canvas(layout::destruct.width, layout::destruct.height, ink(0));
    canvas.paint(canvas.all(), [&](float x, float y) {
        const float away = std::hypot(x - 46, y - 55);
        return faded(ink(Ramp::red, away > 36 ? 4 : pressed ? 11 : 8), cover(away - 40));
    });
    painter.write(canvas, painter.letters.label, {0, 47, canvas.width, 16}, "CONFIRM", ink(0),
                  Align::centre, 1);

    const int half = canvas.height / 2, shift = int(smooth(0, 1, open) * float(half - 8));
    for (const bool upper : {true, false}) {
        Canvas leaf(canvas.width, half, painter.panelInk(3));
        leaf.paint({0, upper ? half - 9 : 0, leaf.width, 9}, [&](float x, float y) {
            return int(x + y) / 8 % 2 ? ink(Ramp::amber, 10) : ink(0);
        });
        leaf.bevel(leaf.all(), painter.panelInk(7), painter.panelInk(1));
        painter.write(leaf, painter.letters.label, {0, upper ? 0 : 9, leaf.width, half - 9},
                      upper ? "SELF" : "DESTRUCT", ink(Ramp::red, 11), Align::centre, 2);
        canvas.copy(leaf, 0, upper ? -shift : half + shift);
    }
    return canvas;
}

void paintSelfDestruct(StationPainter& painter) {
    constexpr int frameCount = 12, frameMs = 50;
    painter.panel({539, 68, 98, 193}, "SCUTTLE");
    painter.label({542, 92, 92, 10}, "PRESS TWICE");
    painter.label({542, 103, 92, 10}, "WITHIN 5 SECONDS");
    painter.label({542, 233, 92, 10}, "THE CORE BREACHES");
    painter.label({542, 244, 92, 10}, "10 SECONDS LATER");
    painter.putOnSheet(layout::destructIdle.up, paintDestruct(painter, 0, false));
    painter.putOnSheet(layout::destructArmed.up, paintDestruct(painter, 1, false));
    painter.putOnSheet(layout::destructArmed.down, paintDestruct(painter, 1, true));

    std::vector<Canvas> frames;
    for (int i = 0; i < frameCount; i++)
        frames.push_back(paintDestruct(painter, float(i) / (frameCount - 1), false));
    painter.addAnimation("enga", frames, frameMs);
    std::ranges::reverse(frames);
    painter.addAnimation("enga2", frames, frameMs);
}

void paint(StationPainter& painter) {
    painter.title({344, 14, 293, 50}, "ENGINEERING");
    paintRows(painter);
    paintBanks(painter);
    painter.panel({344, 68, 191, 193}, "POWER MACROS");
    painter.macroControls(layout::macros);
    paintGauges(painter);
    paintSelfDestruct(painter);
    painter.edgeHints();
}

}  // namespace

Made makeGroup(const fs::path&) { return paintStation("eng", paint); }

}  // namespace make
