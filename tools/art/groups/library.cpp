// The library station.
#include "game/station/layout/library.h"

#include "base/text.h"
#include "game/station/frame/pads.h"
#include "tools/art/stationpainter.h"

namespace make {
namespace {

namespace layout = stationLayout::library;
using layout::dial, layout::view;

// The people's emblem in a ring of index marks. It is painted in its place, and cut out.
void paintLogo(StationPainter& painter) {
    const int middleX = view.x + view.width / 2, middleY = view.y + 100;
    painter.field(view);
    painter.back.paint(areaOf(view), [&](float x, float y) {
        const float dx = x - float(middleX), dy = y - float(middleY), radius = std::hypot(dx, dy);
        const bool onMark = std::sin(std::atan2(dy, dx) * 48) > 0.2f;
        const float marks = onMark ? std::abs(radius - 76) - 4 : 1;
        return faded(painter.panelInk(6), cover(std::min(marks, std::abs(radius - 66) - 0.4f)));
    });
    painter.emblem({middleX - 44, middleY - 44, 88, 88});
    painter.heading({view.x, view.y + 192, view.width, 16},
                    textUpper(painter.people.name) + " ARCHIVE", Align::centre);
    painter.label({view.x, view.y + 208, view.width, 12}, "PEOPLES, SHIPS, ARMS, PLACES AND LAW");
    Canvas logo(view.width, view.height);
    logo.copy(painter.back, -view.x, -view.y);
    painter.addPicture("libl", logo);
}

Canvas paintQuarter(const StationPainter& painter, int direction, bool down) {
    Canvas canvas(dial.width, dial.height);
    canvas.paint(canvas.all(), [&](float x, float y) {
        const float dx = x - dial.width / 2.0f, dy = y - dial.height / 2.0f;
        const float sign = direction == padUp || direction == padLeft ? -1 : 1;
        const float out = sign * (direction < padLeft ? dy : dx);
        const float side = std::abs(direction < padLeft ? dx : dy), radius = std::hypot(dx, dy);
        const float quarter = std::max({radius - 27, 7 - radius, (side - out) * 0.7f + 1});
        if (quarter > 0.5f) return Ink{0, 0, 0, 0};
        const float arrow = std::max(14 - out, (side + out - 22) * 0.7f);
        const Ink face = down ? painter.accentInk(12) : painter.panelInk(9);
        return mix(ink(0), face, cover(quarter) * (1 - cover(arrow)));
    });
    return canvas;
}

void paintControls(StationPainter& painter) {
    painter.panel({396, 348, 236, 116}, "VIEW");
    for (int direction = 0; const auto& arrow : layout::arrows) {
        painter.putOnSheet(arrow.up, paintQuarter(painter, direction, false));
        painter.putOnSheet(arrow.down, paintQuarter(painter, direction++, true));
    }
    painter.label({dial.x, dial.bottom() + 3, dial.width, 10}, "TURN");
    for (const auto& [slider, name] : {std::pair(layout::zoom, "ZOOM"), {layout::light, "LIGHT"}}) {
        const Box track = slider.track;
        painter.slider(slider);
        painter.label({track.x, track.y - 13, track.width, 10}, name, Align::left);
    }
}

void paint(StationPainter& painter) {
    painter.title({8, 16, 624, 68}, "LIBRARY");
    painter.panel({8, 92, 146, 186}, "TOPICS");
    painter.label({18, 114, 126, 10}, "CLICK, OR TYPE A NAME", Align::left);
    painter.scrollBar(layout::topicBar);
    painter.panel({8, 286, 146, 178}, "SEE ALSO");
    painter.label({18, 443, 126, 10}, "DOUBLE CLICK: GO THERE", Align::left);
    painter.panel({162, 92, 228, 372}, "ENTRY");
    painter.rule({layout::text.x, layout::text.y - 2, layout::text.width, 1});
    painter.scrollBar(layout::textBar);
    painter.panel({396, 92, 236, 250});
    paintLogo(painter);
    paintControls(painter);
    painter.edgeHints();
}

}  // namespace

Made makeGroup(const fs::path&) { return paintStation("lib", paint); }

}  // namespace make
