#include "tools/art/screens.h"

#include "base/random.h"
#include "base/text.h"
#include "tools/art/scenery.h"

namespace make {
namespace {

constexpr Ramp accent = Ramp::amber;

Ink panelInk(int step) { return ink(Ramp::blue, step); }

void writeSpaced(Canvas& canvas, const FontSource& font, int x, int y, std::string_view text,
                 int gap, Ink colour) {
    for (size_t i = 0; i < text.size(); i++) {
        canvas.write(font, x, y, text.substr(i, 1), colour);
        x += widthOf(font, text.substr(i, 1)) + gap;
    }
}

// The menu's panel: its frame belongs to the title picture, the buttons stand in its left part,
// and in a slot beside them a star chart drifts by. The menu draws panel and chart anew, frame by
// frame, so both are pictures of their own.
constexpr Area menuFrame{448, 12, 188, 464}, sidePanel{455, 19, 176, 452},
    chartSlot{137, 1, 35, 450};

Canvas paintSidePanel() {
    Canvas canvas(sidePanel.width, sidePanel.height, panelInk(1));
    canvas.fill(chartSlot, panelInk(0));
    canvas.bevel(chartSlot, panelInk(0), panelInk(3));
    return canvas;
}

// One course from star to star, which joins its own beginning.
Canvas paintChart() {
    constexpr int stars = 11, leg = sidePanel.height / stars;
    struct Star {
        int x, y;
    };
    Canvas canvas(sidePanel.width, sidePanel.height);
    DecorRandom random(12);
    std::vector<Star> course;
    for (int i = 0; i < stars; i++) {
        course.push_back({chartSlot.x + 6 + static_cast<int>(random.below(chartSlot.width - 12)),
                          i * leg + 8 + static_cast<int>(random.below(leg - 16))});
    }
    course.push_back({course[0].x, course[0].y + canvas.height});
    const auto stretch = [&](Star a, Star b) {
        canvas.paint(canvas.all(), [&](float x, float y) {
            const float away = lineDistance(x, y, float(a.x) + 0.5f, float(a.y) + 0.5f,
                                            float(b.x) + 0.5f, float(b.y) + 0.5f);
            return faded(panelInk(4), away < 0.5f ? 1 : 0);
        });
    };
    for (size_t i = 1; i < course.size(); i++) stretch(course[i - 1], course[i]);
    const Star last = course[stars - 1];
    stretch({last.x, last.y - canvas.height}, course[0]);
    for (size_t i = 0; i < stars; i++) {
        const Star s = course[i];
        const bool harbour = i % 5 == 2;
        canvas.fill({s.x - 1, s.y - 1, 3, 3}, harbour ? ink(accent, 8) : panelInk(6));
        canvas.fill({s.x, s.y, 1, 1}, harbour ? ink(accent, 14) : panelInk(11));
    }
    return canvas;
}

Canvas paintTitle(const Hull& flagship, const Lettering& letters) {
    constexpr int finer = 3;

    Canvas canvas(640, 480, {0, 0, 0, 1});
    paintSpace(canvas, 5);
    // Dawn: the sun stands behind the world, and texts find black ground below its edge.
    paintGlobe(canvas, World::earthly, 4, 150, 600, 330, {-0.42f, 0.8f, -0.5f}, 0.5f);

    View view{.heading = 142, .pitch = -15, .bank = -7, .position = {-31, 12, 330}, .zoom = 1.75f};
    view.sun = {-0.6f, 0.75f, 0.1f};
    Canvas ship(canvas.width * finer, canvas.height * finer);
    render(ship, flagship.model, flagship.images, view);
    canvas.copy(ship.scaled(canvas.width, canvas.height), 0, 0);

    writeSpaced(canvas, letters.title, 24, 12, "VARKESH", 7, ink(Ramp::grey, 15));
    canvas.fill({26, 52, 118, 1}, ink(accent, 10));
    writeSpaced(canvas, letters.label, 152, 45, "DROMERY", 5, ink(accent, 11));

    canvas.fill({menuFrame.x - 4, 0, 640 - menuFrame.x + 4, 480}, {0, 0, 0, 1});
    paintPanel(canvas, menuFrame);
    canvas.copy(paintSidePanel(), sidePanel.x, sidePanel.y);
    canvas.copy(paintChart(), sidePanel.x, sidePanel.y);
    return canvas;
}

void paintTrack(Canvas& canvas, Area area, bool enabled) {
    paintPanel(canvas, area);
    const Area groove{area.x + 4, area.y + 9, area.width - 8, 6};
    canvas.fill(groove, panelInk(0));
    canvas.bevel(groove, panelInk(1), panelInk(4));
    for (int i = 0; i <= 10; i++) {
        canvas.fill({area.x + 8 + i * (area.width - 17) / 10, area.y + 18, 1, 3},
                    panelInk(enabled ? 6 : 3));
    }
}

void paintArrow(Canvas& canvas, Area area, Press press, bool up) {
    paintButton(canvas, area, press, accent);
    const int middle = area.x + area.width / 2, top = area.y + 6;
    for (int i = 0; i < 4; i++) {
        const int y = up ? top + i : top + 3 - i;
        canvas.fill({middle - i - 1, y, 2 * i + 2, 1}, ink(Ramp::grey, 0));
    }
}

void paintCheckbox(Canvas& canvas, int x, int y, Press press) {
    const Area box{x + 3, y + 3, 16, 16};
    canvas.fill(box, panelInk(press == Press::disabled ? 1 : 2));
    canvas.bevel(box, panelInk(press == Press::disabled ? 2 : 7), panelInk(1));
    if (press == Press::down) {
        canvas.fill(box.inset(4), ink(accent, 11));
        canvas.bevel(box.inset(4), ink(accent, 14), ink(accent, 8));
    }
}

// All buttons, sliders and boxes of the menus in one picture. The menus know the places.
Canvas paintButtonSheet(const Lettering& letters) {
    Canvas canvas(180, 424);
    struct Button {
        Area area;
        Press press;
    };
    constexpr Button buttons[] = {
        {{0, 0, 131, 21}, Press::down},  {{0, 22, 131, 21}, Press::under},
        {{0, 44, 131, 21}, Press::up},   {{0, 282, 131, 21}, Press::disabled},
        {{0, 186, 93, 21}, Press::down}, {{0, 210, 93, 21}, Press::down},
        {{0, 234, 93, 21}, Press::up},   {{0, 258, 93, 21}, Press::up},
        {{0, 306, 90, 19}, Press::down}, {{0, 330, 90, 19}, Press::up},
        {{0, 354, 90, 19}, Press::down}, {{0, 378, 90, 19}, Press::up},
        {{0, 92, 12, 22}, Press::up},    {{0, 152, 14, 9}, Press::up},
    };
    for (const auto& [area, press] : buttons) paintButton(canvas, area, press, accent);
    for (const auto& [y, word] : {std::pair{306, "YES"}, {330, "YES"}, {354, "NO"}, {378, "NO"}})
        canvas.write(letters.label, 48 - widthOf(letters.label, word) / 2, y + 1, word,
                     ink(Ramp::grey, 0));
    paintTrack(canvas, {0, 66, 180, 24}, true);
    paintTrack(canvas, {0, 400, 180, 24}, false);
    paintCheckbox(canvas, 14, 92, Press::down);
    paintCheckbox(canvas, 38, 92, Press::up);
    paintCheckbox(canvas, 62, 92, Press::disabled);
    for (const bool up : {true, false}) {
        paintArrow(canvas, {up ? 0 : 16, 116, 14, 16}, Press::up, up);
        paintArrow(canvas, {up ? 0 : 16, 134, 14, 16}, Press::down, up);
    }
    canvas.fill({0, 168, 178, 6}, ink(accent, 9));
    canvas.fill({0, 168, 178, 1}, ink(accent, 12));
    return canvas;
}

// For screens that scripts make by themselves.
Picture paintOneButton(Press press) {
    Canvas canvas(131, 21);
    paintButton(canvas, canvas.all(), press, accent);
    return toPicture(canvas);
}

void paintWell(Canvas& canvas, Area area) {
    canvas.fill(area, panelInk(0));
    canvas.bevel(area, panelInk(1), panelInk(4));
}

// Behind the texts of the debriefing and the crew, where the title's ship would be.
Canvas paintPage(const Lettering& letters, std::string_view heading) {
    Canvas canvas(444, 480, {0, 0, 0, 1});
    paintPanel(canvas, {4, 12, 436, 464});
    paintWell(canvas, {16, 80, 412, 384});
    canvas.fill({182, 70, 76, 2}, ink(accent, 10));
    const int gap = 5, width = widthOf(letters.label, heading) + gap * (int(heading.size()) - 1);
    writeSpaced(canvas, letters.label, 220 - width / 2, 44, heading, gap, ink(accent, 11));
    return canvas;
}

// With a frame around the joystick's box.
Canvas paintControlsPage(const Lettering& letters) {
    Canvas canvas = paintPage(letters, "CONTROLS");
    canvas.bevel(Area{280, 92, 132, 104}.inset(-1), panelInk(4), panelInk(4));
    return canvas;
}

// Two columns of functions, each under its heading, as the controller maps place them.
Canvas paintKeyPage(const Lettering& letters) {
    Canvas canvas(640, 480, {0, 0, 0, 1});
    paintPanel(canvas, {44, 12, 552, 464});
    writeSpaced(canvas, letters.label, 72, 30, "KEYS AND BUTTONS", 5, ink(accent, 11));
    for (const int x : {56, 328}) {
        paintWell(canvas, {x, 64, 256, 340});
        canvas.fill({x + 16, 88, 224, 1}, ink(accent, 8));
    }
    constexpr std::string_view hint = "Click a line, then press its new key.";
    canvas.write(letters.label, 320 - widthOf(letters.label, hint) / 2, 414, hint, panelInk(8));
    return canvas;
}

// Its corner lies at 0, 80 of the screen.
Canvas paintCreationPanel(const Lettering& letters) {
    Canvas canvas(444, 360);
    paintPanel(canvas, {40, 4, 384, 352});
    for (const Area& well :
         {Area{54, 36, 179, 90}, {54, 157, 179, 90}, {241, 36, 166, 211}, {57, 285, 216, 59}})
        paintWell(canvas, well);
    canvas.write(letters.label, 243, 17, "Ships", ink(accent, 11));
    return canvas;
}

Canvas paintQuickBattle(const Lettering& letters) {
    Canvas canvas(640, 480, {0, 0, 0, 1});
    paintSpace(canvas, 9);
    paintGlobe(canvas, World::amberGas, 7, 585, 50, 84, {-0.8f, 0.35f, -0.3f});
    paintPanel(canvas, {192, 24, 268, 104});
    paintPanel(canvas, {28, 132, 584, 292});
    for (const Area& well : {Area{200, 55, 226, 50},
                             {430, 34, 17, 89},
                             {38, 152, 172, 256},
                             {213, 152, 16, 256},
                             {372, 150, 214, 124},
                             {372, 292, 214, 124}})
        paintWell(canvas, well);
    writeSpaced(canvas, letters.label, 28, 44, "QUICK", 5, ink(Ramp::grey, 15));
    writeSpaced(canvas, letters.label, 28, 64, "BATTLE", 5, ink(Ramp::grey, 15));
    canvas.fill({28, 88, 84, 1}, ink(accent, 10));
    struct Caption {
        int x, y;
        const char* text;
    };
    for (const auto& [x, y, text] : {Caption{202, 35, "Place"},
                                     {40, 135, "Ships"},
                                     {374, 134, "Your team: you fly the first"},
                                     {374, 276, "Enemy team"}})
        canvas.write(letters.label, x, y, text, ink(accent, 11));
    return canvas;
}

// The list of saved games and missions lies in this one; the title shows around it.
Canvas paintListPanel(const Lettering& letters) {
    Canvas canvas(364, 316);
    const Area panel{52, 12, 304, 296};
    paintPanel(canvas, panel);
    const Area list{66, 51, 252, 242}, scrollbar{324, 51, 16, 221};
    for (const Area& well : {list, scrollbar}) paintWell(canvas, well);
    writeSpaced(canvas, letters.label, list.x, panel.y + 7, "SHIP'S COMPUTER", 5, ink(accent, 11));
    canvas.fill({list.x, list.y - 9, 76, 2}, ink(accent, 10));
    return canvas;
}

Canvas paintPointer(bool question) {
    constexpr std::string_view shape[] = {"#",      "##",      "#o#",      "#oo#",      "#ooo#",
                                          "#oooo#", "#ooooo#", "#oooooo#", "#ooooooo#", "#oooo####",
                                          "#o##o#", "##  #o#", "     #o#", "      #"};
    Canvas canvas(question ? 24 : 12, 16);
    for (int y = 0; y < std::ssize(shape); y++) {
        for (int x = 0; x < std::ssize(shape[y]); x++) {
            const char c = shape[y][x];
            if (c == ' ') continue;
            canvas.at(x, y) = c == '#' ? ink(Ramp::grey, 0) : ink(accent, 14 - y / 3);
        }
    }
    if (question) {
        constexpr std::string_view mark[] = {" ooo ", "oo oo", "   oo", "  oo ",
                                             "  o  ", "     ", "  o  "};
        for (int y = 0; y < std::ssize(mark); y++) {
            for (int x = 0; x < std::ssize(mark[y]); x++) {
                if (mark[y][x] == 'o') canvas.at(13 + x, 2 + y) = ink(accent, 13);
            }
        }
    }
    return canvas;
}

}  // namespace

void paintPanel(Canvas& canvas, Area area) {
    canvas.fill(area, panelInk(1));
    canvas.bevel(area, panelInk(5), panelInk(0));
}

void paintButton(Canvas& canvas, Area area, Press press, Ramp colour) {
    // Text on buttons is black, so even a button that rests is bright.
    struct Look {
        int face, light, dark;
    };
    constexpr Look looks[] = {{9, 12, 4}, {12, 15, 6}, {8, 4, 12}, {4, 5, 2}};
    const Look look = looks[static_cast<size_t>(press)];
    const Ramp ramp = press == Press::disabled ? Ramp::grey : colour;
    canvas.fill(area, ink(ramp, look.face));
    canvas.bevel(area, ink(ramp, look.light), ink(ramp, look.dark));
    if (area.width < 40) return;
    // A lamp at the left end, and cut corners.
    const Ink lamp = press == Press::down ? ink(Ramp::grey, 15) : ink(ramp, look.dark);
    canvas.fill({area.x + 4, area.y + 5, 2, area.height - 10}, lamp);
    for (const int x : {area.x, area.right() - 1}) {
        for (const int y : {area.y, area.bottom() - 1}) canvas.at(x, y) = {0, 0, 0, 0};
    }
}

Pictures paintMenu(const Hull& flagship, const Lettering& letters) {
    return {{"gfx/main", toPicture(paintTitle(flagship, letters))},
            {"gfx/main2", toPicture(paintChart())},
            {"gfx/main3", toPicture(paintSidePanel())},
            {"gfx/mains", toPicture(paintListPanel(letters))},
            {"gfx/mainb", toPicture(paintButtonSheet(letters))},
            {"gfx/report", toPicture(paintPage(letters, ""))},
            {"gfx/crew", toPicture(paintPage(letters, "OFFICERS"))},
            {"gfx/create", toPicture(paintCreationPanel(letters))},
            {"gfx/quickb", toPicture(paintQuickBattle(letters))},
            {"gfx/opt_snd", toPicture(paintPage(letters, "AUDIO"))},
            {"gfx/opt_vid", toPicture(paintPage(letters, "VIDEO"))},
            {"gfx/opt_game", toPicture(paintPage(letters, "GAME SETTINGS"))},
            {"gfx/opt_ctl", toPicture(paintControlsPage(letters))},
            {"gfx/opt_hud", toPicture(paintPage(letters, "HEAD-UP DISPLAY"))},
            {"gfx/keybkg", toPicture(paintKeyPage(letters))},
            {"gfx/btn_up", paintOneButton(Press::up)},
            {"gfx/btn_in", paintOneButton(Press::down)},
            {"gfx/btn_lit", paintOneButton(Press::under)}};
}

Pictures paintDialogs() {
    // Three by three cells of 24 x 14, from which a frame of any size is put together.
    Canvas frame(72, 42, panelInk(1));
    frame.bevel(frame.all(), panelInk(5), panelInk(3));
    frame.bevel(frame.all().inset(3), panelInk(0), panelInk(2));
    for (const int x : {5, 72 - 12}) {
        for (const int y : {5, 42 - 6}) frame.fill({x, y, 7, 1}, ink(accent, 9));
    }

    Canvas unknown(24, 24);
    unknown.paint(unknown.all(), [](float x, float y) {
        const float away = std::abs(x - 12) + std::abs(y - 12);
        return away < 10 && away > 7.5f ? panelInk(9) : away < 2 ? panelInk(13) : Ink{0, 0, 0, 0};
    });

    // A list's scroll bar. Screens differ in which row of arrows is the one at rest.
    Canvas bar(28, 48, panelInk(1));
    for (const bool up : {true, false}) {
        paintArrow(bar, {up ? 0 : 14, 0, 14, 17}, Press::up, up);
        paintArrow(bar, {up ? 0 : 14, 17, 14, 17}, Press::under, up);
    }
    paintButton(bar, {0, 34, 14, 14}, Press::up, accent);
    return {{"gfx/mainbtns", toPicture(bar)},
            {"gfx/dlg3x3", toPicture(frame)},
            {"gfx/def0000", toPicture(unknown)}};
}

Pictures paintPointers() {
    return {{"pointers/vostrane", toPicture(paintPointer(false))},
            {"pointers/nethelp", toPicture(paintPointer(true))}};
}

std::vector<Picture> paintUnfoldingButton() {
    constexpr int count = 12;
    constexpr Area whole{2, 2, 131, 21};
    std::vector<Picture> frames;
    for (int i = 0; i < count; i++) {
        const float t = smooth(0, 1, static_cast<float>(i) / (count - 1));
        Canvas canvas(135, 25);
        const int width = std::max(3, static_cast<int>(131 * smooth(0, 0.6f, t)));
        const int height = std::max(1, static_cast<int>(21 * smooth(0.5f, 1, t)));
        const Area part{whole.x, whole.y + (whole.height - height) / 2, width, height};
        if (height < 9) {
            canvas.fill(part, ink(accent, 13));
        } else {
            paintButton(canvas, part, i + 2 < count ? Press::under : Press::up, accent);
        }
        frames.push_back(toPicture(canvas));
    }
    return frames;
}

}  // namespace make
