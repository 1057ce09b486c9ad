// One of each control of the network screens, with a ship display. With --run or --shot it plays
// itself, and fails unless the screen has heard what it should.

#include "game/screen/controls/container.h"
#include "game/screen/namedwindows.h"
#include "game/ship/ship.h"
#include "tools/stage/look.h"
#include "Wbx/input.h"

#include <cstdio>

namespace {

constexpr const char* cues = R"(
    0.6 key Home
    0.8 key a
    1.0 key Enter
    1.2 point 128 246
    1.3 left 0.75
    2.4 click 60 204
    2.7 point 340 310
    2.8 left 0.4
    3.4 click 380 360
    3.7 click 380 390
    4.0 click 380 360
    4.5 click 600 20
    5.0 click 380 360
    5.5 key Esc
)";
constexpr std::string_view expected =
    "name aDromery; harbour Drumhal; level 98; button 0; button 1; button 0; ";

std::string heard;
void hear(const std::string& what) { heard += what + "; "; }

// The message box stands in for a pressed picture: it has a light and a bright patch.
void showControls() {
    const ScreenTexts harbours{"Aldmere", "Brack",  "Cinder",  "Drumhal", "Eske",
                               "Fallow",  "Gannet", "Kelmarr", "Oath",    "Wick"};
    const int amber = nwinColorIndex(1, 0.7f, 0.3f), steel = nwinColorIndex(0.5f, 0.65f, 0.85f);
    std::string name = "Dromery";
    ScreenContainer& screen = screenContainer();
    screen.Begin("mp/msgbox.gfx", "mp/bg.gfx");
    constexpr ScreenPoint light{130, 200}, bright{130, 110};

    screen.AddText(0, {40, 150, 120, 10}, screenControlFont, steel, "Name of the ship");
    screen.AddTextInput(0, {40, 164, 120, 10}, {&name, 20, amber});
    const auto choose = [&](int index) { hear("harbour " + harbours[size_t(index)]); };
    screen.AddListBox(0, {40, 200, 80, 50},
                      {&harbours, steel, amber, screenControlFont, false, choose});
    screen.AddListScrollBar(0, {124, 200, 10, 50}, 8, {124, 110, 10, 8});
    screen.AddImage(0, {240, 308, 200, 2}, light);
    screen.AddSlider(1, {240, 300, 200, 18}, {bright.x, bright.y, 10, 18}, {});
    for (const int id : {0, 1}) {
        screen.AddButton(id, {340, 350 + 30 * id, 92, 21}, ScreenButtonKind::push, [&](int which) {
            hear("button " + std::to_string(which));
            screen.SetHelpMode(which == 1);
        });
        screen.SetButtonPressedImage(id, bright, light);
        screen.SetButtonLabel(id, id == 0 ? "Ready" : "Help");
    }
    screen.SetButtonHelp(0, "Ready",
                         "Tells the host that your ship is fitted out and that you are waiting for "
                         "the others. The game begins when everybody has said so, and not before.");
    screen.SetShipDisplay(0, {300, 60, 256, 168});
    screen.SetDisplayShip(0, shipGetPlayer());

    int level = 0;
    for (int key; (key = stageFrame()) != keyEscape;) {
        screen.Draw();
        if (screen.HandleInput(key) == '\r') hear("name " + name);
        if (screen.FindSlider(1)->Value() >= 98 && std::exchange(level, 1) == 0)
            hear("level " + std::to_string(screen.FindSlider(1)->Value()));
    }
    screen.RemoveAll();
}

}  // namespace

int main(int count, char** arguments) {
    const int code = lookAtScreen("controls", {loneCruiser, cues}, showControls,
                                  {arguments + 1, arguments + count});
    std::printf("%s\n", heard.c_str());
    return count > 1 && std::string_view(arguments[1]) == "--run" && heard != expected ? 1 : code;
}
