// What a battle costs, through the real tick: the simulation alone, of 16 cruisers and of 64, and
// the whole frame of the 16, as one of their captains sees it.
#include "base/state.h"
#include "base/text.h"
#include "bench/yardstick.h"
#include "game/ai/agent/shipai.h"
#include "game/ship/ship.h"
#include "game/ship/systems/statistics.h"
#include "tools/stage/stage.h"

#include <numeric>

namespace {

using Now = std::chrono::steady_clock;

constexpr double firstSecond = 10, lastSecond = 40;  // the thick of it

constexpr const char* script = R"(
    include "shared/fleets.script"
    critical proc begin {
        openWar()
        for number = 0 to %d {
            var own = enlist(blue, number)
            if number == 0 { %s(own) }
            engage(own, enlist(red, number))
        }
    }
    begin()
    while 1 { wait 60000 })";

struct Battle {
    int cruisers;
    int width = 0, height = 0;  // none: without a view
};

// Nobody may die, or the battle would get cheaper.
int mendAndCountFighting() {
    int fighting = 0;
    for (Ship& ship : ships()) {
        if (GetShipCurrentPlanName(&ship) != "FightPlan") continue;
        ship.hull->efficiency = ship.hull->maxEfficiency = 1;
        ++fighting;
    }
    return fighting;
}

// In milliseconds, sorted.
std::vector<double> frameTimes(bench::Limits& limits, const Battle& battle) {
    const bool seen = battle.width > 0;
    Stage stage(
        Stage::Source{textFormat(script, battle.cruisers / 2 - 1, seen ? "board" : "shipsetplayer"),
                      seen ? textFormat("display %d %d\n", battle.width, battle.height) : ""});
    if (seen) stage.fillAlways();
    std::vector<double> times;
    std::optional<Now::time_point> last;
    int fighting = 0;
    double damage = 0;
    stage.at(firstSecond, [&] { last = Now::now(); });
    stage.everyFrame([&] {
        if (last) times.push_back(bench::milliseconds(*last));
        fighting = mendAndCountFighting();
        if (last) last = Now::now();
    });
    stage.at(lastSecond, [&] {
        last.reset();
        damage = damageStatsSum(nullptr, nullptr, tallyWeapons);
        limits.require("all to be fighting", fighting >= battle.cruisers * 9 / 10 && damage > 0);
    });
    stage.endAt(lastSecond + 0.1);
    const std::string failure = stage.run().failure;
    stateReset(StateLife::mission);
    stateReset(StateLife::program);
    limits.require("the battle to go well: " + failure, failure.empty() && !times.empty());
    if (times.empty()) times.push_back(1e9);
    std::ranges::sort(times);
    return times;
}

double mean(const std::vector<double>& times) {
    return std::reduce(times.begin(), times.end()) / double(times.size());
}

}  // namespace

int main() {
    bench::Limits limits;
    const double yardstick = bench::yardstick();
    for (const auto& [cruisers, limit] : {std::pair{16, 0.1}, std::pair{64, 1.2}})
        limits.atMost(textFormat("the simulation of %d, in yardsticks", cruisers),
                      mean(frameTimes(limits, {cruisers})) / yardstick, limit);
    for (const auto& [battle, limit] :
         {std::pair{Battle{16, 640, 480}, 1.0 / 3}, std::pair{Battle{16, 1600, 1200}, 0.5}}) {
        const std::vector<double> times = frameTimes(limits, battle);
        const std::string frame = textFormat("the frame at %d x %d", battle.width, battle.height);
        limits.atMost(frame + ", in yardsticks", mean(times) / yardstick, limit);
        limits.atMost(frame + ", the slowest of 99 in 100, in medians",
                      times[times.size() * 99 / 100] / times[times.size() / 2], 3);
    }
    return limits.exitCode();
}
