// The helm station.
#include "game/station/layout/helm.h"

#include "base/text.h"
#include "tools/art/scenery.h"
#include "tools/art/stationpainter.h"

namespace make {
namespace {

namespace layout = stationLayout::helm;
using layout::chart, layout::Segment;

// --- The chart

// Clouds of dust under a grid. Stars would be taken for systems.
Canvas paintSector(const StationPainter& painter) {
    Canvas canvas(chart.width, chart.height, ink(0));
    canvas.paint(canvas.all(), [&](float x, float y) {
        const float band = 1 - smooth(20, 130, std::abs(x * 0.5f + y - 200));
        const float dust = band * smooth(0.35f, 0.8f, wisps({x / 60, y / 60, 0}, 0.8f, 11, 4));
        return faded(painter.panelInk(3), dust);
    });
    canvas.paint(canvas.all(), [&](float x, float y) {
        const auto onGrid = [](float at, int cells) {
            return int(at) % (cells * layout::cellSize) == 0;
        };
        if (onGrid(x, 4) || onGrid(y, 4)) return painter.panelInk(2);
        return faded(painter.panelInk(3), onGrid(x, 1) && onGrid(y, 1));
    });
    return canvas;
}

// What the zoom shows of any system, until the map takes over.
Canvas paintSystem(const StationPainter& painter) {
    constexpr float middle = chart.width / 2.0f;
    Canvas canvas(chart.width, chart.height, ink(0));
    for (const float radius : {36.f, 62.f, 92.f})
        canvas.paint(canvas.all(), [&](float x, float y) {
            const float away = std::hypot(x - middle, (y - middle) * 1.15f) - radius;
            return faded(painter.panelInk(6), cover(std::abs(away) - 0.3f));
        });
    paintGlobe(canvas, World::sun, 1, middle, middle, 9, {0, 0, 1});
    return canvas;
}

void paintPad(StationPainter& painter, layout::Pad pad) {
    constexpr Sign signs[] = {Sign::up,    Sign::down, Sign::left,
                              Sign::right, Sign::plus, Sign::minus};
    for (int i = 0; const auto& button : layout::padButtons)
        painter.button(button.moved(pad.x, pad.y), signs[i++]);
}

void paintChart(StationPainter& painter) {
    painter.title({8, 12, 336, 26}, "HELM");
    painter.label({200, 12, 132, 26}, textUpper(painter.people.name) + " FLEET", Align::right);
    painter.panel({8, 41, 336, 324});
    painter.field(chart);
    for (int cell = 0; cell < layout::sectorCells; cell += 4) {
        const int at = cell * layout::cellSize;
        painter.label({chart.x - 24, chart.y + at, 18, 9}, std::to_string(cell), Align::right);
        painter.label({chart.x + at - 5, chart.y - 10, 19, 9}, std::to_string(cell));
    }
    painter.addPicture("helmgfd", paintSector(painter));
    painter.addPicture("helms", paintSystem(painter));

    painter.button(layout::levels[0], "SYSTEM");
    painter.button(layout::levels[1], "SECTOR");
    paintPad(painter, layout::cameraPad);
    paintPad(painter, layout::cellPad);
    painter.label({20, 316, 38, 10}, "VIEW", Align::left);
    painter.label({296, 316, 44, 10}, "COURSE");
    // The pad reaches into its upper corner.
    const Box center = layout::center.box;
    for (const bool down : {false, true}) {
        Canvas picture(center.width, center.height);
        picture.copy(painter.buttonPicture(center.width, center.height - 3, down, "CENTER"), 0, 3);
        painter.putOnSheet(down ? layout::center.down : layout::center.up, picture);
    }

    painter.panel({8, 369, 336, 101});
    painter.rule({layout::destinationPanel.x - 2, 378, 1, 84});
}

// --- The lists

void paintLists(StationPainter& painter) {
    painter.panel({352, 12, 132, 178});
    painter.panel({352, 194, 132, 180});
    for (const Box title : {layout::missionTitle, layout::placesTitle})
        painter.back.fill({354, title.bottom() + 2, 128, 1}, painter.accentInk(6));
    painter.scrollBar(layout::placesBar);
}

// --- The levers

Canvas paintSegments(const StationPainter& painter) {
    Canvas canvas(72, 19);
    for (const auto& [state, colour] : {std::pair(Segment::commanded, painter.panelInk(11)),
                                        {Segment::reached, painter.accentInk(12)},
                                        {Segment::dark, painter.panelInk(2)}})
        for (const int index : {0, 1}) {
            const int x = layout::segmentPicture(state, index).x;
            canvas.fill({x + index, 5, 11 - 2 * index, 9}, colour);
        }
    return canvas;
}

void paintPowerBar(StationPainter& painter, Box track, const std::string& name) {
    for (const bool lit : {false, true}) {
        Canvas bar(track.width, track.height, ink(0));
        bar.paint({3, 0, track.width - 6, track.height}, [&](float, float y) {
            const int step = 11 - int(5 * y / float(track.height));
            return faded(lit ? painter.accentInk(step) : painter.panelInk(2), int(y) % 3 != 2);
        });
        painter.addPicture(lit ? name + "2" : name, bar);
    }
}

void paintThumb(StationPainter& painter, Box thumb) {
    Canvas picture(thumb.width, thumb.height, painter.panelInk(12));
    picture.bevel(picture.all(), painter.panelInk(16), painter.panelInk(6));
    picture.fill({2, thumb.height / 2, thumb.width - 4, 1}, ink(0));
    painter.putOnSheet({thumb.x, thumb.y}, picture);
}

void paintLevers(StationPainter& painter) {
    painter.panel({490, 12, 142, 340}, "WARP");
    painter.heading({560, 12, 62, 20}, "IMPULSE", Align::right);
    for (const auto* lever :
         {&layout::warp, &layout::warpPower, &layout::impulsePower, &layout::impulse})
        painter.field(lever->track);
    paintThumb(painter, layout::speedThumb);
    paintThumb(painter, layout::powerThumb);
    painter.addPicture("helmt", paintSegments(painter));
    paintPowerBar(painter, layout::warpPower.track, "helmw");
    paintPowerBar(painter, layout::impulsePower.track, "helmi");

    const auto markAt = [](int position, int x, int width) {
        const Box track = layout::warp.track;
        const int travel = track.height - layout::speedThumb.height;
        return Box{x, track.y + travel * position / layout::leverSteps, width,
                   layout::speedThumb.height};
    };
    for (int factor = 0; factor <= 10; factor++)
        painter.label(markAt(layout::leverSteps - 100 * factor, 496, 16), std::to_string(factor),
                      Align::right);
    for (int quarter = 0; const char* word : {"FULL", "3/4", "1/2", "1/4", "STOP"})
        painter.label(markAt(layout::standstill * quarter++ / 4, 605, 25), word, Align::left);
    painter.label(markAt(layout::leverSteps, 605, 25), "BACK", Align::left);
    painter.label({494, 332, 40, 12}, "FACTOR", Align::right);
    painter.label({540, 332, 40, 12}, "POWER");
    painter.label({586, 332, 40, 12}, "SPEED", Align::left);
}

// --- Going

void paintEngage(StationPainter& painter) {
    const Box box = layout::engage.box;
    for (const bool down : {false, true}) {
        Canvas picture = painter.buttonPicture(box.width, box.height, !down, {});
        painter.write(picture, painter.letters.title, {0, 0, box.width, box.height}, "ENGAGE",
                      ink(0), Align::centre, 2);
        painter.putOnSheet(down ? layout::engage.down : layout::engage.up, picture);
    }
}

void paintClock(StationPainter& painter) {
    painter.panel({490, 406, 142, 64});
    painter.missionClock(layout::clock);
    painter.label({490, 451, 142, 12}, "MISSION CLOCK");
}

// The lowest button reaches beyond its panel, and shows the background there.
void paintCourseModes(StationPainter& painter) {
    painter.button(layout::courseModes[0], "EVADE");
    painter.button(layout::courseModes[1], "PURSUE");
    const auto& last = layout::courseModes[2];
    for (const bool down : {false, true}) {
        Canvas picture(last.box.width, last.box.height);
        picture.copy(painter.back, -last.box.x, -last.box.y);
        picture.copy(painter.buttonPicture(last.box.width, 19, down, "MAINTAIN"), 0, 0);
        painter.putOnSheet(down ? last.down : last.up, picture);
    }
}

void paint(StationPainter& painter) {
    paintChart(painter);
    paintLists(painter);
    paintLevers(painter);
    paintEngage(painter);
    paintClock(painter);
    painter.panel({352, 380, 132, 90}, "AT THE GUNS");
    painter.edgeHints();
    paintCourseModes(painter);
}

}  // namespace

Made makeGroup(const fs::path&) { return paintStation("helm", paint); }

}  // namespace make
