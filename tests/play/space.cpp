// Ships in space, seen from a ship of the player's: the game's own view, without a menu.
//
//     play_space                  in a window, until it is closed
//     play_space --shot 0,1,2.5   pictures of these seconds: look-space-0.png ...
#include "base/text.h"
#include "engine3d/light.h"
#include "engine3d/object.h"
#include "game/core/clock.h"
#include "game/core/events.h"
#include "game/core/gamestate.h"
#include "game/screen/namedwindows.h"
#include "game/screen/windowtext.h"
#include "game/shell/gamemain.h"
#include "game/shell/mainview.h"
#include "game/ship/life/player.h"
#include "game/ship/ship.h"
#include "game/ship/shipload.h"
#include "platform/fakes.h"
#include "tools/formats/png.h"
#include "Wbx/color.h"
#include "Wbx/entry.h"
#include "Wbx/input.h"

#include <cstdlib>
#include <vector>

namespace {

// Keeps the picture that a player would see now.
class Film : public FakeWindow {
public:
    void show(const ScreenPicture& picture) override {
        FakeWindow::show(picture);
        width = picture.width;
        height = picture.height;
        pixels.clear();
        for (int y = 0; y < height; ++y) {
            const auto* row = reinterpret_cast<const uint16_t*>(picture.pixels + y * picture.pitch);
            for (int x = 0; x < width; ++x)
                pixels.push_back((row[x] >> 11) * 8u << 16 | (row[x] >> 5 & 63) * 4u << 8 |
                                 (row[x] & 31) * 8u);
        }
    }
    std::vector<uint32_t> pixels;
};

struct Shots {
    std::vector<double> times;
    Film* film = nullptr;
    Light* sun = nullptr;
    double start = -1;
    size_t taken = 0;
};
Shots shots;

void placeShips() {
    mainBeginMission();
    Ship* const player = loadShipSystems("vcru", 0, 0, 0, 0);

    shipSwitchPlayer(player);
    constexpr const char* others[] = {"acru", "ncru", "dcru", "ccru", "mcru"};
    float x = -460;
    for (const char* const name : others) {
        Ship* const ship = loadShipSystems(name, 0, x, x / 10, 1400);
        objectSetAngles(ship->object, 0.3f, 0.8f, 0);
        x += 230;
    }
    lightSetAmbientColour(0.6f, 0.7f, 1);
    lightSetAmbient(0.25f);
    shots.sun = lightCreate(0.6f, -0.7f, 0.6f, 1.6f);
    lightOn(shots.sun);
    nwinSelect(nwinCreate("fullscreen", 0, 0, 640, 480, 0, {}));
    colorSetPalette(colorGetTablePalette());
    mainSetViewWindow(0, 0, 640, 480);

    nwinSelect(
        nwinCreate("note", 24, 424, 236, 32, colorRgb15ToIndex(0x0443), WindowFlag::topLayer));
    nwinDrawString("Five peoples, seen from a Varkesh bridge", 220, 8, 8, colorMessage);
    nwinSelectByName("fullscreen");
}

void takeShot(double second) {
    const std::string file = textFormat("look-space-%g.png", second);
    savePng(file, shots.film->width, shots.film->height, shots.film->pixels);
    std::printf("%s\n", file.c_str());
}

void stage(int) {
    if (shots.start < 0) {
        placeShips();
        shots.start = clockGetRealTime();
    }
    shots.sun->flags.set(LightFlag::activate);
    for (Ship* ship = shipGetNext(nullptr); ship; ship = shipGetNext(ship))
        if (ship != shipGetPlayer()) objectRotate(ship->object, 0, 0.01f, 0);
    if (!shots.film) return;
    while (shots.taken < shots.times.size() &&
           clockGetRealTime() - shots.start > shots.times[shots.taken] + 0.1)
        takeShot(shots.times[shots.taken++]);
    if (shots.taken == shots.times.size()) mainRequestQuit();
}

void play(int argc, const char* const* argv) {
    eventAdd([] { inputAddBackgroundTask(stage); }, 0);  // in the first frame
    gameMain(argc, argv);
}

}  // namespace

int main(int argc, char** argv) {
    if (argc < 3) return WinMain("", play) == 1 ? 0 : 1;
    for (const std::string_view time : textSplit(argv[2], ','))
        shots.times.push_back(textLeadingDouble(time));
    setenv("SDL_AUDIODRIVER", "dummy", 1);
    Film film;
    FakeClock clock;
    FakeInput input;
    const Installed<Window> installedWindow(film);
    const Installed<Clock> installedClock(clock);
    const Installed<DirectInput> installedInput(input);
    shots.film = &film;
    const char* const arguments[] = {"C:\\DROMERY\\dromery.exe"};
    play(1, arguments);
    return 0;
}
