// What ships cost, with the small world that lies beside this program: a frame of 16 cruisers at
// rest takes a 50th of the yardstick at most, one of 64 five times that, and a further ship of a
// class that is loaded comes within one yardstick.
#include "bench/limits.h"
#include "bench/yardstick.h"
#include "game/core/clock.h"
#include "game/core/frametime.h"
#include "game/core/gamestate.h"
#include "game/ship/flight/shipupdate.h"
#include "game/ship/ship.h"
#include "game/ship/shipload.h"
#include "platform/clock.h"
#include "tools/stage/stage.h"

#include <cmath>

namespace {

constexpr const char* cruisers[] = {"vcru", "acru", "ncru", "dcru", "ccru", "mcru"};
constexpr float spacing = 4000;

class Anchorage {
public:
    void growTo(size_t count) {
        while (ships_.size() < count) add(cruisers[ships_.size() % std::size(cruisers)]);
    }

    void add(const char* className) {
        const auto column = static_cast<float>(ships_.size() % 8);
        const auto row = static_cast<float>(ships_.size() / 8);
        ships_.push_back(loadShipSystems(className, false, column * spacing, 0, row * spacing));
    }

    // The mean of a second, since some of the work isn't done in every frame.
    static double frameTime() {
        constexpr int frames = 60;
        double best = 1e30;
        for (int run = 0; run < 5; ++run) {
            double sum = 0;
            for (int frame = 0; frame < frames; ++frame) {
                Clock::get().sleepMicroseconds(1'000'000 / frames);
                mainBeginFrame();
                sum += bench::bestOf(1, shipsUpdateAll);
                mainEndFrame();
            }
            best = std::min(best, sum / frames);
        }
        return best;
    }

    bool allUpToDate() const {
        return std::ranges::all_of(ships_, [](const Ship* ship) {
            return shipIsValid(ship) && ship->shields &&
                   std::abs(ship->lastUpdateTime - clockGetMissionTime()) < 0.01;
        });
    }

private:
    std::vector<const Ship*> ships_;
};

void measure(bench::Limits& limits, double yardstick) {
    mainBeginMission();
    Anchorage anchorage;
    anchorage.growTo(16);
    limits.atMost("16 cruisers, in yardsticks", Anchorage::frameTime() / yardstick, 0.02);
    anchorage.growTo(64);
    limits.atMost("64 cruisers, in yardsticks", Anchorage::frameTime() / yardstick, 0.1);
    limits.require("every cruiser is updated", anchorage.allUpToDate());
    limits.atMost("a further cruiser with its two fighters, in yardsticks",
                  bench::bestOf(5, [&] { anchorage.add("vcru"); }) / yardstick, 1);
}

}  // namespace

int main() {
    const double yardstick = bench::yardstick();
    bench::Limits limits;
    bool measured = false;
    Stage stage(Stage::Source{"include \"shared/verdict.script\"\nwait 300\nfinish()"});
    stage.at(0.1, [&] {
        measure(limits, yardstick);
        measured = true;
    });
    const std::string failure = stage.run().failure;
    limits.require("the game runs: " + failure, measured && failure.empty());
    return limits.exitCode();
}
