// The medical station.
#include "game/station/layout/medical.h"

#include "tools/art/stationpainter.h"

namespace make {
namespace {

namespace layout = stationLayout::medical;

// One beat of a heart, for a phase from 0 to 1: how far the trace rises.
float beat(float phase) {
    const auto bump = [phase](float at, float width) {
        return std::exp(-(phase - at) * (phase - at) / (width * width));
    };
    return 0.15f * bump(0.2f, 0.05f) - 0.2f * bump(0.38f, 0.02f) + bump(0.44f, 0.025f) -
           0.4f * bump(0.5f, 0.025f) + 0.25f * bump(0.72f, 0.07f);
}

// The trace fades behind the place where it is being written.
Canvas paintMonitor(const StationPainter& painter, float written) {
    constexpr float beats = 3;
    const Box box = layout::monitor;
    const auto width = float(box.width), height = float(box.height);
    const auto traceAt = [&](float x) {
        return height * (0.64f - 0.54f * beat(std::fmod(x / width * beats + 1, 1.0f)));
    };
    Canvas canvas(box.width, box.height, ink(0));
    canvas.paint(canvas.all(), [&](float x, float y) {
        return faded(painter.panelInk(1), int(x) % 12 == 11 || int(y) % 12 == 11);
    });
    canvas.paint(canvas.all(), [&](float x, float y) {
        float away = height;
        for (const float from : {x - 1.5f, x - 0.5f, x + 0.5f})
            away = std::min(away,
                            lineDistance(x, y, from, traceAt(from), from + 1, traceAt(from + 1)));
        const float age = std::fmod(written - x / width + 1, 1.0f);
        return faded(painter.accentInk(int(14 - 11 * age)), cover(away - 0.5f));
    });
    return canvas;
}

void paintSickBay(StationPainter& painter) {
    painter.panel({8, 284, 196, 180}, "WARD");
    painter.button(layout::onOff, Sign::power);
    painter.button(layout::alert);
    painter.button(layout::priority, Sign::priority);
    const auto caption = [&](Box control, const char* text) {
        painter.label({control.x, 370, control.width, 10}, text);
    };
    caption(layout::onOff.box.moved(2, 0), "POWER");
    caption(layout::alert.box, "READINESS");
    painter.label({140, 370, 57, 10}, "PRIORITY", Align::right);

    painter.field(layout::monitor);
    painter.back.copy(paintMonitor(painter, 1), layout::monitor.x, layout::monitor.y);
    if (painter.people.letter != 'v') return;
    constexpr int frameCount = 48;
    std::vector<Canvas> frames;
    for (int i = 0; i < frameCount; i++)
        frames.push_back(paintMonitor(painter, float(i) / frameCount));
    painter.addAnimation("meda", frames, 55);
}

void paintColumn(StationPainter& painter, const layout::Column& column, const char* name) {
    painter.heading({column.x, 284, column.rank.width, 20}, name, Align::centre);
    for (int kind = 0; kind < 4; kind++) painter.gauge(column.bar(kind));
}

void paintPersonnel(StationPainter& painter) {
    painter.panel({212, 284, 420, 180}, "PERSONNEL");
    for (int row = 1; row <= layout::rowCount; row++)
        painter.rule({228, layout::rowLabel(row).y - 4, 112, 1});
    paintColumn(painter, layout::crew, "CREW");
    if (painter.people.letter != 'c') paintColumn(painter, layout::marines, "MARINES");
    painter.label({228, 440, 388, 12},
                  "THE MORE POWER THE SICK BAY HAS, THE SOONER THE WOUNDED RETURN", Align::left);
}

// A row of people, to fill the panel under the numbers.
void paintRanks(StationPainter& painter, Box box) {
    constexpr float pitch = 16;
    painter.back.paint(areaOf(box), [&](float x, float y) {
        const float dx = std::fmod(x - float(box.x), pitch) - pitch / 2, dy = y - float(box.y);
        const float head = std::hypot(dx, dy - 5) - 3;
        const float body = lineDistance(dx, dy, 0, 14, 0, 40) - 4.5f;
        return faded(painter.panelInk(4), cover(std::min(head, body)));
    });
}

// A dial around the ship's picture, and its decks beside it.
void paintVessel(StationPainter& painter) {
    constexpr float middleX = layout::shipPicture.x + 36, middleY = layout::shipPicture.y + 36;
    painter.back.paint({216, 148, 104, 88}, [&](float x, float y) {
        const float away = std::abs(std::hypot(x - middleX, y - middleY) - 38);
        return faded(painter.panelInk(4), cover(away - 0.4f));
    });
    constexpr int lengths[] = {16, 36, 56, 64, 52, 32};
    for (int y = 164; const int length : lengths) {
        painter.back.fill({388 - length, y, length, 6}, painter.panelInk(3));
        if (length == 56) painter.back.fill({352, y, 12, 6}, painter.accentInk(10));
        y += 9;
    }
    painter.rule({224, 240, 164, 1});
    painter.back.fill({224, 253, 12, 6}, painter.accentInk(10));
    painter.label({242, 250, 146, 12}, "SICK BAY, THIRD DECK", Align::left);
}

void paint(StationPainter& painter) {
    painter.title({8, 16, 624, 60}, "MEDICAL");
    painter.panel({8, 84, 196, 194}, "LEGENDARY OFFICERS");
    painter.panel({212, 84, 188, 194}, "VESSEL");
    painter.panel({406, 84, 226, 194}, "COMPLEMENT");
    painter.rule({418, layout::maximumHeading.y - 8, 202, 1});
    paintRanks(painter, {423, 238, 192, 24});
    paintVessel(painter);
    paintSickBay(painter);
    paintPersonnel(painter);
    painter.edgeHints();
}

}  // namespace

Made makeGroup(const fs::path&) { return paintStation("med", paint); }

}  // namespace make
