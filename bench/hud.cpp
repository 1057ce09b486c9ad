// What the whole head-up display adds to a frame of the real game: both panels, the radar, the
// target's close view, a full multi-display and a spoken line. Frames with it and without it take
// turns.
#include "bench/yardstick.h"
#include "engine3d/bufferaccess.h"
#include "game/core/options.h"
#include "game/hud/spoken.h"
#include "tools/stage/stage.h"

namespace {

constexpr const char* script = R"(
    include "shared/gunnery.script"
    openRange()
    takeOver("Varkesh Cruiser")
    for i = 1 to 15 { ahead = target("Dask Cruiser", i * 900 - 7000, 500, 20000 - i * 1000) }
    shipsettarget(gun, ahead)
    for line = 0 to 12 {
        setMFDLine(line, "A line of the display", 7, 1, 60)
        setMFDLineSecondary(line, "100%", 7, 3, 60)
    }
    scriptAddHudDialog("Helm", "Fifteen of them, Captain, and they are all between us and the way home.",
                       "", 60, 16, 0, 0)
    wait 6000
    finish())";

}  // namespace

int main() {
    bench::Limits limits;
    const double yardstick = bench::yardstick();
    Stage stage(Stage::Source{script});
    stage.fillAlways();
    const uint32_t everything = optionValues().shownGauges;
    double best[2] = {1e9, 1e9};
    bool measures = false, shown = true, spoken = false;
    auto start = std::chrono::steady_clock::now();
    stage.at(1, [&] { measures = true; });
    stage.at(5, [&] { measures = false; });
    stage.everyFrame([&] {
        const BufferAccess finished(lockColour);
        if (measures) best[shown] = std::min(best[shown], bench::milliseconds(start));
        spoken = spoken || hudDialogBoxShown();
        shown = !shown;
        optionValues().shownGauges = shown ? everything : 0;
        start = std::chrono::steady_clock::now();
    });
    const std::string failure = stage.run().failure;
    limits.require("the display is drawn " + failure,
                   failure.empty() && spoken && best[1] > best[0]);
    limits.atMost("the head-up display, in yardsticks", (best[1] - best[0]) / yardstick, 1.0 / 20);
    return limits.exitCode();
}
