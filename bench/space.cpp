// The small world's places at 640 x 480: whole frames in the thick of the belt and in the nebula's
// fog, and the wait on entering each system.
#include "base/state.h"
#include "base/text.h"
#include "bench/yardstick.h"
#include "game/ship/ship.h"
#include "game/world/galaxy/loading.h"
#include "game/world/gascloud.h"
#include "tools/stage/stage.h"

namespace {

using Now = std::chrono::steady_clock;

std::string failureOf(Stage& stage) {
    const SceneVerdict verdict = stage.run();
    stateReset(StateLife::mission);
    stateReset(StateLife::program);
    return verdict.failure;
}

// In milliseconds; `isThere` tells that the ship is where it should be measured.
double bestFrame(bench::Limits& limits, const std::string& way, bool (*isThere)()) {
    Stage stage(Stage::Source{"include \"shared/tour.script\"\n" + way});
    double best = 1e9;
    std::optional<Now::time_point> last;
    stage.at(1, [&] {
        shipGetPlayer()->rockWatchRadius = 12000;
        last = Now::now();
    });
    int frames = 0;
    stage.everyFrame([&] {
        if (!last || !shipGetPlayer() || !isThere()) return;
        // The first is only the rest of a frame.
        if (frames++ > 0) best = std::min(best, bench::milliseconds(*last));
        last = Now::now();
    });
    stage.at(3, [&] { last.reset(); });
    stage.fillAlways();
    stage.endAt(3.1);
    const std::string failure = failureOf(stage);
    limits.require("the flight to go well: " + failure, failure.empty() && frames > 100);
    return best;
}

double entering(bench::Limits& limits, const char* system) {
    Stage stage(Stage::Source{"include \"shared/space.script\"\nopenSpace()\n"});
    double time = 1e9;
    stage.at(0.5, [&] {
        const auto start = Now::now();
        if (spaceSetPositionByName(system)) time = bench::milliseconds(start);
    });
    stage.endAt(0.6);
    const std::string failure = failureOf(stage);
    limits.require("the system to load: " + failure, failure.empty());
    return time;
}

}  // namespace

int main() {
    bench::Limits limits;
    const double yardstick = bench::yardstick();
    const double belt = bestFrame(limits,
                                  "arriveIn(\"Kelmarr\")\n"
                                  "flyAt(\"Old Brannoch\", 40000, -25000, -123000, 0, -1.57)\n",
                                  [] { return shipGetPlayer()->nearbyRocks.size() > 20; });
    limits.atMost("a frame in the belt, in yardsticks", belt / yardstick, 0.25);
    const double fog =
        bestFrame(limits, "arriveIn(\"Issuvane\")\nmoveobject(ship, 150000, 50000, 850000)\n",
                  cameraInAtmosphere);
    limits.atMost("a frame in the nebula, in yardsticks", fog / yardstick, 0.25);
    for (const char* system : {"Orrowen", "Kelmarr", "Issuvane", "Drumhal"}) {
        const double time = std::min(entering(limits, system), entering(limits, system));
        limits.atMost(textFormat("entering %s, in yardsticks", system), time / yardstick, 15);
    }
    return limits.exitCode();
}
