// Who is seen when a ship answers a hail, a captain of each people; and the page of past messages.
#include "tools/art/group.h"
#include "tools/formats/flic.h"

#include <cctype>

namespace make {
namespace {

// --- A captain in his helmet, as a relief: a heap of flat shapes with rounded edges -------------

constexpr Area viewer{16, 32, 288, 416};
constexpr int finer = 2;

struct Point {
    float x, y;  // from the middle of the head
};
enum class Stuff { plates, shaded, trim, light };
struct Piece {
    std::vector<Point> outline;
    Stuff stuff;
    float rounding = 10;
    bool mirrored = true;  // the outline is the right half, or a piece that both sides have
};
using Figure = std::vector<Piece>;  // from back to front

std::vector<Point> arc(Point centre, float width, float height, float from, float to) {
    std::vector<Point> points;
    for (int step = 0; step <= 20; ++step) {
        const float angle = (from + (to - from) * float(step) / 20) * 3.14159265f / 180;
        points.push_back({centre.x + width * std::sin(angle), centre.y - height * std::cos(angle)});
    }
    return points;
}

std::vector<Point> operator+(std::vector<Point> first, const std::vector<Point>& second) {
    first.insert(first.end(), second.begin(), second.end());
    return first;
}

std::vector<Point> oval(Point centre, float width, float height) {
    return arc(centre, width, height, 0, 342);
}

Figure shoulders() {
    using enum Stuff;
    return {{{{0, 40}, {30, 40}, {36, 110}, {0, 110}}, shaded, 24},
            {{{0, 96}, {44, 92}, {112, 124}, {134, 170}, {140, 280}, {0, 280}}, shaded, 40},
            {{{0, 150}, {50, 128}, {84, 150}, {72, 280}, {0, 280}}, plates, 14},
            {{{62, 104}, {116, 116}, {146, 168}, {142, 196}, {98, 170}}, plates, 14},
            {{{0, 118}, {40, 82}, {54, 100}, {0, 146}}, trim, 6},
            {{{0, 176}, {9, 188}, {0, 206}}, light}};
}

Figure helmet(char people) {
    using enum Stuff;
    switch (people) {
        case 'v':
            return {{{{0, -78}, {44, -66}, {62, -10}, {52, 44}, {20, 78}, {0, 82}}, plates, 34},
                    {{{48, -24}, {74, -50}, {72, 22}, {50, 46}}, shaded, 8},
                    {{{0, -92}, {14, -84}, {9, -30}, {0, -22}}, trim, 6},
                    {{{0, -10}, {52, -22}, {48, 12}, {14, 22}, {10, 60}, {0, 64}}, shaded, 3},
                    {{{0, -2}, {44, -12}, {42, 2}, {0, 11}}, light}};
        case 'a':
            return {{arc({0, -14}, 104, 104, 0, 150) + arc({0, -14}, 93, 93, 150, 0), trim, 6},
                    {arc({0, -14}, 86, 86, 20, 120) + arc({0, -14}, 84, 84, 120, 20), light},
                    {arc({0, -4}, 46, 84, 0, 180), plates, 44},
                    {{{0, -146}, {5, -80}, {0, -46}}, trim, 4},
                    {arc({0, 6}, 15, 42, 0, 180), shaded, 3},
                    {arc({0, 6}, 6, 33, 0, 180), light}};
        case 'n':
            return {{{{30, -40}, {118, -112}, {96, -52}, {44, -8}}, shaded, 8},
                    {{{36, -14}, {128, -50}, {100, -8}, {44, 20}}, plates, 8},
                    {{{36, 16}, {114, 10}, {84, 38}, {36, 46}}, trim, 8},
                    {{{0, -72}, {38, -62}, {56, -14}, {32, 50}, {0, 88}}, plates, 34},
                    {{{0, -76}, {24, -64}, {16, -22}, {0, 4}}, shaded, 8},
                    {{{12, 10}, {46, -22}, {42, 2}, {18, 20}}, light},
                    {{{8, 34}, {26, 22}, {22, 34}, {10, 40}}, light}};
        case 'd':
            return {{{{44, -118}, {50, -118}, {50, -50}, {44, -50}}, trim, 3, false},
                    {{{-60, -62}, {56, -62}, {56, 62}, {-60, 62}}, plates, 16, false},
                    {{{-76, -80}, {6, -80}, {6, -36}, {-76, -36}}, shaded, 8, false},
                    {{{50, -30}, {80, -30}, {80, 36}, {50, 36}}, shaded, 8, false},
                    {{{-46, 32}, {36, 32}, {36, 84}, {-46, 84}}, trim, 8, false},
                    {{{-34, 46}, {24, 46}, {24, 52}, {-34, 52}}, shaded, 1, false},
                    {{{-34, 62}, {24, 62}, {24, 68}, {-34, 68}}, shaded, 1, false},
                    {oval({22, -8}, 24, 24), shaded, 6, false},
                    {oval({22, -8}, 13, 13), light, 1, false},
                    {{{-46, -10}, {-16, -10}, {-16, -3}, {-46, -3}}, light, 1, false}};
        case 'c':
            return {{{{30, -30}, {72, -104}, {70, -10}, {44, 30}}, shaded, 30},
                    {{{0, -138}, {40, -66}, {56, 6}, {26, 64}, {0, 92}}, plates, 90},
                    {{{0, -92}, {18, -48}, {0, -14}}, trim, 30},
                    {{{10, 6}, {26, -8}, {44, 4}, {26, 14}}, light},
                    {{{0, 34}, {12, 48}, {0, 76}}, shaded, 20}};
        default:
            return {{arc({0, -62}, 100, 76, 28, 180) + arc({0, -76}, 82, 58, 180, 38), trim, 10},
                    {{{34, 20}, {70, 44}, {66, 82}, {44, 104}, {52, 72}, {28, 52}}, trim, 8},
                    {{{0, -64}, {34, -54}, {50, -8}, {34, 48}, {0, 84}}, plates, 36},
                    {{{0, -10}, {44, -30}, {30, 34}, {0, 66}}, shaded, 5},
                    {{{7, 8}, {36, -14}, {30, 6}, {12, 16}}, light},
                    {{{0, -44}, {5, -32}, {0, -20}}, light}};
    }
}

// Below zero inside. Where a half meets its mirror image there is no edge.
float distanceTo(const Piece& piece, float x, float y) {
    if (piece.mirrored) x = std::max(std::abs(x), 0.01f);
    float nearest = 1e9f;
    bool inside = false;
    for (Point from = piece.outline.back(); const Point to : piece.outline) {
        if (!piece.mirrored || from.x > 0.001f || to.x > 0.001f)
            nearest = std::min(nearest, lineDistance(x, y, from.x, from.y, to.x, to.y));
        if ((from.y > y) != (to.y > y) &&
            x < from.x + (to.x - from.x) * (y - from.y) / (to.y - from.y))
            inside = !inside;
        from = to;
    }
    return inside ? -nearest : nearest;
}

// A lamp above and left, and the glow of his own screens from the right.
Ink shade(const Piece& piece, const People& people, float x, float y, float distance) {
    const float slope = 1 - clamp01(-distance / piece.rounding);
    const float nx = slope * (distanceTo(piece, x + 1, y) - distanceTo(piece, x - 1, y)) / 2;
    const float ny = slope * (distanceTo(piece, x, y + 1) - distanceTo(piece, x, y - 1)) / 2;
    const float nz = std::sqrt(std::max(0.0f, 1 - nx * nx - ny * ny));
    const float lamp = clamp01(-0.55f * nx - 0.55f * ny + 0.6f * nz) * smooth(330, 20, y);
    const Ink own = piece.stuff == Stuff::plates   ? people.plates
                    : piece.stuff == Stuff::shaded ? dim(people.shadedPlates, 0.7f)
                                                   : people.trim;
    return mix(dim(own, 0.1f + 0.95f * lamp), people.light, 0.6f * smooth(0.55f, 1, nx));
}

void paintPiece(Canvas& canvas, const Piece& piece, const People& people) {
    constexpr Point head{viewer.width / 2.0f, 172};
    constexpr float margin = 16;
    Point low{1e9f, 1e9f}, high{-1e9f, -1e9f};
    for (const Point point : piece.outline) {
        low = {std::min(low.x, piece.mirrored ? -point.x : point.x), std::min(low.y, point.y)};
        high = {std::max(high.x, point.x), std::max(high.y, point.y)};
    }
    const Area area{int((head.x + low.x - margin) * finer), int((head.y + low.y - margin) * finer),
                    int((high.x - low.x + 2 * margin) * finer),
                    int((high.y - low.y + 2 * margin) * finer)};
    canvas.paint(area, [&](float column, float row) {
        const float x = column / finer - head.x, y = row / finer - head.y;
        const float distance = distanceTo(piece, x, y);
        if (piece.stuff == Stuff::light)
            return distance < 0 ? mix(people.light, ink(0xFFFFFF), smooth(0, -7, distance))
                                : faded(people.light, 0.4f * smooth(12, 0, distance));
        return distance < 0 ? shade(piece, people, x, y, distance)
                            : ink(0, 0.5f * smooth(7, 0, distance));
    });
}

Canvas paintCaptain(const People& people) {
    Canvas canvas(viewer.width * finer, viewer.height * finer);
    canvas.paint(canvas.all(), [&](float x, float y) {
        const float away = std::hypot(x / finer - viewer.width / 2.0f, y / finer - 170);
        const float rib = std::fmod(away, 56.0f) < 2 ? 0.6f : 1;
        return mix(ink(people.panel, 0), ink(people.panel, 6), rib * smooth(250, 30, away));
    });
    for (const Figure& figure : {shoulders(), helmet(people.letter)})
        for (const Piece& piece : figure) paintPiece(canvas, piece, people);
    return canvas.scaled(viewer.width, viewer.height);
}

// The right half stays free for the conversation's windows.
Canvas paintHail(const People& people, const Lettering& letters) {
    Canvas screen(640, 480, ink(Ramp::grey, 0));
    screen.copy(paintCaptain(people), viewer.x, viewer.y);
    screen.bevel(viewer.inset(-1), ink(people.panel, 0), ink(people.panel, 7));
    std::string name(people.name);
    for (char& letter : name) letter = static_cast<char>(std::toupper(letter));
    screen.write(letters.label, viewer.x, 8, "CHANNEL OPEN", ink(people.accent, 9));
    screen.write(letters.label, viewer.x, viewer.bottom() + 8, name, ink(people.accent, 12));
    screen.fill({viewer.right() - 8, 14, 8, 4}, ink(Ramp::green, 11));
    return screen;
}

// --- The history --------------------------------------------------------------------------------

Canvas paintHistoryPage() {
    constexpr Area page{36, 44, 568, 384}, lines{52, 96, 544, 284}, title{96, 56, 500, 34};
    Canvas screen(640, 480, ink(0));
    paintPanel(screen, page);
    screen.fill(lines, ink(0));
    screen.bevel(lines, ink(Ramp::blue, 0), ink(Ramp::blue, 5));
    screen.fill(title, ink(0));
    return screen;
}

// Rings that spread from a transmitter.
std::vector<Picture> paintSignal() {
    constexpr int count = 12;
    std::vector<Picture> frames;
    for (int frame = 0; frame < count; ++frame) {
        Canvas icon(24, 24, ink(Ramp::blue, 1));
        icon.paint(icon.all(), [&](float x, float y) {
            const float away = std::hypot(x - 12, y - 12);
            const float ring =
                std::abs(std::fmod(away + 6 - 6.0f * float(frame) / count, 6.0f) - 3);
            return ink(Ramp::green, 12,
                       std::max(cover(away - 2), cover(ring - 0.5f) * smooth(12, 5, away)));
        });
        frames.push_back(toPicture(icon));
    }
    return frames;
}

}  // namespace

Made makeGroup(const fs::path&) {
    const auto letters = drawLettering();
    if (!letters) return std::nullopt;
    Files files;
    for (const People& people : peoples)
        addPictures(files, {{std::string("gfx/hail") + people.letter,
                             toPicture(paintHail(people, *letters))}});
    addPictures(files, {{"gfx/history", toPicture(paintHistoryPage())}});
    files["anims/mainicon.flc"] = packFlic(paintSignal(), 80);
    return files;
}

}  // namespace make
