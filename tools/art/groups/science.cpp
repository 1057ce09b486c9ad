// The science station.
#include "game/station/layout/science.h"

#include "tools/art/stationpainter.h"

namespace make {
namespace {

namespace layout = stationLayout::science;

// Dim, so that a dot of one pixel stands out. The rings are 30, 60 and 90 degrees off the axis.
Canvas paintScope(const StationPainter& painter, bool fore) {
    constexpr float abeam = layout::scopeRadius + 2, rim = 51, middle = 57.5f;
    Canvas canvas(layout::foreScope.width, layout::foreScope.height, ink(0));
    const auto draw = [&](Ink colour, auto distance) {
        canvas.paint(canvas.all(), [&](float x, float y) {
            const float dx = x - middle, dy = y - middle;
            return faded(colour, cover(distance(dx, dy, std::hypot(dx, dy))));
        });
    };
    draw(painter.panelInk(1), [](float, float, float away) { return std::abs(away - 47) - 4; });
    draw(painter.panelInk(2), [](float dx, float dy, float away) {
        const float hairs =
            std::max({std::min(std::abs(dx), std::abs(dy)), 7 - away, away - abeam});
        return std::min({hairs, std::abs(away - 20.5f), std::abs(away - 35.5f)}) - 0.5f;
    });
    draw(painter.panelInk(4),
         [](float, float, float away) { return std::abs(away - abeam) - 0.5f; });
    draw(painter.panelInk(8), [](float dx, float dy, float away) {
        const float beside = std::abs(std::remainder(std::atan2(dy, dx), 0.2618f)) * away;
        return std::max(beside - 0.5f, std::abs(away - 48.5f) - 2);
    });
    draw(fore ? painter.accentInk(9) : painter.panelInk(7),
         [](float, float, float away) { return std::abs(away - rim) - 0.7f; });
    return canvas;
}

void paintScopes(StationPainter& painter) {
    painter.panel({4, 57, 320, 150}, " ");
    painter.heading({layout::aftScope.x, 57, layout::aftScope.width, 20}, "AFT", Align::centre);
    painter.heading({layout::foreScope.x, 57, layout::foreScope.width, 20}, "FORE", Align::centre);
    painter.addPicture("scir1", paintScope(painter, true));
    painter.addPicture("scir2", paintScope(painter, false));

    constexpr std::pair<uint32_t, const char*> keys[] = {
        {0x3050FF, "FRIEND"}, {0xFF2010, "OTHER"}, {0xFFFFFF, "BODY"}, {0xA0A0A0, "FAINT"}};
    for (int y = 90; const auto& [colour, text] : keys) {
        painter.back.fill({298, y + 1, 3, 1}, ink(colour));
        painter.back.fill({299, y, 1, 3}, ink(colour));
        painter.label({279, y + 6, 42, 10}, text);
        y += 26;
    }
}

// Scales along the edges, just outside of what the game draws.
void paintViewer(StationPainter& painter) {
    constexpr Box box = layout::viewer.inset(-1);
    painter.panel({328, 10, 308, 332}, "CONTACT");
    painter.label({box.x, 33, box.width, 10}, "THE TARGET, OR ELSE YOUR OWN SHIP");
    painter.field(layout::viewer);
    for (int i = 0; i <= 20; i++) {
        const int x = box.x + i * (box.width - 1) / 20, length = i % 5 ? 2 : 5;
        const Ink colour = i % 5 ? painter.panelInk(7) : painter.accentInk(9);
        painter.back.fill({x, box.bottom(), 1, length}, colour);
        painter.back.fill({x, box.y - length, 1, length}, colour);
    }
}

void paintTarget(StationPainter& painter) {
    painter.panel({4, 211, 320, 131}, "AMONG");

    painter.heading({120, 211, 110, 20}, "TARGET");
    painter.targetControls(layout::targeting);
    painter.button(layout::scan, "SCAN");
    painter.label({118, 307, 116, 10}, "WHAT A SCAN FINDS");
    painter.label({118, 318, 116, 10}, "IS LISTED BELOW");

    painter.rule({237, 238, 1, 94});
    painter.heading({244, 211, 64, 20}, "PROBES", Align::centre);
    painter.field(layout::probeCount);
    painter.label({244, 278, 64, 10}, "ABOARD");
    painter.button(layout::probe, "LAUNCH");
}

void paintPower(StationPainter& painter) {
    painter.panel({366, 346, 270, 124}, "POWER");
    for (const stationLayout::PowerControls& place : {layout::scanners, layout::ecm}) {
        painter.powerControls(place);
        painter.label({573, place.priority.box.y, 56, 18}, "PRIORITY", Align::left);
    }
    painter.rule({378, 415, 246, 1});
}

void paint(StationPainter& painter) {
    painter.title({4, 10, 320, 44}, "SCIENCE");
    paintScopes(painter);
    paintViewer(painter);
    paintTarget(painter);
    painter.panel({4, 346, 189, 124}, "CONDITION");
    painter.panel({196, 346, 167, 124}, "FINDINGS");
    painter.scrollBar(layout::detailsBar);
    paintPower(painter);
    painter.edgeHints();
}

}  // namespace

Made makeGroup(const fs::path&) { return paintStation("sci", paint); }

}  // namespace make
