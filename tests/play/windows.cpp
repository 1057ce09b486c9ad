// Windows over a picture: buttons, a text dialog, a list, a pop-up menu, a menu bar and notices, on
// the 16-bit screen that the game uses. What the player does is printed, a line each.
//
//     VARKESH_DATA=build/data play_windows
#include "Wbx/windows.h"

#include "base/random.h"
#include "engine3d/renderer.h"
#include "game/core/paths.h"
#include "platform/window.h"
#include "tools/formats/palette.h"
#include "Wbx/buttons.h"
#include "Wbx/color.h"
#include "Wbx/database.h"
#include "Wbx/dialogs.h"
#include "Wbx/entry.h"
#include "Wbx/font.h"
#include "Wbx/input.h"
#include "Wbx/mouse.h"
#include "Wbx/video.h"

#include <cmath>
#include <cstdio>
#include <string>
#include <utility>

namespace {

constexpr int screenWidth = 640, screenHeight = 480;

enum Choice { askName = 3000, askNumber, pickShip, openMenu, sayNotice, askEnd, shields, redAlert };

void say(const char* what, std::string_view text) {
    std::printf("%s %.*s\n", what, static_cast<int>(text.size()), text.data());
}

// Stars, and a planet that the sun lights from the left.
void paintSpace(uint8_t* pixels) {
    DecorRandom random(5);
    for (int i = 0; i < 500; ++i) {
        const int x = random.next() % screenWidth, y = random.next() % screenHeight;
        pixels[y * screenWidth + x] = make::shade(make::Ramp::blue, 5 + random.next() % 11);
    }
    constexpr int radius = 150, centerX = 500, centerY = 360;
    for (int y = -radius; y <= radius; ++y) {
        for (int x = -radius; x <= radius; ++x) {
            const int px = centerX + x, py = centerY + y;
            const double inside = double(radius) * radius - x * x - y * y;
            if (inside < 0 || px < 0 || px >= screenWidth || py < 0 || py >= screenHeight) continue;
            const double light = (-0.75 * x - 0.35 * y + 0.55 * std::sqrt(inside)) / radius;
            const double dither = (random.next() % 100) / 100.0;
            pixels[py * screenWidth + px] =
                make::shade(make::Ramp::cyan, static_cast<int>(std::max(light, 0.0) * 12 + dither));
        }
    }
}

int makePanel() {
    constexpr int width = 260, height = 190;
    const int panel = winsysWindowCreate(40, 40, width, height, colorFill, {});
    const int line = fontCurrent().lineHeight();
    winsysWindowDrawBorder(panel);
    winsysMenuBarCreate(panel, 6, 6, width - 12, line + 6, colorMessage, colorFace);
    winsysMenuBarAdd(panel, 6, "Fleet", 0x121, std::vector<std::string>{"Report", "", "Recall"},
                     colorMessage, colorFace);
    winsysMenuBarAdd(panel, 70, "Station", 0x11F, std::vector<std::string>{"Dock", "Repair"},
                     colorMessage, colorFace);
    const struct {
        const char* text;
        int x, y, value;
        ButtonFlags flags;
    } buttons[] = {
        {"Name", 16, 40, askName, {}},
        {"Number", 96, 40, askNumber, {}},
        {"Ships", 16, 70, pickShip, {}},
        {"Orders", 96, 70, openMenu, {}},
        {"Notice", 16, 100, sayNotice, {}},
        {"End", 96, 100, askEnd, {}},
        {"Shields", 16, 140, shields, {ButtonFlag::twoState, ButtonFlag::onPress}},
        {"Red alert", 112, 140, redAlert, {ButtonFlag::twoState, ButtonFlag::onPress}},
    };
    std::vector<int> states;
    for (const auto& button : buttons) {
        const bool state = bool(button.flags);
        const int id =
            winsysButtonAddText(panel, button.x, button.y, -1, -1, state ? button.value : -1,
                                state ? -1 : button.value, button.text, button.flags);
        if (state) {
            winsysButtonSetProcs(id, {}, {},
                                 [](int, int value) { std::printf("down %d\n", value); }, {});
            states.push_back(id);
        }
    }
    winsysButtonRadioGroup(states);
    winsysWindowShow(panel);
    winsysWindowDraw(panel);
    return panel;
}

// The first poll after a choice is that of the box which it has opened.
int asked = 0;
void tellOpenBox(int) {
    if (asked) say("open", std::to_string(std::exchange(asked, 0)));
}

void answer(int code) {
    static const std::vector<std::string> ships{
        "Aurora",  "Bastion", "Corona",  "Dauntless", "Ember",   "Falcon",  "Gale",
        "Horizon", "Ibis",    "Javelin", "Kestrel",   "Lantern", "Meridian"};
    static std::string name = "Captain";
    static int number = 12;
    asked = code;
    switch (code) {
        case askName:
            if (winsysStringDialog(name, 20, "Your name:", 200, 150) == 0) say("name", name);
            break;
        case askNumber:
            if (winsysNumberDialog(number, -5, 40, 0, "Wing:", 200, 150) == 0)
                say("number", std::to_string(number));
            break;
        case pickShip: {
            const int ship = winsysListDialog("Ships", ships, {}, 200, 100, colorMessage);
            say("ship", ship < 0 ? "none" : ships[static_cast<size_t>(ship)]);
            break;
        }
        case openMenu: {
            const std::vector<std::string> orders{"Follow me", "Hold position", "", "Attack"};
            const int order = winsysPopupMenu(orders, 200, 110, colorMessage);
            say("order", order < 0 ? "none" : orders[static_cast<size_t>(order)]);
            break;
        }
        case sayNotice:
            winsysNoticeShow("The fleet is under way.", colorMessage);
            break;
        case askEnd:
            if (winsysYesNoBox("Leave the bridge?", 240, 200, colorMessage) == 1)
                inputRequestQuit();
            break;
        default:
            say("event", std::to_string(code));
            break;
    }
}

void windowsMain(int, const char* const*) {
    std::setvbuf(stdout, nullptr, _IOLBF, 0);
    d3d_InstallVideoRenderer();
    if (!dbOpen("data.dat", "", "")) std::printf("no data.dat\n");
    colorSetNameHook(mainResolvePathText);
    winsysSetTitle("Windows");
    if (const int error = winsysStart(videoSetMode640x480x16, {})) {
        std::printf("winsysStart: %d\n", error);
        return;
    }
    const int space = winsysWindowCreate(0, 0, screenWidth, screenHeight, winsysColorIndex(0),
                                         {WindowFlag::neverRaised, WindowFlag::noRaise});
    paintSpace(winsysWindowGetBuffer(space));
    winsysWindowDraw(space);
    makePanel();
    mouseShowCursor();
    inputAddBackgroundTask(tellOpenBox);
    std::printf("ready\n");
    while (!inputQuitRequested()) {
        const int code = winsysPollInput();
        if (code >= 0) answer(code);
        if (code == keyEscape) break;
        if (code == eventNone) frameWait();
    }
    std::printf("end\n");
    winsysExit();
}

}  // namespace

int main() { return WinMain("", windowsMain) == 1 ? 0 : 1; }
