// What each station costs while 16 cruisers fight outside: opening it, and one frame, with the
// simulation. The captain visits them in turn, three times.
#include "base/text.h"
#include "bench/yardstick.h"
#include "game/ship/ship.h"
#include "game/ship/systems/statistics.h"
#include "game/station/station.h"
#include "tools/stage/stage.h"

#include <numeric>

namespace {

constexpr const char* script = R"(
    include "shared/fleets.script"
    critical proc begin {
        openWar()
        for number = 0 to 7 {
            var own = enlist(blue, number)
            var enemy = enlist(red, number)
            if number == 0 {
                board(own)
                shipsettarget(own, enemy)
            }
            engage(own, enemy)
        }
    }
    begin()
    while 1 { wait 60000 })";

struct Visited {
    const char* name;
    Station station;
    double opening = 1e9;             // the best, in milliseconds
    std::vector<double> frames = {};  // likewise
};

constexpr int rounds = 3;
constexpr double firstSecond = 10, secondsPerVisit = 1.5;

std::string cues(int stations) {
    std::string text;
    for (int visit = 0; visit < rounds * stations; ++visit) {
        const double at = firstSecond + visit * secondsPerVisit;
        text += textFormat("%g key 9\n%g key %d\n%g key Esc\n", at, at + 0.1, visit % stations + 1,
                           at + secondsPerVisit - 0.2);
    }
    return text;
}

}  // namespace

int main() {
    bench::Limits limits;
    const double yardstick = bench::yardstick();
    // By the digits of their orders.
    std::vector<Visited> all{{"engineering", Station::engineering}, {"helm", Station::helm},
                             {"communications", Station::comm},     {"security", Station::security},
                             {"medical", Station::medical},         {"science", Station::science},
                             {"weapons", Station::weapons},         {"library", Station::library},
                             {"damage control", Station::damage}};
    Stage stage(Stage::Source{script, cues(int(all.size()))});
    stage.fillAlways();

    bool seated = false;
    double damage = 0;
    auto start = std::chrono::steady_clock::now();
    stage.everyFrame([&] {
        const double time = bench::milliseconds(start);
        const bool before = std::exchange(seated, stationIsActive());
        const auto visited = std::ranges::find(all, stationGetCurrent(), &Visited::station);
        if (seated && before) visited->frames.push_back(time);
        if (seated && !before) visited->opening = std::min(visited->opening, time);
        // Nobody may die, or the battle would get cheaper.
        for (Ship& ship : ships())
            if (ship.hull) ship.hull->efficiency = ship.hull->maxEfficiency = 1;
        start = std::chrono::steady_clock::now();
    });
    const double end = firstSecond + rounds * double(all.size()) * secondsPerVisit;
    stage.at(end, [&] { damage = damageStatsSum(nullptr, nullptr, tallyWeapons); });
    stage.endAt(end);
    const std::string failure = stage.run().failure;
    limits.require("a battle outside " + failure, failure.empty() && damage > 0);

    for (const auto& [name, station, opening, frames] : all) {
        const double mean = std::reduce(frames.begin(), frames.end()) / double(frames.size());
        limits.atMost(textFormat("%s opens, in yardsticks", name), opening / yardstick, 6);
        limits.atMost(textFormat("a frame of %s, in yardsticks", name), mean / yardstick, 0.25);
    }
    return limits.exitCode();
}
