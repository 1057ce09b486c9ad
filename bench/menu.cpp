// What the title menu costs while the player does nothing, with its music and its animation.
#include "game/frontend/menu.h"
#include "bench/limits.h"
#include "game/frontend/menu/skin.h"
#include "game/sound/music.h"
#include "tools/stage/stage.h"

#include <ctime>

int main() {
    constexpr double from = 3, to = 13;  // game seconds; by then the buttons have unfolded
    bench::Limits limits;
    Stage stage(Stage::Source{R"(include "shared/game.script")"});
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
    return limits.exitCode();
}
