#include "tools/art/stationpainter.h"

#include "base/text.h"
#include "game/station/layout/selectbar.h"
#include "tools/formats/flic.h"

#include <cstdio>

namespace make {
namespace {

constexpr Ink black = ink(0), clear{0, 0, 0, 0};
constexpr int headingHeight = 20;

// --- The six themes

enum class Corner { square, cut, round };

float wrapped(float value, float period) { return value - period * std::floor(value / period); }
bool onLine(float value, float period) { return wrapped(value, period) < 1; }

// Each gives the steps by which a pixel of the wall is lighter or darker than the rest.
int plates(float x, float y) {
    const float shifted = x + (int(y / 40) % 2) * 64;
    return onLine(y, 40) || onLine(shifted, 128) ? -1 : 0;
}
int rings(float x, float y) { return onLine(std::hypot(x - 560, y - 36), 28) ? 1 : 0; }
int veins(float x, float y) { return onLine(y + std::abs(x - 320) * 0.45f, 22) ? -1 : 0; }
int blocks(float x, float y) {
    const float shifted = x + (int(y / 24) % 3) * 18;
    if (onLine(y, 24) || onLine(shifted, 56)) return -1;
    return onLine(y - 4, 24) && onLine(shifted - 4, 56) ? 4 : 0;
}
int facets(float x, float y) {
    return int(wrapped(x * 0.5f + y, 96) < 48) - int(wrapped(x * 0.5f - y, 96) < 48) > 0 ? 1 : 0;
}
int thorns(float x, float y) { return onLine(y + 14 * std::abs(std::sin(x / 26)), 26) ? 1 : 0; }

// Emblems, as distances in a square from -1 to 1.
float wedge(float x, float y) {
    const float side = std::abs(x);
    const float hull = std::max({side * 0.85f - y * 0.53f - 0.6f, y - 0.35f, -0.75f - y});
    const float drive = std::max(std::abs(side - 0.42f) - 0.2f, std::abs(y - 0.65f) - 0.18f);
    return std::min(std::max(hull, 0.06f - side), drive);
}
float ringAndNeedle(float x, float y) {
    return std::min(std::abs(std::hypot(x, y) - 0.6f) - 0.08f,
                    std::abs(x) - 0.14f * (1 - std::abs(y)));
}
float wings(float x, float y) {
    float nearest = 1;
    for (const float i : {0.f, 1.f, 2.f})
        nearest = std::min(nearest, lineDistance(std::abs(x), y, 0.1f, 0.45f * i - 0.75f,
                                                 0.9f - 0.25f * i, 0.35f * i - 0.1f));
    return nearest - 0.1f;
}
float stack(float x, float y) {
    const auto block = [&](float middleX, float middleY, float halfWidth) {
        return std::max(std::abs(x - middleX) - halfWidth, std::abs(y - middleY) - 0.21f);
    };
    return std::min(
        {block(-0.25f, -0.56f, 0.35f), block(0.15f, 0, 0.7f), block(-0.2f, 0.56f, 0.6f)});
}
float gem(float x, float y) {
    const float outline = std::abs(x) * 0.84f + std::abs(y) * 0.54f - 0.52f;
    return std::max(outline, 0.04f - std::min(std::abs(x), std::abs(y + 0.15f)));
}
float crescent(float x, float y) {
    return std::max(std::hypot(x, y) - 0.85f, 0.68f - std::hypot(x, y + 0.3f));
}

struct Theme {
    char letter;
    std::array<Corner, 4> corners;  // upper left, upper right, lower left, lower right
    int cornerSize;
    int (*pattern)(float x, float y);
    float (*emblem)(float x, float y);
    // The game matches its colors to the palette. These are found for the ones that the shared
    // palette has nothing near to, or that would be too dark to read.
    std::vector<Colour> inks;
};

const Theme& themeOf(const People& people) {
    using enum Corner;
    static const Theme themes[] = {
        {'v',
         {cut, square, square, cut},
         9,
         plates,
         wedge,
         {{228, 72, 32}, {204, 44, 32}, {112, 16, 12}, {212, 14, 12}, {252, 24, 20}}},
        {'a',
         {round, round, round, round},
         10,
         rings,
         ringAndNeedle,
         {{44, 84, 220},
          {232, 204, 28},
          {8, 92, 24},
          {116, 104, 16},
          {12, 180, 64},
          {40, 72, 196}}},
        {'n',
         {round, square, square, round},
         15,
         veins,
         wings,
         {{244, 72, 140}, {124, 36, 72}, {28, 188, 36}, {12, 72, 16}, {248, 100, 224}}},
        {'d',
         {square, square, square, square},
         0,
         blocks,
         stack,
         {{148, 156, 32}, {180, 184, 28}, {76, 80, 12}, {228, 184, 40}, {124, 132, 56}}},
        {'c',
         {cut, cut, cut, cut},
         8,
         facets,
         gem,
         {{152, 252, 252}, {240, 88, 28}, {52, 152, 192}}},
        {'m',
         {square, round, cut, square},
         13,
         thorns,
         crescent,
         {{0, 220, 220}, {196, 72, 196}, {164, 140, 212}, {0, 112, 112}, {100, 36, 100}}},
    };
    return *std::ranges::find(themes, people.letter, &Theme::letter);
}

// The shared palette, so that icons and models stay right. Its ramps repeat black, and those
// entries take the theme's inks.
Palette paletteOf(const People& people) {
    constexpr Ramp spare[] = {Ramp::amber, Ramp::cyan,   Ramp::green,
                              Ramp::red,   Ramp::violet, Ramp::sand};
    Palette palette = sharedPalette();
    for (size_t i = 0; const Colour colour : themeOf(people).inks)
        palette[shade(spare[i++], 0)] = colour;
    return palette;
}

// --- Signs on buttons, as distances from their middle in units of their size

float triangle(float across, float along) {
    return std::max(along - 0.55f, (std::abs(across) - along - 0.55f) * 0.7f);
}

float signDistance(Sign sign, float x, float y) {
    const float bar = std::max(std::abs(x) - 1, std::abs(y) - 0.25f);
    const float post = std::max(std::abs(y) - 1, std::abs(x) - 0.25f);
    switch (sign) {
        case Sign::up:
            return triangle(x, y);
        case Sign::down:
            return triangle(x, -y);
        case Sign::left:
            return triangle(y, x);
        case Sign::right:
            return triangle(y, -x);
        case Sign::minus:
            return bar;
        case Sign::plus:
            return std::min(bar, post);
        case Sign::cross:
            return lineDistance(std::abs(x), std::abs(y), 0, 0, 0.75f, 0.75f) - 0.22f;
        case Sign::priority:
            return std::min(lineDistance(std::abs(x), y, 0, -0.85f, 0.8f, -0.1f),
                            lineDistance(std::abs(x), y, 0, 0.1f, 0.8f, 0.85f)) -
                   0.2f;
        case Sign::lock:
            return std::min(std::max(std::abs(x) - 0.85f, std::abs(y - 0.5f) - 0.55f),
                            std::abs(std::hypot(x, y + 0.35f) - 0.5f) - 0.16f);
        default:
            return 1000;
    }
}

bool sameInk(const Ink& a, const Ink& b) {
    return a.r == b.r && a.g == b.g && a.b == b.b && a.a == b.a;
}

}  // namespace

StationPainter::StationPainter(const People& whose, const StationLettering& lettering,
                               std::string_view name)
    : people(whose), letters(lettering), name_(name) {
    wall({0, 0, back.width, back.height});
}

// A box with the people's corners. Its edges are hard, so that it needs no dithering.
void StationPainter::shape(Canvas& canvas, Box box, int corner, Ink colour) const {
    const auto size = float(std::min({corner, box.width / 2, box.height / 2}));
    const Theme& theme = themeOf(people);
    canvas.paint(areaOf(box), [&](float x, float y) {
        const float left = x - float(box.x), right = float(box.right()) - x;
        const float top = y - float(box.y), bottom = float(box.bottom()) - y;
        const float dx = size - std::min(left, right), dy = size - std::min(top, bottom);
        const Corner kind = theme.corners[size_t(right < left) + 2 * size_t(bottom < top)];
        const bool outside = dx > 0 && dy > 0 && kind != Corner::square &&
                             (kind == Corner::cut ? dx + dy : std::hypot(dx, dy)) > size;
        return outside ? clear : colour;
    });
}

void StationPainter::write(Canvas& canvas, const FontSource& font, Box box, std::string_view text,
                           Ink colour, Align align, int spacing) const {
    const int width = widthOf(font, text) + spacing * (int(text.size()) - 1) - font.spacing;
    int x = box.x + (box.width - width) * int(align) / 2;
    // Capitals stand in the middle of the box.
    const int capital = font.glyphs['H'].height - font.descent;
    const int y = box.y + (box.height + std::max(capital, font.ascent * 3 / 4)) / 2 - font.ascent;
    for (size_t i = 0; i < text.size(); i++) {
        canvas.write(font, x, y, text.substr(i, 1), colour);
        x += widthOf(font, text.substr(i, 1)) + spacing;
    }
}

// --- The background

void StationPainter::wall(Box box) {
    const auto pattern = themeOf(people).pattern;
    back.paint(areaOf(box), [&](float x, float y) { return panelInk(1 + pattern(x, y)); });
}

void StationPainter::emblem(Canvas& canvas, Box box) const {
    const float half = float(std::min(box.width, box.height)) / 2;
    const float middleX = float(box.x) + float(box.width) / 2;
    const float middleY = float(box.y) + float(box.height) / 2;
    const auto distance = themeOf(people).emblem;
    canvas.paint(areaOf(box), [&](float x, float y) {
        return faded(accentInk(10),
                     cover(distance((x - middleX) / half, (y - middleY) / half) * half));
    });
}

void StationPainter::title(Box box, std::string_view text) {
    const int corner = themeOf(people).cornerSize;
    shape(back, box, corner, panelInk(5));
    shape(back, box.inset(1), corner - 1, panelInk(0));
    const bool tall = box.height >= 44;
    const int side = box.height - (tall ? 16 : 6);
    emblem({box.x + 12, box.y + (box.height - side) / 2, side, side});
    Box words{box.x + side + 24, box.y, box.width - side - 36, box.height};
    if (!tall) return write(back, letters.label, words, text, accentInk(13), Align::left, 2);
    words.height -= 14;
    words.y += std::max(60 - box.height, 0) / 4;
    write(back, letters.title, words, text, accentInk(13), Align::left, 3);
    write(back, letters.small, {words.x + 1, words.bottom() - 7, words.width, 12},
          textUpper(people.name) + " FLEET", panelInk(10), Align::left, 2);
}

void StationPainter::edgeHints() {
    const auto hint = [&](Box tab, std::string_view text, Sign sign) {
        back.fill(areaOf(tab), panelInk(4));
        write(back, letters.small, tab, text, accentInk(13), Align::centre, 1);
        for (const int middle : {tab.x + 8, tab.right() - 8})
            back.paint(areaOf(tab), [&](float x, float y) {
                const float dx = x - float(middle), dy = y - float(tab.y) - 4.5f;
                return faded(accentInk(11), cover(signDistance(sign, dx / 3, dy / 3) * 3));
            });
    };
    back.fill(areaOf(stationLayout::newStationStrip), panelInk(4));
    back.fill(areaOf(stationLayout::leaveStationStrip), panelInk(4));
    hint(stationLayout::newStationTab, "STATIONS", Sign::up);
    hint(stationLayout::leaveStationTab, "BRIDGE", Sign::down);
}

void StationPainter::panel(Box box, std::string_view text) {
    const int corner = themeOf(people).cornerSize;
    shape(back, box, corner, panelInk(7));
    shape(back, {box.x + 1, box.y + 1, box.width - 1, box.height - 1}, corner, panelInk(3));
    const int band = text.empty() ? 2 : headingHeight;
    const Box glass{box.x + 2, box.y + band, box.width - 4, box.height - band - 2};
    shape(back, glass, corner - 1, black);
    if (text.empty()) return;
    back.fill({glass.x, glass.y, glass.width, std::min(corner, glass.height / 2)}, black);
    back.fill({glass.x, glass.y - 1, glass.width, 1}, accentInk(6));
    heading({box.x + 12, box.y, box.width - 24, headingHeight}, text);
}

void StationPainter::heading(Box box, std::string_view text, Align align) {
    write(back, letters.label, box, text, accentInk(12), align, 1);
}

void StationPainter::label(Box box, std::string_view text, Align align) {
    write(back, letters.small, box, text, panelInk(11), align);
}

void StationPainter::field(Box box) {
    back.fill(areaOf(box), black);
    back.bevel(areaOf(box.inset(-1)), panelInk(3), panelInk(5));
}

void StationPainter::gauge(Box box) {
    field(box);
    for (int i = 0; i <= 4; i++)
        back.fill({box.x + i * (box.width - 1) / 4, box.bottom() + 1, 1, 2}, panelInk(7));
}

void StationPainter::rule(Box box) { back.fill(areaOf(box), panelInk(2)); }

// --- Controls

Canvas StationPainter::buttonPicture(int width, int height, bool down,
                                     const ButtonFace& face) const {
    // The game writes on buttons in black, so even one that is up is bright enough for that. Only
    // a switch, which has a sign, is dark while it is off.
    const bool isSwitch =
        face.sign == Sign::power || face.sign == Sign::priority || face.sign == Sign::lock;
    const bool dark = isSwitch && !down;
    const Ramp ramp = face.danger ? Ramp::red : down ? people.accent : people.panel;
    const int step = dark ? 3 : down ? (face.danger ? 9 : 12) : face.danger ? 6 : 9;
    const int corner = std::min(themeOf(people).cornerSize, height) / 3;

    Canvas canvas(width, height, black);
    const Box whole{0, 0, width, height};
    const Box body = height >= 19 && width >= 19 ? whole.inset(1) : whole;
    shape(canvas, body, corner, ink(ramp, step + 3));
    shape(canvas, {body.x + 1, body.y + 1, body.width - 1, body.height - 1}, corner,
          ink(ramp, dark ? step + 2 : step - 4));
    shape(canvas, body.inset(1), corner - 1, ink(ramp, step));

    const Ink mark = dark ? panelInk(13) : black;
    const std::string_view text = face.sign != Sign::power ? face.text : down ? "ON" : "OFF";
    const bool roomy = height >= 18 && widthOf(letters.label, text) + 10 <= width;
    write(canvas, roomy ? letters.label : letters.small, whole, text, mark, Align::centre);
    const float size = std::clamp(float(std::min(width, height)) * 0.26f, 2.2f, 6.0f);
    canvas.paint(canvas.all(), [&](float x, float y) {
        const float dx = x - float(width) / 2, dy = y - float(height) / 2;
        return faded(mark, cover(signDistance(face.sign, dx / size, dy / size) * size));
    });
    return canvas;
}

void StationPainter::putOnSheet(stationLayout::Spot spot, const Canvas& picture) {
    if (spot.x < 0) return;
    const Area area{spot.x, spot.y, picture.width, picture.height};
    bool meets = area.right() > sheet_.width || area.bottom() > sheet_.height;
    for (int y = 0; y < picture.height && !meets; y++) {
        for (int x = 0; x < picture.width; x++) {
            Ink& pixel = sheet_.at(spot.x + x, spot.y + y);
            meets = meets || (pixel.a > 0 && !sameInk(pixel, picture.at(x, y)));
            pixel = picture.at(x, y);
        }
    }
    if (meets)
        std::fprintf(stderr, "%sb: no room at %d, %d on the sheet\n", name_.c_str(), spot.x,
                     spot.y);
    faulty_ = faulty_ || meets;
    sheetWidth_ = std::max(sheetWidth_, area.right());
    sheetHeight_ = std::max(sheetHeight_, area.bottom());
}

void StationPainter::button(const stationLayout::Button& place, const ButtonFace& face) {
    putOnSheet(place.down, buttonPicture(place.box.width, place.box.height, true, face));
    if (place.up.x != place.down.x || place.up.y != place.down.y)
        putOnSheet(place.up, buttonPicture(place.box.width, place.box.height, false, face));
}

void StationPainter::slider(const stationLayout::Slider& place) {
    gauge(place.track);
    Canvas thumb(place.thumbWidth, place.track.height, accentInk(12));
    thumb.bevel(thumb.all(), accentInk(15), accentInk(7));
    putOnSheet(place.thumb, thumb);
}

void StationPainter::scrollBar(const stationLayout::ScrollBar& place) {
    field(place.track);
    for (const auto& [arrow, sign] : {std::pair(place.up, Sign::up), {place.down, Sign::down}})
        button({"", arrow.box, {}, arrow.normal, arrow.pressed}, sign);
    const Box thumb = place.thumb;
    if (thumb.width > 0)
        putOnSheet({thumb.x, thumb.y}, buttonPicture(thumb.width, thumb.height, true, {}));
}

void StationPainter::powerControls(const stationLayout::PowerControls& place) {
    button(place.onOff, Sign::power);
    slider(place.slider);
    button(place.priority, Sign::priority);
}

void StationPainter::macroControls(const stationLayout::MacroControls& place) {
    button(place.first);
    button(place.save);
}

void StationPainter::targetControls(const stationLayout::TargetControls& place) {
    button(place.previous, Sign::left);
    button(place.dismiss, Sign::cross);
    button(place.next, Sign::right);
    button(place.shorterRange, Sign::minus);
    button(place.longerRange, Sign::plus);
    for (int i = 0; const char* const text : {"ENEMIES", "FRIENDS", "NEUTRALS", "PLANETS", "ALL"})
        button(place.filters[i++], text);
}

void StationPainter::missionClock(const stationLayout::MissionClock& place) {
    for (int field = 0; const char* const unit : {"WK", "DAY", "HR", "MIN", "SEC"}) {
        const Box number = place.number(field++);
        label({number.x, place.box.bottom(), number.width, 10}, unit);
    }
}

// --- Files

void StationPainter::addPicture(std::string_view name, const Canvas& picture) {
    files_["gfx/" + (people.letter + std::string(name)) + ".pcx"] =
        packPcx(toPicture(picture), paletteOf(people));
}

void StationPainter::addAnimation(std::string_view name, const std::vector<Canvas>& frames,
                                  int frameMs) {
    std::vector<Picture> pictures;
    for (const Canvas& frame : frames) pictures.push_back(toPicture(frame));
    files_["anims/" + (people.letter + std::string(name)) + ".flc"] =
        packFlic(pictures, frameMs, paletteOf(people));
}

Made StationPainter::finish() {
    if (faulty_) return std::nullopt;
    addPicture(name_, back);
    if (sheetWidth_ > 0) {
        Canvas used(sheetWidth_ + sheetWidth_ % 2, sheetHeight_);
        used.copy(sheet_, 0, 0);
        addPicture(name_ + "b", used);
    }
    return std::move(files_);
}

Made paintStation(std::string_view name, const std::function<void(StationPainter&)>& paint,
                  std::string_view peopleLetters) {
    const auto faces = findFaces();
    if (!faces) return std::nullopt;
    const auto small = drawFont(faces->bold, 10, FontKind::antialiased);
    const auto label = drawFont(faces->bold, 13, FontKind::antialiased);
    const auto title = drawFont(faces->bold, 26, FontKind::antialiased);
    if (!small || !label || !title) return std::nullopt;
    const StationLettering letters{*small, *label, *title};

    Files files;
    for (const char letter : peopleLetters) {
        StationPainter painter(peopleOf(letter), letters, name);
        paint(painter);
        Made made = painter.finish();
        if (!made) return std::nullopt;
        files.merge(*made);
    }
    return files;
}

}  // namespace make
