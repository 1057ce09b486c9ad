// The head-up display: where its controls lie, its pictures, which are intensities, and each
// people's colours for them.
#include "base/text.h"
#include "tools/art/group.h"

#include <numbers>

namespace make {
namespace {

constexpr float pi = std::numbers::pi_v<float>;
constexpr float faint = 0.3f, soft = 0.55f;

constexpr Area radar{466, 2, 172, 114}, rearRadar{2, 2, 114, 114}, gunnerRadar{150, 2, 340, 72};
constexpr Area leftView{2, 2, 166, 96}, middleView{237, 2, 166, 96}, reticle{299, 219, 43, 43};
constexpr Area display{0, 164, 176, 140}, dialog{200, 360, 240, 100}, orders{0, 468, 640, 12};
constexpr Area ownPanel{2, 335, 166, 130}, targetPanel{468, 335, 166, 130}, menu{2, 335, 190, 129};
constexpr Area screen{0, 0, 640, 480};

// What the game fills of a control, from the control's corner.
constexpr Area strip{21, 4, gunnerRadar.width - 42, gunnerRadar.height - 8};
constexpr Area closeUp{25, 4, leftView.width - 50, leftView.height - 8};

struct Point {
    float x, y;
};
// Clockwise from straight up.
Point around(Point centre, float radius, float angle) {
    return {centre.x + radius * std::sin(angle), centre.y - radius * std::cos(angle)};
}

// Draws with light: where strokes meet, the brighter one stays. Whole numbers are pixels' middles.
class Sketch {
public:
    Sketch(int width, int height) : canvas_(width, height) {}

    explicit Sketch(Area control) : canvas_(control.width, control.height) {}

    template <class Distance>
    Sketch& shape(float level, Distance distance) {
        for (int y = 0; y < canvas_.height; ++y)
            for (int x = 0; x < canvas_.width; ++x)
                if (const float part = cover(distance(float(x), float(y))); part > 0.2f)
                    canvas_.at(x, y).a = std::max(canvas_.at(x, y).a, part * level);
        return *this;
    }
    Sketch& path(const std::vector<Point>& points, float level = 1, float width = 1) {
        return shape(level, [&](float x, float y) {
            float nearest = 1e9f;
            for (size_t i = 1; i < points.size(); ++i)
                nearest = std::min(nearest, lineDistance(x, y, points[i - 1].x, points[i - 1].y,
                                                         points[i].x, points[i].y));
            return nearest - width / 2;
        });
    }
    Sketch& arc(Point centre, Point radii, float from, float to, float level = 1, float width = 1) {
        std::vector<Point> points;
        for (int step = 0; step <= 48; ++step) {
            const Point way = around({}, 1, std::lerp(from, to, float(step) / 48));
            points.push_back({centre.x + way.x * radii.x, centre.y + way.y * radii.y});
        }
        return path(points, level, width);
    }
    Sketch& ring(Point centre, Point radii, float level = 1) {
        return arc(centre, radii, 0, 2 * pi, level);
    }
    Sketch& oval(Point centre, Point radii, float level = 1) {
        return shape(level, [=](float x, float y) {
            return (std::hypot((x - centre.x) / radii.x, (y - centre.y) / radii.y) - 1) * radii.y;
        });
    }
    Sketch& box(Area area, float level = 1) {
        canvas_.fill(area, {0, 0, 0, level});
        return *this;
    }
    // A frame of which the corners stand out.
    Sketch& frame(Area area) {
        const float left = float(area.x), right = float(area.right() - 1);
        const float top = float(area.y), bottom = float(area.bottom() - 1);
        path({{left, top}, {right, top}, {right, bottom}, {left, bottom}, {left, top}}, faint);
        for (const auto& [x, across] : {std::pair{left, 7.f}, {right, -7.f}})
            for (const auto& [y, down] : {std::pair{top, 7.f}, {bottom, -7.f}})
                path({{x + across, y}, {x, y}, {x, y + down}}, 0.85f);
        return *this;
    }
    // An open arrowhead with its tip at this distance from the centre.
    Sketch& chevron(Point centre, float radius, float angle, float size, float width = 1.4f) {
        const Point back = around(centre, radius - size, angle);
        return path({around(back, size, angle - pi / 2), around(centre, radius, angle),
                     around(back, size, angle + pi / 2)},
                    1, width);
    }

    // A dark rim round all strokes, for what has no panel behind it and may lie over a planet.
    Sketch& rimmed() {
        const Canvas strokes = canvas_;
        const auto isLit = [&strokes](int x, int y) {
            return x >= 0 && y >= 0 && x < strokes.width && y < strokes.height &&
                   strokes.at(x, y).a > 0.35f;
        };
        for (int y = 0; y < canvas_.height; ++y)
            for (int x = 0; x < canvas_.width; ++x)
                if (isLit(x - 1, y) || isLit(x + 1, y) || isLit(x, y - 1) || isLit(x, y + 1))
                    canvas_.at(x, y).a = std::max(canvas_.at(x, y).a, 0.02f);
        return *this;
    }

    // For the one picture that is drawn as it is.
    Picture inPalette(Ink colour) const {
        Canvas tinted = canvas_;
        for (Ink& pixel : tinted.pixels)
            if (pixel.a > 0) pixel = dim(colour, pixel.a);
        return toPicture(tinted);
    }

    operator Picture() const { return toMask(canvas_); }

private:
    Canvas canvas_;
};

std::string numbered(const char* name, int number) { return name + textFormat("%02d", number); }

// --- Pictures -----------------------------------------------------------------------------------

void drawReticle(Pictures& all) {
    constexpr Point middle{21, 21};
    Sketch sight(47, 43);
    for (const float angle : {pi / 2, pi, -pi / 2})
        sight.path({around({23, 21}, 5, angle), around({23, 21}, 10, angle)}, 1, 1.3f);
    for (const float angle : {1.f, 3.f, 5.f, 7.f})
        sight.arc({23, 21}, {14, 14}, (angle - 0.4f) * pi / 4, (angle + 0.4f) * pi / 4, 0.8f, 1.3f);
    all["vreticle"] = sight.rimmed();

    // The arrows go round against the clock; the arc grows with the angle off the nose.
    for (int step = 0; step < 36; ++step)
        all[numbered("retcle", step)] =
            Sketch(reticle)
                .chevron(middle, 20.5f, -(float(step) + 0.5f) * pi / 18, 4, 1.9f)
                .rimmed();
    for (int step = 1; step <= 15; ++step) {
        const float angle = float(step) * pi / 15;
        all[numbered("retrot", step)] = Sketch(reticle).arc(middle, {12, 12}, -angle, angle, soft);
    }

    // Above, below left and below right of the target, each pointing at it.
    for (int i = 0; const float angle : {pi, pi / 4, -pi / 4}) {
        all[numbered("triret", i + 1)] =
            Sketch(9, 9).chevron({4, 4}, 2.5f, angle, 3.5f, 1.8f).rimmed();
        all[numbered("triret", i + 4)] = Sketch(9, 9).oval(around({4, 4}, -2, angle), {1.6f, 1.6f});
        const Point centre{float(9 - i), 6};
        all[numbered("triret", i++ + 7)] = Sketch(17, 13)
                                               .chevron(centre, 2.5f, angle, 3.5f, 2)
                                               .chevron(centre, -1.5f, angle, 3.5f, 1)
                                               .rimmed();
    }
}

Sketch directionDisc(Area control, Point centre) {
    Sketch disc(control);
    disc.ring(centre, {44, 44}, 0.8f).ring(centre, {21, 21}, faint);
    for (int step = 0; step < 12; ++step) {
        const float angle = float(step) * pi / 6;
        disc.path({around(centre, step % 3 ? 41 : 6, angle), around(centre, 44, angle)},
                  step % 3 ? soft : faint);
    }
    return disc;
}

void drawRadars(Pictures& all) {
    constexpr Point plane{86, 57}, front{115, 57}, rear{57, 57};
    all["vradar"] = Sketch(radar)
                        .ring(plane, {66, 38}, 0.8f)
                        .ring(plane, {43, 25}, faint)
                        .ring(plane, {21, 12}, faint)
                        .path({{20, 57}, {152, 57}}, faint)
                        .path({{86, 57}, {86, 95}}, faint)
                        .path({{64, 22}, plane, {108, 22}}, soft);
    for (int step = 0; step < 10; ++step) {
        Sketch lamps(72, 16);
        for (int lamp = 0; lamp < 10; ++lamp)
            lamps.box({2 + 7 * lamp, 12, 4, 1}, lamp == step ? 1 : lamp + 1 == step ? soft : faint);
        all[numbered("vrad", step)] = lamps;
    }
    all["vborer"] = directionDisc(radar, front);
    all["vborel"] = directionDisc(rearRadar, rear);
    all["pblip"] = Sketch(5, 5).oval({2, 2}, {2.2f, 2.2f});

    Sketch gunnery(gunnerRadar);
    gunnery.frame(strip.inset(-1)).path({{21, 36}, {318, 36}}, faint);
    for (const int eighth : {1, 3, 5, 7}) gunnery.box({21 + eighth * 298 / 8, 4, 1, 64}, faint);
    all["vgun"] = gunnery;
    all["vpip"] = all["vpip2"] = Sketch(leftView).frame(closeUp.inset(-1)).rimmed();

    // Where static may show.
    all["vsrle1"] = Sketch(radar).oval(plane, {66, 38});
    all["vsrle2"] = Sketch(rearRadar).oval(rear, {43, 43});
    all["vsrle3"] = Sketch(radar).oval(front, {43, 43});
    all["vsrle4"] = all["vsrle5"] = Sketch(leftView).box(closeUp);
    all["vsrle6"] = all["vsrle7"] = Sketch(194, 132).box({4, 14, 188, 116});
    all["vsrle8"] = Sketch(gunnerRadar).box(strip);
}

void drawShields(Pictures& all) {
    constexpr std::pair<const char*, float> sides[] = {
        {"sh_fore", 0}, {"sh_aft", pi}, {"sh_port", -pi / 2}, {"sh_star", pi / 2}};
    for (const auto& [name, angle] : sides)
        for (const auto& [ending, width] : {std::pair{"", 1.6f}, {"R", 3.5f}})
            all[name + std::string(ending)] =
                Sketch(90, 90).arc({45, 45}, {24, 33}, angle - 0.66f, angle + 0.66f, 1, width);
    // The stations' reach their leader lines, and leave a corner for the view from the side.
    for (const auto& [name, angle] : sides)
        all[name + std::string("I")] =
            Sketch(90, 90).arc({45, 45}, {36, 42}, angle - 0.48f, angle + 0.48f, 1, 1.6f);

    // Seen from the side: the own ship's looks right, the target's left.
    for (const auto& [side, x] : {std::pair{'l', 19.f}, {'r', 9.f}})
        for (const auto& [ending, width] : {std::pair{"", 1.4f}, {"R", 3.f}})
            for (const auto& [name, angle] : {std::pair{"sh_dor", 0.f}, {"sh_ven", pi}})
                all[name + (side + std::string(ending))] =
                    Sketch(31, 30).arc({x, 15}, {10, 8}, angle - 1.1f, angle + 1.1f, 1, width);
    all["vhudart3"] = Sketch(31, 30).path({{13, 13}, {26, 16}, {13, 17}, {13, 13}}, soft);
    all["vhudart4"] = Sketch(31, 30).path({{15, 13}, {2, 16}, {15, 17}, {15, 13}}, soft);
}

void drawPanels(Pictures& all) {
    Sketch own(196, 130);
    own.path({{8, 15}, {32, 15}, {38, 9}, {108, 9}}, soft);
    for (const int x : {40, 57, 74, 91, 108}) own.box({x, 7, 1, 5}, x == 40 ? 1 : soft);
    all["vhudart1"] = own.path({{1, 47}, {73, 47}}, faint);
    all["vhudart2"] = Sketch(154, 120).path({{81, 38}, {153, 38}}, faint);
    all["vhudart6"] = Sketch(196, 142).path({{0, 0}, {174, 0}, {193, 19}, {193, 141}}, soft);
    all["vhudart7"] = Sketch(194, 132).path({{193, 0}, {19, 0}, {0, 19}, {0, 131}}, soft);
    all["vhudart9"] = Sketch(194, 144).path({{193, 0}, {19, 0}, {0, 19}, {0, 143}}, soft);
    all["vhudart5"] = Sketch(display)
                          .path({{0, 2}, {168, 2}, {173, 7}, {173, 17}}, soft)
                          .path({{6, 17}, {168, 17}}, faint)
                          .path({{173, 124}, {173, 134}, {168, 139}, {158, 139}}, faint);
    all["vhudart8"] = Sketch(dialog).frame({2, 0, 236, 100}).path({{16, 18}, {223, 18}}, faint);
    all["vborder"] = Sketch(screen).frame(screen).inPalette(ink(0xA8ADB5));

    for (int step = 0; step < 10; ++step) {
        constexpr Point centre{46, 38};
        Sketch globe(80, 72);
        globe.ring(centre, {30, 30}, 0.85f);
        for (const float y : {-15.f, 0.f, 15.f}) {
            const float half = std::sqrt(900 - y * y);
            globe.path({{centre.x - half, centre.y + y}, {centre.x + half, centre.y + y}}, faint);
        }
        for (int line = 0; line < 5; ++line)
            globe.arc(centre, {-30 * std::cos((float(line) + float(step) / 10) * pi / 5), 30}, 0,
                      pi, soft);
        all[numbered("vglobe", step)] = globe;
        all[numbered("vring", step)] =
            Sketch(80, 72).arc(centre, {33, 9}, float(step) * pi / 5, float(step + 7) * pi / 5);
    }
    all["planetI"] = all["vglobe00"];
    all["vimpulse"] = Sketch(101, 3).box({0, 1, 101, 1}, soft);
    all["vimpa"] = Sketch(7, 5).chevron({3, 2}, 2, 0, 3);
}

void drawIcons(Pictures& all) {
    constexpr Point middle{7, 7};
    const Sketch icon(15, 15);
    all["vweap1"] = Sketch(5, 5).box({0, 0, 5, 5});
    all["vweap2"] = Sketch(9, 9).oval({4, 4}, {3.6f, 3.6f});
    all["vweap3"] = Sketch(9, 9).shape(
        1, [](float x, float y) { return std::abs(x - 4) + std::abs(y - 4) - 4.5f; });
    all["vweap4"] = Sketch(9, 9).ring({4, 4}, {3.8f, 3.8f}).oval({4, 4}, {1.4f, 1.4f});

    all["vicon1"] = Sketch(icon).ring(middle, {6, 6});
    all["vicon2"] = all["targecm"] = Sketch(icon).path({{1, 7}, {4, 2}, {7, 12}, {10, 2}, {13, 7}});
    all["vicon3"] = all["targarm"] = Sketch(icon)
                                         .ring(middle, {4, 4})
                                         .path({{7, 0}, {7, 14}}, soft)
                                         .path({{0, 7}, {14, 7}}, soft);
    Sketch jamming = icon, beam = icon, tractor = icon;
    for (const float radius : {3.f, 7.f, 11.f}) {
        jamming.arc({7, 13}, {radius, radius}, -0.6f, 0.6f);
        tractor.arc({1, 7}, {radius, radius}, pi / 2 - 0.5f, pi / 2 + 0.5f);
        beam.path({{radius, radius == 7 ? 1.f : 4.f}, {radius, 9}}, 0.8f);
    }
    all["vicon4"] = all["targjam"] = jamming.path({{2, 13}, {12, 3}});
    all["vicon5"] = beam.ring({7, 12}, {6, 1.6f});
    all["vicon6"] = tractor;
    all["vcrew"] = Sketch(icon).oval({5, 2}, {2, 2}).box({2, 5, 7, 6});
}

// --- Layouts ------------------------------------------------------------------------------------

std::string colourText(Ink colour) {
    return textFormat("%d %d %d", int(255 * colour.r), int(255 * colour.g), int(255 * colour.b));
}

std::string colourRows(const People& people) {
    const Ink accent = ink(people.accent, 12), white = ink(0xF2F4F8), red = ink(0xFF4A3A);
    const Ink yellow = ink(0xFFE25A), green = ink(0x5CF07A), blue = ink(0x6CB4FF),
              grey = ink(0xA8ADB5);
    std::string text;
    int row = 1;
    const auto add = [&](std::initializer_list<Ink> colours) {
        for (const Ink colour : colours)
            text += textFormat("hudEntryColor = %d %s 1\n", row++, colourText(colour).c_str());
    };
    const auto fade = [&](Ink from, Ink to, int steps) {
        for (int step = 0; step < steps; ++step)
            add({mix(from, to, float(step) / float(steps - 1))});
    };
    add({white, red, red, white, dim(grey, 0.8f), green, accent, ink(0xFF8A3C), yellow});
    fade(blue, yellow, 12), fade(yellow, red, 8);  // 10: shields
    add({white});
    fade(white, dim(white, 0.2f), 8), fade(red, dim(red, 0.35f), 8);  // 31: charges
    for (const Ink colour : {yellow, green, ink(0xB89CFF)})
        fade(dim(colour, 0.45f), colour, 8);   // 47
    add({white, green, blue, accent, white});  // 71: speeds and menus
    add({dim(red, 0.85f), ink(0xFF7A6A), dim(blue, 0.7f), blue, dim(grey, 0.8f),
         white});                                                       // 76: blips
    fade(mix(green, white, 0.45f), yellow, 10), fade(yellow, red, 10);  // 82: systems
    return text;
}

std::vector<Point> corners(Area area) {
    const float left = float(area.x), right = float(area.right());
    return {{left, float(area.y)},
            {right, float(area.y)},
            {right, float(area.bottom())},
            {left, float(area.bottom())}};
}

std::vector<Point> outline(Point centre, Point radii) {
    std::vector<Point> points;
    for (int step = 0; step < 16; ++step) {
        const Point way = around({}, 1, float(step) * pi / 8);
        points.push_back({centre.x + way.x * radii.x, centre.y + way.y * radii.y});
    }
    return points;
}

// From a control's corner to the screen.
std::vector<Point> at(Area control, std::vector<Point> points) {
    for (Point& point : points) point = {point.x + float(control.x), point.y + float(control.y)};
    return points;
}

std::string fullView() {
    const std::tuple<const char*, Area, const char*> controls[] = {
        {"radar", radar, "0 vradar.gfx vborer.gfx"},
        {"leftRadar", rearRadar, "vborel.gfx"},
        {"gunneryRadar", gunnerRadar, "0"},
        {"pictureInPictureL", leftView, "0 vpip.gfx"},
        {"pictureInPicture", middleView, "0 vpip2.gfx"},
        {"reticleInterface", reticle, "0"},
        {"multiDisplay", display, "0"},
        {"playerDamageIcon", ownPanel, "0"},
        {"targetDamageIcon", targetPanel, "0"},
        {"hudDialog", dialog, "0"},
        {"verbalOrdersMenu", menu, "0"},
        {"verbalOrders", orders, "0"},
        {"hudBorder", screen, "0"},
    };
    std::string text = "background fullview.gfx\n3d 0,0,640,480\n";
    for (int number = 0; const auto& [kind, area, rest] : controls) {
        text += textFormat("interface c%d 0 %d,%d,%d,%d\n", ++number, area.x, area.y, area.width,
                           area.height);
        text += textFormat("%s c%d %s\n", kind, number, rest);
    }
    return text;
}

// The close-ups have none, since it would lie over the ship.
std::string polygons() {
    const std::vector<Point> rangeTab{{155, 79}, {172, 79}, {172, 96}, {150, 96}, {150, 84}};
    const std::pair<const char*, std::vector<Point>> elements[] = {
        {"targetLeft", at(ownPanel, {{-2, -12}, {174, -12}, {194, 8}, {194, 131}, {-2, 131}})},
        {"targetRight", at(targetPanel, {{-6, -2}, {172, -2}, {172, 131}, {-25, 131}, {-25, 17}})},
        {"planetTarget",
         at(targetPanel, {{-6, -14}, {172, -14}, {172, 131}, {-25, 131}, {-25, 5}})},
        {"verbalBar", at(orders, corners({0, -2, orders.width, orders.height + 2}))},
        {"verbalText", at(menu, corners({-2, 25, menu.width + 6, 106}))},
        {"radarElite", at(radar, outline({86.5f, 57.5f}, {67, 39}))},
        {"radarElite", at(radar, rangeTab)},
        {"radarBoreRight", at(radar, rangeTab)},
        {"radarBoreRight", at(radar, outline({115.5f, 57.5f}, {45, 45}))},
        {"radarBoreLeft", at(rearRadar, outline({57.5f, 57.5f}, {45, 45}))},
        {"gunneryRadar", at(gunnerRadar, corners(strip))},
        {"gunneryRadar",
         at(gunnerRadar, corners({strip.x, gunnerRadar.height - 2, strip.width, 17}))},
        {"multiDisplay",
         at(display, {{0, -12}, {168, -12}, {174, -6}, {174, 134}, {168, 140}, {0, 140}})},
        {"hudDialog", at(dialog, corners({2, 0, dialog.width - 4, dialog.height}))},
    };
    std::string text;
    std::map<std::string, int> counts;
    for (const auto& [key, points] : elements) {
        const int number = counts[key]++;
        for (const auto [x, y] : points)
            text += textFormat("%s = %d %.0f %.0f\n", key, number, x, y);
    }
    return text;
}

}  // namespace

Made makeGroup(const fs::path&) {
    Pictures drawn, pictures;
    for (const auto draw : {drawReticle, drawRadars, drawShields, drawPanels, drawIcons})
        draw(drawn);
    for (const auto& [name, picture] : drawn) pictures["gfx/" + textLower(name)] = picture;
    Files files;
    addPictures(files, pictures);
    files["screens/fullview.sdf"] = toBytes(fullView());
    for (const People& people : peoples)
        files[textFormat("screens/%chud.sdf", people.letter)] = toBytes(
            "hudBlendColor = 0 0 0\nhudBkgColor = " + colourText(dim(ink(people.panel, 1), 0.55f)) +
            " 0.5\n" + colourRows(people) + polygons());
    return files;
}

}  // namespace make
