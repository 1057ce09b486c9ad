// The security station. The Crysand have none: see stationbar.cpp.
#include "game/station/layout/security.h"

#include "tools/art/stationpainter.h"

namespace make {
namespace {

namespace layout = stationLayout::security;

Canvas paintTeamFrame(Ink colour) {
    constexpr Box box = layout::teamPanel(0);
    Canvas canvas(box.width, box.height, ink(0));
    canvas.bevel(canvas.all(), colour, colour);
    return canvas;
}

// Three empty transporter pads.
Canvas paintFreeTeam(const StationPainter& painter) {
    Canvas canvas = paintTeamFrame(painter.panelInk(3));
    for (const float middle : {29.f, 59.f, 89.f})
        canvas.paint(canvas.all(), [&](float x, float y) {
            const float dx = x - middle;
            const float head = std::hypot(dx, y - 21) - 4;
            const float body = lineDistance(dx, y, 0, 32, 0, 38) - 6;
            const float legs = lineDistance(std::abs(dx), y, 2.5f, 40, 3, 54) - 2;
            const float pad = (std::abs(std::hypot(dx / 12, (y - 58) / 4) - 1) - 0.08f) * 5;
            return faded(painter.panelInk(3), cover(std::min({head, body, legs, pad})));
        });
    painter.write(canvas, painter.letters.small, {0, 70, canvas.width, 12}, "NOT ASSEMBLED",
                  painter.panelInk(8), Align::centre, 1);
    return canvas;
}

Canvas paintUsedTeam(const StationPainter& painter) {
    Canvas canvas = paintTeamFrame(painter.accentInk(6));
    canvas.fill({0, 10, canvas.width, canvas.height - 16}, ink(0));  // the texts need its width
    for (int x = 4; x < canvas.width - 4; x += 8) canvas.fill({x, 4, 6, 3}, painter.accentInk(5));
    return canvas;
}

void paintTeams(StationPainter& painter) {
    painter.panel({4, 14, 282, 274}, "AWAY TEAMS");
    painter.button(layout::teams[0]);
    painter.addPicture("secul", paintFreeTeam(painter));
    painter.addPicture("secud", paintUsedTeam(painter));

    painter.panel({4, 294, 282, 174}, "OBJECTIVE");
    painter.label({14, 319, 262, 10}, "TAKE THE BRIDGE, OR SABOTAGE A SYSTEM");
    painter.button(layout::objective(0));
}

void paintTarget(StationPainter& painter) {
    painter.panel({292, 58, 166, 208}, "TARGET");
    painter.button(layout::rangeDown, Sign::minus);
    painter.button(layout::rangeUp, Sign::plus);
    painter.button(layout::previous, Sign::left);
    painter.button(layout::next, Sign::right);

    painter.panel({292, 271, 166, 109}, "TEAM SIZE");
    painter.slider(layout::marines);
    painter.label({296, 363, 158, 10}, "SLIDE TO ASSEMBLE A TEAM");
    painter.panel({292, 385, 166, 85}, "TRANSPORTER");
}

void paintDrill(StationPainter& painter) {
    painter.panel({463, 271, 173, 89}, "BOARDING DRILL");
    constexpr const char* steps[] = {"BRING THEIR SHIELDS DOWN", "CLOSE IN, AND COME HERE",
                                     "POWER THE TRANSPORTERS", "ASSEMBLE A TEAM",
                                     "OBJECTIVE, TRANSPORT"};
    for (int i = 0; const char* step : steps) {
        const int y = 294 + 12 * i++;
        painter.write(painter.back, painter.letters.small, {472, y, 10, 12}, std::to_string(i),
                      painter.accentInk(12), Align::centre);
        painter.label({487, y, 144, 12}, step, Align::left);
    }
}

void paint(StationPainter& painter) {
    painter.title({292, 11, 344, 44}, "SECURITY");
    paintTeams(painter);
    paintTarget(painter);
    painter.panel({463, 58, 173, 208}, "OWN DECKS");
    paintDrill(painter);
    painter.panel({463, 365, 173, 105}, "POWER");
    painter.write(painter.back, painter.letters.small, {560, 365, 68, 20}, "PRIORITY",
                  painter.accentInk(12), Align::right);
    painter.powerControls(layout::securityPower);
    painter.powerControls(layout::transporterPower);
    painter.edgeHints();
}

}  // namespace

Made makeGroup(const fs::path&) { return paintStation("secu", paint, "vandm"); }

}  // namespace make
