// What all stations share: the selection bar and the pointer. And the screen that the Crysand have
// in place of security.
#include "base/text.h"
#include "game/station/layout/selectbar.h"
#include "tools/art/stationpainter.h"

#include <numbers>

namespace make {
namespace {

using namespace stationLayout;

constexpr float pi = std::numbers::pi_v<float>;

void paintBar(StationPainter& painter) {
    constexpr const char* names[std::size(barButtons)] = {
        "BRIDGE", "WEAPONS",  "ENGINES", "DAMAGE",  "MEDICAL",
        "HAILS",  "SECURITY", "LIBRARY", "SCIENCE", "HELM"};
    painter.back = Canvas(selectBar.width, selectBar.height);
    // It hangs from the top of the screen, so its upper corners are out of sight.
    painter.panel({0, -20, selectBar.width, selectBar.height + 20});
    painter.back.fill({0, 0, selectBar.width, 2}, painter.accentInk(9));
    painter.emblem({40, 11, 24, 24});
    painter.emblem({473, 11, 24, 24});
    for (size_t i = 0; i < std::size(names); i++) painter.button(barButtons[i], names[i]);
}

// --- The pointer is an arrow that turns about its tip, until it points down and out of the
// station.

Picture paintArrow(float angle, int size) {
    Canvas canvas(size, size);
    canvas.paint(canvas.all(), [&](float x, float y) {
        const float dx = x - float(size) / 2, dy = y - float(size) / 2;
        const float along =
            dx * std::sin(angle) + dy * std::cos(angle);  // from the tip to the tail
        const float across = std::abs(dx * std::cos(angle) - dy * std::sin(angle));
        const float head = std::max(across * 0.88f - along * 0.48f, along - 11);
        const float away = std::min(head, std::max({across - 2.2f, along - 17, 8 - along}));
        if (away > 0.4f) return Ink{0, 0, 0, 0};
        return away > -0.8f ? ink(Ramp::grey, 0) : ink(Ramp::amber, 14 - int(along) / 4);
    });
    return toPicture(canvas);
}

void addPointer(Files& files) {
    constexpr int count = 16, size = 37;
    constexpr float rest = pi / 8;
    std::string text = textFormat("anim\n%d 0.5\nvostrane.mou 0 0\n", count);
    for (int i = 1; i < count; i++) {
        const float angle =
            i <= leavePointerFrame
                ? rest - (pi + rest) * float(i) / leavePointerFrame
                : rest + (pi - rest) * float(count - i) / (count - leavePointerFrame);
        const std::string name = textFormat("arrow%02d", i);
        addPictures(files, {{"pointers/" + name, paintArrow(angle, size)}});
        text += textFormat("%s.mou %d %d\n", name.c_str(), size / 2, size / 2);
    }
    files["pointers/default.mdf"] = toBytes(text);
}

// --- The Crysand's screen

// A stone with six sides that turns; a phase of 1 is a sixth of a turn.
Canvas paintStone(const StationPainter& painter, float phase) {
    constexpr float radius = 78, halfHeight = 116, tilt = 16;
    Canvas canvas(latticeStone.width, latticeStone.height, ink(0));
    const float middleX = float(canvas.width) / 2, middleY = float(canvas.height) / 2;
    for (int side = 0; side < 6; side++) {
        const float from = (float(side) + phase) * pi / 3, to = from + pi / 3;
        const float x1 = radius * std::cos(to), y1 = tilt * std::sin(to);
        const float x2 = radius * std::cos(from), y2 = tilt * std::sin(from);
        if (x2 - x1 < 1) continue;  // it faces away
        const float light = 0.5f - 0.5f * std::cos((from + to) / 2);
        for (const float tip : {-halfHeight, halfHeight}) {
            canvas.paint(canvas.all(), [&](float px, float py) {
                // As a mixture of the facet's three corners.
                const float x = px - middleX, y = py - middleY - tip;
                const float area = x1 * (y2 - tip) - x2 * (y1 - tip);
                const float a = (x * (y2 - tip) - x2 * y) / area,
                            b = (x1 * y - x * (y1 - tip)) / area;
                if (a < 0 || b < 0 || a + b > 1) return Ink{0, 0, 0, 0};
                const float edge = std::min({lineDistance(x, y, 0, 0, x1, y1 - tip),
                                             lineDistance(x, y, 0, 0, x2, y2 - tip),
                                             lineDistance(x, y + tip, x1, y1, x2, y2)});
                return painter.accentInk(edge < 1 ? 14 : int(2 + light * (tip < 0 ? 10.0f : 5.0f)));
            });
        }
    }
    return canvas;
}

Canvas paintResonance(const StationPainter& painter, float phase) {
    Canvas canvas(latticeTrace.width, latticeTrace.height, ink(0));
    for (int x = 3; x + 3 <= canvas.width; x += 6) {
        const float along = float(x) / float(canvas.width);
        const float wave = 0.6f + 0.4f * std::sin(2 * pi * (3 * along - phase));
        const int half = 1 + int(21 * wave * std::sin(pi * along));
        canvas.fill({x, canvas.height / 2 - half, 3, 2 * half}, painter.accentInk(5 + half / 3));
    }
    return canvas;
}

void paintLattice(StationPainter& painter) {
    painter.title({8, 14, 624, 50}, "SECURITY");
    painter.panel({2, 70, 326, 394});
    painter.rule({24, 360, 282, 1});
    painter.heading({2, 376, 326, 20}, "HULL AND CREW ARE ONE STONE", Align::centre);
    painter.label({2, 400, 326, 14}, "WHOEVER COMES ABOARD MEETS THE WHOLE SHIP");

    painter.panel({336, 70, 296, 230}, "RESONANCE OF THE LATTICE");
    painter.gauge(latticeTrace);
    painter.label({345, latticeTrace.y, 56, latticeTrace.height}, "CHORD", Align::right);
    painter.panel({336, 308, 296, 156}, "AWAY TEAMS");
    painter.heading({336, 366, 296, 20}, "NOT FROM HERE", Align::centre);
    painter.label({336, 390, 296, 14}, "HIRED MARINES TAKE THE CAPTAIN'S ORDERS: 4 5");
    painter.edgeHints();

    constexpr int frameCount = 20;
    std::vector<Canvas> stone, resonance;
    for (int i = 0; i < frameCount; i++) {
        stone.push_back(paintStone(painter, float(i) / frameCount));
        resonance.push_back(paintResonance(painter, float(i) / frameCount));
    }
    painter.addAnimation("wepan01", stone, 70);
    painter.addAnimation("wepan02", resonance, 70);
}

}  // namespace

Made makeGroup(const fs::path&) {
    Made files = paintStation("pdm", paintBar);
    Made lattice = paintStation("secu", paintLattice, "c");
    if (!files || !lattice) return std::nullopt;
    files->merge(*lattice);
    addPointer(*files);
    return files;
}

}  // namespace make
