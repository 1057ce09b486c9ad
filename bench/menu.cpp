// What the title menu costs while the player does nothing, with its music and its animation, and
// how long he waits after his click for a mission's first frame.
#include "game/frontend/menu.h"

#include "base/state.h"
#include "bench/yardstick.h"
#include "game/core/gamestate.h"
#include "game/frontend/menu/skin.h"
#include "game/shell/mainview.h"
#include "game/sound/music.h"
#include "platform/fakes.h"
#include "platform/fakesockets.h"
#include "tools/stage/stage.h"
#include "Wbx/input.h"

#include <ctime>

namespace {

const Stage::Source game{R"(include "shared/game.script")"};

void measureRest(bench::Limits& limits) {
    constexpr double from = 3, to = 13;  // game seconds; by then the buttons have unfolded
    Stage stage(game);
    stage.fillAlways();
    std::clock_t start = 0, end = 0;
    bool rests = false;
    stage.at(from, [&] { start = std::clock(); });
    stage.at(to, [&] {
        end = std::clock();
        rests = feShownScreen() == FeScreen::title && musicCurrentSong() == feTitleSong;
    });
    stage.endAt(to + 0.1);
    const std::string failure = stage.run().failure;
    limits.require("the title is up and its song plays " + failure, failure.empty() && rests);
    limits.atMost("the menu at rest, in cores", double(end - start) / CLOCKS_PER_SEC / (to - from),
                  0.1);
}

// In milliseconds, on the real clock: what the mission's script waits for counts too.
double waitForMission(const char* file) {
    stateReset(StateLife::mission);
    stateReset(StateLife::program);
    Stage stage(game);
    stage.fillAlways();
    std::chrono::steady_clock::time_point click;
    double wait = 1e9;
    int framesWithView = 0;
    stage.at(1, [&] {
        click = std::chrono::steady_clock::now();
        feEndWithMission(file);
    });
    stage.everyFrame([&] {
        constexpr uint8_t space = 0x39;
        if (mainIsMissionLoaded() && !mainHasView()) stage.input().type(space);  // skips the movie
        if (!mainHasView() || ++framesWithView < 2) return;  // the second comes after the first
        wait = std::min(wait, bench::milliseconds(click));
        inputRequestQuit();
    });
    FakeSockets sockets;
    const Installed<Sockets> installedSockets(sockets);
    const std::string failure = stage.runLive().failure;
    if (!failure.empty()) std::printf("%s: %s\n", file, failure.c_str());
    return failure.empty() ? wait : 1e9;
}

}  // namespace

int main() {
    bench::Limits limits;
    const double yardstick = bench::yardstick();
    measureRest(limits);
    for (const char* file : {"practice.int", "watch.int", "light.int", "ledger.int"}) {
        const double wait = std::min(waitForMission(file), waitForMission(file));
        limits.atMost(
            std::string("from the click to the first frame of ") + file + ", in yardsticks",
            wait / yardstick, 60);
    }
    return limits.exitCode();
}
