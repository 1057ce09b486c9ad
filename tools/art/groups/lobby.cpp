// The lobby's screens, from the places in game/zrnet/lobby/screens/layout.h.
#include "game/zrnet/lobby/screens/layout.h"
#include "tools/art/group.h"
#include "tools/art/insignia.h"

namespace make {
namespace {

namespace layout = lobbyLayout;

struct Letters {
    FontSource small, hint, label, title;
};

Area areaOf(ScreenArea area) { return {area.x, area.y, area.width, area.height}; }
Area at(ScreenPoint look, ScreenArea like) { return {look.x, look.y, like.width, like.height}; }
Ink blue(int step) { return ink(Ramp::blue, step); }
Ink amber(int step) { return ink(Ramp::amber, step); }
constexpr Ink black{0, 0, 0, 1};

enum class Align { left, centre, right };
// The way on is amber, the other buttons are steel.
enum class Face { main, plain, disabled };

void write(Canvas& canvas, const FontSource& font, Area area, std::string_view text, Ink color,
           Align align) {
    const int spare = area.width - widthOf(font, text);
    const int indent = align == Align::left ? 0 : align == Align::centre ? spare / 2 : spare;
    canvas.write(font, area.x + indent, area.y + (area.height - font.ascent - font.descent + 1) / 2,
                 text, color);
}

void paintFace(Canvas& canvas, Area area, Face face, bool down) {
    const Press press = face == Face::disabled ? Press::disabled : down ? Press::down : Press::up;
    Canvas button(area.width, area.height);
    paintButton(button, button.all(), press, face == Face::main ? Ramp::amber : Ramp::blue);
    canvas.copy(button, area.x, area.y);
}

void paintArrow(Canvas& canvas, Area area, bool up, bool down) {
    paintFace(canvas, area, Face::plain, down);
    const int rows = area.height > 10 ? 4 : 3, top = area.y + (area.height - rows) / 2;
    for (int row = 0; row < rows; ++row) {
        const int width = 2 * (up ? row : rows - 1 - row) + 2 - area.width % 2;
        canvas.fill({area.x + (area.width - width) / 2, top + row, width, 1}, black);
    }
}

// The two pictures of a screen.
struct Screen {
    const Letters& letters;
    layout::Pictures files;
    Canvas normal{640, 480}, pressed{640, 480};

    void panel(Area area, std::string_view heading) {
        paintPanel(normal, area);
        normal.fill({area.x + 1, area.y + 1, area.width - 2, 22}, blue(2));
        normal.fill({area.x + 1, area.y + 23, area.width - 2, 1}, amber(6));
        write(normal, letters.label, {area.x + 12, area.y + 1, area.width, 22}, heading, amber(11),
              Align::left);
    }
    void banner() {
        write(normal, letters.title, {0, 12, 640, 32}, "MULTIPLAYER", blue(13), Align::centre);
    }

    void label(int x, int y, std::string_view text) {
        write(normal, letters.small, {x, y, 0, 10}, text, blue(9), Align::left);
    }
    void labelBefore(ScreenArea control, std::string_view text, int gap = 8) {
        write(normal, letters.small, {0, control.y, control.x - gap, control.height}, text, blue(9),
              Align::right);
    }
    void hint(int x, int y, std::initializer_list<std::string_view> lines,
              Align align = Align::left) {
        for (const std::string_view line : lines) {
            write(normal, letters.hint, {x, y, 0, 11}, line, blue(8), align);
            y += 13;
        }
    }

    void well(Area area) {
        normal.fill(area, blue(0));
        normal.bevel(area, blue(2), blue(4));
    }
    // Around a line of text, which stands at the top of its control.
    void field(ScreenArea text, std::string_view name = {}) {
        well({text.x - 4, text.y - 3, text.width + 8, 16});
        labelBefore({text.x, text.y, 0, 10}, name, 10);
    }

    void look(Canvas& canvas, Area area, std::string_view text, Face face, bool down) const {
        paintFace(canvas, area, face, down);
        const bool large = area.height >= 18 && widthOf(letters.label, text) <= area.width - 16;
        write(canvas, large ? letters.label : letters.small,
              {area.x + down, area.y + down, area.width, area.height}, text,
              face == Face::disabled ? ink(Ramp::grey, 1) : black, Align::centre);
    }
    void button(ScreenArea area, std::string_view text, Face face = Face::plain) {
        look(normal, areaOf(area), text, face, false);
        look(pressed, areaOf(area), text, face, true);
    }
    void choice(ScreenArea area, std::string_view name) {  // the game writes on it
        button(area, "");
        labelBefore(area, name, 6);
    }
    void arrow(Area area, bool up) {
        paintArrow(normal, area, up, false);
        paintArrow(pressed, area, up, true);
    }
    void arrows(ScreenArea up) {
        arrow(areaOf(up), true);
        arrow(areaOf(layout::arrowDown(up)), false);
    }

    void list(const layout::List& list) {
        const Area bar = areaOf(list.scrollBar);
        const int left = list.area.x - 5, top = std::min(bar.y, list.area.y - 2) - 1;
        well({left, top, bar.right() + 1 - left, bar.bottom() + 1 - top});
        normal.fill(bar, blue(2));
        arrow({bar.x, bar.y, bar.width, list.arrowHeight}, true);
        arrow({bar.x, bar.bottom() - list.arrowHeight, bar.width, list.arrowHeight}, false);
        paintFace(pressed, areaOf(list.thumb), Face::plain, false);
    }

    void addTo(Pictures& pictures) const {
        const auto path = [](std::string_view file) {
            return "gfx/" + std::string(file.substr(0, file.find('.')));
        };
        if (files.pressed != files.normal) pictures[path(files.pressed)] = toPicture(pressed);
        pictures[path(files.normal)] = toPicture(normal);
    }
};

// --- The way to a game

// The six peoples' cruisers, which wait under the small screens.
Canvas paintFleet() {
    constexpr int size = 72, gap = 16;
    Canvas canvas(640, 480);
    int x = (640 - 6 * size - 5 * gap) / 2;
    for (const char letter : std::string_view("navdcm")) {
        canvas.copy(paintFromAbove(makeHull(peopleOf(letter)), size), x, 312);
        x += size + gap;
    }
    return canvas;
}

void paintPlayerName(Screen& screen) {
    namespace place = layout::playerName;
    screen.panel({128, 76, 384, 208}, "WHO ARE YOU?");
    screen.field(place::name, "CAPTAIN");
    screen.hint(384, place::name.y, {"Up to eleven letters"});
    screen.label(place::ipx.x, 180, "CHOOSE A NETWORK TO GO ON");
    screen.button(place::ipx, "IPX/SPX", Face::disabled);
    screen.hint(384, place::ipx.y + 6, {"Not on this system"});
    screen.button(place::tcp, "TCP/IP", Face::main);
    screen.hint(384, place::tcp.y + 6, {"At home or on the Internet"});
    screen.button(place::back, "BACK");
}

void paintGameList(Screen& screen) {
    namespace place = layout::gameList;
    screen.panel({144, 64, 356, 204}, "GAMES ON YOUR NETWORK");
    screen.list(place::games);
    screen.hint(324, 167,
                {"Games appear here within five seconds. Pick one and join it, or host your own.",
                 "A game on the Internet is reached by its address."},
                Align::centre);
    screen.button(place::create, "HOST", Face::main);
    screen.button(place::join, "JOIN", Face::main);
    screen.button(place::byAddress, "ADDRESS");
    screen.button(place::back, "BACK");
    for (const ScreenPoint look : {place::noAddressLook, place::noAddressPressedLook})
        screen.look(screen.pressed, at(look, place::byAddress), "ADDRESS", Face::disabled, false);
}

void paintNewGame(Screen& screen) {
    namespace place = layout::newGame;
    screen.panel({196, 80, 256, 144}, "HOST A GAME");
    screen.field(place::name, "NAME OF GAME");
    screen.field(place::password, "PASSWORD");
    screen.hint(324, 167, {"Without a password, anybody may join."}, Align::centre);
    screen.button(place::create, "CREATE", Face::main);
    screen.button(place::back, "BACK");
}

void paintQuestion(Screen& screen, std::string_view heading, std::string_view hint,
                   std::string_view send) {
    screen.panel({204, 80, 260, 132}, heading);
    screen.hint(334, 150, {hint}, Align::centre);
    screen.button(layout::question::send, send, Face::main);
    screen.button(layout::question::back, "BACK");
}

void paintPassword(Screen& screen) {
    paintQuestion(screen, "PASSWORD, PLEASE", "This game is locked. Its host knows the word.",
                  "SEND");
    screen.field(layout::question::password, "PASSWORD");
}

void paintAddress(Screen& screen) {
    paintQuestion(screen, "JOIN BY ADDRESS", "The host sees his address with the IP button.",
                  "CONNECT");
    screen.field(layout::question::address, "HOST");
}

void paintConnecting(Screen& screen) {
    screen.panel({112, 12, 416, 76}, "CALLING THE HOST");
    screen.field(layout::connecting::status, "STATUS");
    screen.hint(layout::connecting::status.x, 68, {"Esc gives up."});
}

void paintGameStart(Screen& screen) {
    screen.panel({188, 140, 264, 76}, "THE GAME IS STARTING");
    screen.hint(320, 176, {"The captains are calling each other.", "This can take half a minute."},
                Align::centre);
}

// --- The game room

using Icon = std::array<std::string_view, 9>;
constexpr Icon openIcon{"..#####..", ".#.....#.", "#.......#", "#.......#", "#.......#",
                        "#.......#", "#.......#", ".#.....#.", "..#####.."};
constexpr Icon closedIcon{"...###...", "..#...#..", "..#...#..", "..#...#..", ".#######.",
                          ".#######.", ".###.###.", ".###.###.", ".#######."};
constexpr Icon computerIcon{"#########", "#.......#", "#.#...#.#", "#.......#", "#.#####.#",
                            "#.......#", "#########", "...###...", ".#######."};
constexpr Icon bootIcon{".........", ".##...##.", ".###.###.", "..#####..", "...###...",
                        "..#####..", ".###.###.", ".##...##.", "........."};

void paintIcon(Canvas& canvas, Area area, const Icon& icon, Ink color) {
    canvas.fill(area, blue(3));
    canvas.bevel(area, blue(6), blue(0));
    for (size_t y = 0; y < icon.size(); ++y)
        for (size_t x = 0; x < icon[y].size(); ++x)
            if (icon[y][x] == '#') canvas.at(area.x + 4 + int(x), area.y + 3 + int(y)) = color;
}

void paintSlotTypes(Screen& screen) {
    namespace place = layout::room;
    const struct {
        ScreenArea source;
        const Icon& icon;
        Ink color;
        std::string_view meaning;
    } types[] = {{place::openIcon, openIcon, ink(Ramp::green, 10), "Open"},
                 {place::closedIcon, closedIcon, blue(10), "Closed or taken"},
                 {place::computerIcon, computerIcon, amber(11), "Computer"},
                 {place::bootIcon, bootIcon, ink(Ramp::red, 9), "Kick out"}};
    int x = 12;
    for (const auto& type : types) {
        paintIcon(screen.pressed, areaOf(type.source), type.icon, type.color);
        paintIcon(screen.normal, at({x, 294}, type.source), type.icon, type.color);
        screen.hint(x + 22, 296, {type.meaning});
        x += 36 + widthOf(screen.letters.hint, type.meaning);
    }
    screen.hint(418, 296, {"The host switches them."}, Align::right);
}

void paintSlots(Screen& screen) {
    namespace place = layout::room;
    screen.panel({0, 12, 426, 306}, "GAME ROOM");
    screen.hint(418, 18, {"Click what is amber to change it."}, Align::right);
    screen.label(place::name.x, 43, "CAPTAIN");
    for (int slot = 0; slot < 12; ++slot) {
        const int y = place::inRow(place::race, slot).y;
        if (slot % 2 == 0) screen.normal.fill({1, y, 424, 19}, blue(2));
        screen.hint(33, y + 4, {std::to_string(slot + 1)}, Align::right);
    }
    const std::pair<ScreenArea, std::string_view> columns[] = {{place::race, "PEOPLE"},
                                                               {place::ship, "SHIP"},
                                                               {place::team, "TEAM"},
                                                               {place::escort, "ESCORTS"}};
    for (const auto& [area, name] : columns) {
        const ScreenArea column = area;
        screen.label(column.x + (column.width - widthOf(screen.letters.small, name)) / 2, 43, name);
        const auto cell = [&](place::Cell which, Ink face, Ink light, Ink dark) {
            Area box = at(place::cellLook(column, which), column);
            box.y += 2;
            box.height -= 2;
            screen.pressed.fill(box, face);
            screen.pressed.bevel(box, light, dark);
        };
        cell(place::Cell::others, blue(9), blue(9), blue(9));
        cell(place::Cell::own, amber(9), amber(12), amber(4));
        cell(place::Cell::pressed, amber(8), amber(4), amber(12));
    }
    paintSlotTypes(screen);
}

void paintRoom(Screen& screen) {
    namespace place = layout::room;
    paintSlots(screen);

    screen.panel({0, 324, 426, 148}, "CHAT");
    screen.list(place::chat);
    screen.hint(
        12, 362,
        {"To whisper, begin", "with a name, slot", "or team, and a", "colon. \"B: Hello\""});
    screen.field(place::chatInput, "SAY");
    screen.hint(360, place::chatInput.y, {"Enter sends."});

    screen.panel({432, 12, 208, 306}, "SCENARIO");
    screen.normal.copy(paintFromAbove(makeHull(peopleOf('v')), 76), 500, 40);
    screen.button(place::settings, "SETTINGS");
    screen.look(screen.pressed, at(place::noSettingsLook, place::settings), "SETTINGS",
                Face::disabled, false);
    screen.well({437, 143, 198, 150});

    paintPanel(screen.normal, {432, 324, 208, 148});
    screen.button(place::start, "START", Face::main);
    screen.look(screen.pressed, at(place::lockLook, place::start), "LOCK SETTINGS", Face::main,
                false);
    screen.look(screen.pressed, at(place::lockPressedLook, place::start), "LOCK SETTINGS",
                Face::main, true);
    screen.look(screen.pressed, at(place::lockedLook, place::start), "LOCKED", Face::disabled,
                false);
    screen.button(place::cancel, "CANCEL");
    screen.button(place::addresses, "IP");
    screen.button(place::help, "?");
    screen.hint(536, 434,
                {"Guests lock their settings when they are", "ready. Then the host can start."},
                Align::centre);
}

// --- The settings

void paintSetup(Screen& screen, std::string_view heading) {
    namespace place = layout::setup;
    screen.panel({52, 48, 536, 420}, heading);
    screen.hint(576, 55, {"Click SCENARIO TYPE for other games."}, Align::right);
    screen.button(place::scenarioType, "", Face::main);  // another screen, not only another value
    screen.labelBefore(place::scenarioType, "SCENARIO TYPE", 6);
    for (const auto& [slider, name] :
         {std::pair(place::speed, "GAME SPEED"), std::pair(place::bandwidth, "BYTES A SECOND")}) {
        screen.label(slider.x, place::speedText.y, name);
        screen.well({slider.x, slider.y + 8, slider.width, 6});
    }
    const Area thumb = areaOf(place::thumb);
    paintFace(screen.pressed, {thumb.x, thumb.y + 3, thumb.width, thumb.height - 6}, Face::main,
              false);
    screen.normal.fill({64, 372, 512, 1}, blue(3));
    screen.button(place::ok, "OK", Face::main);
    screen.button(place::cancel, "CANCEL");
    screen.button(place::help, "?");
    screen.hint(place::help.x - 8, place::help.y + 4,
                {"Click the question mark, then whatever you want explained."}, Align::right);
}

void paintCampaign(Screen& screen) {
    namespace place = layout::campaign;
    paintSetup(screen, "SETTINGS: CAMPAIGN");
    screen.list(place::names);
    screen.labelBefore({152, 172, 0, 10}, "MISSION");
    screen.list(place::instructions);
    screen.labelBefore({152, 269, 0, 10}, "ORDERS");
    screen.choice(place::difficulty, "DIFFICULTY");
}

void paintQuickMatch(Screen& screen) {
    namespace place = layout::quickMatch;
    paintSetup(screen, "SETTINGS: QUICK MATCH");
    screen.list(place::names);
    screen.labelBefore({152, 172, 0, 10}, "BATTLE");
    screen.choice(place::sharePoints, "TEAMS SHARE POINTS");
    screen.choice(place::victory, "VICTORY BY");
    screen.choice(place::goal, "");
    screen.choice(place::points, "SHIP POINTS");
    screen.choice(place::gameType, "TO LATECOMERS");
    screen.choice(place::basesRepair, "BASES REPAIR");
    screen.choice(place::difficulty, "DIFFICULTY");
    for (const ScreenArea up :
         {place::victoryUp, place::goalUp, place::pointsUp, place::difficultyUp})
        screen.arrows(up);
    for (const auto& [look, text] :
         {std::pair(place::killsLook, "KILL GOAL"), std::pair(place::timeLook, "TIME LIMIT")}) {
        Area caption = at(look, place::caption);
        screen.pressed.fill(caption, blue(1));
        caption.width -= 6;
        write(screen.pressed, screen.letters.small, caption, text, blue(9), Align::right);
    }
    screen.hint(320, 340,
                {"Set the bytes a second for the slowest line among the players.",
                 "On a network at home, take all of them."},
                Align::centre);
}

// --- The ship

void paintPeople(Screen& screen) {
    namespace place = layout::ship;
    screen.normal.fill({316, 88, 308, 1}, blue(3));
    screen.labelBefore({place::maximum.x, place::maximum.y, 0, 10}, "ROOM FOR", 10);
    screen.label(526, place::maximum.y, "EXPERIENCE");
    screen.label(594, place::maximum.y, "POINTS");
    for (const auto& [row, name] :
         {std::pair(place::people[0], "CREW"), std::pair(place::people[1], "MARINES")}) {
        screen.field({row.count.x, row.count.y, 32, 0}, name);
        screen.field({row.experience.x, row.experience.y, 23, 0});
        screen.arrows(row.countUp);
        screen.arrows(row.experienceUp);
    }
}

void paintOfficers(Screen& screen) {
    namespace place = layout::ship;
    screen.normal.fill({316, 188, 308, 1}, blue(3));
    screen.label(324, 207, "ELITE OFFICERS");
    screen.label(496, 207, "POINTS");
    int index = 0;
    for (const char* post : {"Engineer", "Weapons officer", "Helmsman", "Science officer",
                             "Chief of security", "Surgeon"}) {
        const Area button = areaOf(place::officer(index));
        if (index++ % 2 == 0) screen.normal.fill({316, button.y - 1, 308, 18}, blue(2));
        write(screen.normal, screen.letters.hint, {324, button.y, 0, button.height}, post, blue(13),
              Align::left);
        screen.look(screen.normal, button, "HIRE", Face::plain, false);
        screen.pressed.fill(button, ink(Ramp::green, 9));
        screen.pressed.bevel(button, ink(Ramp::green, 4), ink(Ramp::green, 12));
        write(screen.pressed, screen.letters.small, button, "HIRED", black, Align::centre);
    }
}

void paintShip(Screen& screen) {
    namespace place = layout::ship;
    screen.panel({16, 28, 284, 389}, "SHIP");
    screen.well(areaOf(place::display).inset(-1));
    screen.list(place::classes);
    screen.label(224, 242, "POINTS");

    screen.panel({304, 28, 332, 389}, "OUTFIT");
    screen.field(place::name, "NAME");
    screen.field(place::total, "POINTS");
    paintPeople(screen);
    paintOfficers(screen);
    screen.hint(324, 356,
                {"The host may limit the points that a ship can cost. Escorts count too,",
                 "and so does the whole team when it shares its points.",
                 "Above the limit the sum turns amber, and OK goes dark."});

    screen.button(place::ok, "OK", Face::main);
    screen.look(screen.pressed, at(place::disabledOkLook, place::ok), "OK", Face::disabled, false);
    screen.button(place::cancel, "CANCEL");
    screen.button(place::help, "?");
}

enum class Backdrop { none, fleet, fleetAndBanner };
constexpr struct {
    layout::Pictures files;
    void (*paint)(Screen&);
    Backdrop backdrop = Backdrop::none;
} screens[] = {
    {layout::playerName::pictures, paintPlayerName, Backdrop::fleetAndBanner},
    {layout::gameList::pictures, paintGameList, Backdrop::fleetAndBanner},
    {layout::newGame::pictures, paintNewGame, Backdrop::fleetAndBanner},
    {layout::question::passwordPictures, paintPassword, Backdrop::fleetAndBanner},
    {layout::question::addressPictures, paintAddress, Backdrop::fleetAndBanner},
    {layout::connecting::pictures, paintConnecting, Backdrop::fleet},
    {layout::gameStartPictures, paintGameStart, Backdrop::fleetAndBanner},
    {layout::room::pictures, paintRoom},
    {layout::campaign::pictures, paintCampaign},
    {layout::quickMatch::pictures, paintQuickMatch},
    {layout::ship::pictures, paintShip},
};

}  // namespace

Made makeGroup(const fs::path&) {
    const auto faces = findFaces();
    if (!faces) return std::nullopt;
    const auto small = drawFont(faces->bold, 10, FontKind::antialiased);
    const auto hint = drawFont(faces->plain, 11, FontKind::antialiased);
    const auto label = drawFont(faces->bold, 14, FontKind::antialiased);
    const auto title = drawFont(faces->bold, 30, FontKind::antialiased);
    if (!small || !hint || !label || !title) return std::nullopt;
    const Letters letters{*small, *hint, *label, *title};
    const Canvas fleet = paintFleet();

    Pictures pictures;
    for (const auto& row : screens) {
        Screen screen{letters, row.files};
        if (row.backdrop != Backdrop::none) screen.normal.copy(fleet, 0, 0);
        if (row.backdrop == Backdrop::fleetAndBanner) screen.banner();
        row.paint(screen);
        screen.addTo(pictures);
    }
    Files files;
    addPictures(files, pictures);
    return files;
}

}  // namespace make
