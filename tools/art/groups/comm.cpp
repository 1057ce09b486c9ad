// The communications station.
#include "game/station/layout/comm.h"

#include "tools/art/stationpainter.h"

namespace make {
namespace {

namespace layout = stationLayout::comm;

// Arcs that spread to both sides of a point, as a distance.
float waves(float dx, float dy, float first, float pitch, int count) {
    if (std::abs(dy) > std::abs(dx) * 0.8f) return 1000;
    const float radius = std::hypot(dx, dy);
    const float nearest = std::clamp(std::round((radius - first) / pitch), 0.f, float(count - 1));
    return std::abs(radius - first - nearest * pitch);
}

void writeCaption(const StationPainter& painter, Canvas& canvas, int y, const char* text) {
    painter.write(canvas, painter.letters.small, {0, y, canvas.width, 12}, text,
                  painter.panelInk(10), Align::centre, 1);
}

// The people's emblem, calling.
Canvas paintCallSign(const StationPainter& painter) {
    constexpr Box box = layout::display;
    Canvas canvas(box.width, box.height, ink(0));
    painter.emblem(canvas, {72, 56, 64, 64});
    canvas.paint(canvas.all(), [&](float x, float y) {
        const int step = 11 - int(std::hypot(x - 104, y - 88) / 12);
        return faded(painter.panelInk(std::max(step, 0)),
                     cover(waves(x - 104, y - 88, 48, 14, 4) - 1));
    });
    writeCaption(painter, canvas, 172, "AUDIO CHANNEL READY");
    return canvas;
}

Canvas paintStatic(const StationPainter& painter) {
    Canvas canvas(layout::display.width, layout::display.height, ink(0));
    canvas.paint({0, 0, canvas.width, 160},
                 [&](float x, float y) { return painter.panelInk(int(6 * noise(x / 3, y, 5))); });
    writeCaption(painter, canvas, 172, "NO SIGNAL");
    return canvas;
}

// A leader, and the empty places of its wing.
Canvas paintNoEscort(const StationPainter& painter) {
    Canvas canvas(layout::escortPanel.width, layout::escortPanel.height, ink(0));
    constexpr std::pair<float, float> places[] = {
        {80, 52}, {52, 84}, {108, 84}, {24, 116}, {136, 116}};
    for (const auto& place : places)
        canvas.paint(canvas.all(), [&](float x, float y) {
            const float side = std::abs(x - place.first), along = y - place.second;
            const float wedge = std::max(side * 0.9f - along * 0.42f - 6, along - side * 0.5f - 7);
            return &place == places ? faded(painter.accentInk(10), cover(wedge))
                                    : faded(painter.panelInk(6), cover(std::abs(wedge) - 0.4f));
        });
    writeCaption(painter, canvas, 164, "FOR ORDERS, SELECT");
    writeCaption(painter, canvas, 178, "IT UNDER CONTACTS");
    return canvas;
}

Canvas paintHailButton(const StationPainter& painter, bool down) {
    constexpr Box box = layout::hail.box;
    Canvas canvas = painter.buttonPicture(box.width, box.height, down, {});
    painter.write(canvas, painter.letters.title, {0, 0, box.width, box.height}, "HAIL", ink(0),
                  Align::centre, 2);
    canvas.paint(canvas.all(), [&](float x, float y) {
        const float dx = x - box.width / 2.f, dy = 1.8f * (y - box.height / 2.f);
        return faded(ink(0), cover(waves(dx, dy, 48, 10, 3) - 1));
    });
    return canvas;
}

void paintSpectrum(StationPainter& painter) {
    constexpr Box box{20, 316, 156, 116};
    painter.panel({8, 282, 180, 186}, "CARRIER");
    for (int x = 0; x < box.width; x += 4) {
        const float peak = std::exp(-std::pow(float(x - 96) / 9, 2.f));
        const float level = 0.38f * noise(float(x) / 7, 0, uint32_t(painter.people.letter), 2);
        const int height = 4 + int((level + 0.66f * peak) * float(box.height - 8));
        painter.back.fill({box.x + x, box.bottom() - height, 3, height},
                          peak > 0.3f ? painter.accentInk(9) : painter.panelInk(4));
    }
    painter.gauge({box.x, box.bottom() + 2, box.width, 1});
    painter.label({box.x, 444, box.width, 12}, "LOW", Align::left);
    painter.label({box.x + 56, 444, 84, 12}, "FLEET BAND");
}

void paintHails(StationPainter& painter) {
    painter.panel({444, 38, 188, 240}, "CONTACTS");
    painter.rule({453, layout::hailHeading.bottom() + 2, 155, 1});
    painter.scrollBar(layout::hailBar);
    painter.panel({444, 282, 188, 186});
    painter.putOnSheet(layout::hail.up, paintHailButton(painter, false));
    painter.putOnSheet(layout::hail.down, paintHailButton(painter, true));
    constexpr const char* advice[] = {"SELECT A CONTACT ABOVE,", "THEN HAIL IT.", "",
                                      "WHOEVER ISN'T LISTED", "ISN'T LISTENING."};
    for (int y = 376; const char* line : advice) {
        painter.label({452, y, 176, 12}, line);
        y += 14;
    }
}

void paint(StationPainter& painter) {
    painter.title({8, 12, 624, 22}, "COMMUNICATIONS");
    painter.panel({8, 38, 180, 240}, "ESCORT");
    painter.button(layout::escortButton(0));
    painter.panel({194, 38, 244, 240}, "CHANNEL");
    painter.field(layout::display);
    painter.panel({194, 282, 244, 186});
    painter.button(layout::brief, "BRIEFING");
    painter.button(layout::log, "LOG");
    painter.scrollBar(layout::notesBar);
    paintHails(painter);
    paintSpectrum(painter);
    painter.addPicture("comml", paintCallSign(painter));
    painter.addPicture("commd", paintStatic(painter));
    painter.addPicture("comme", paintNoEscort(painter));
    painter.edgeHints();
}

}  // namespace

Made makeGroup(const fs::path&) { return paintStation("comm", paint); }

}  // namespace make
