// The game for hours on end, without pictures: it must not crash, hang, complain or grow.
//
//     bench_endurance                  half an hour of battles, ten minutes of random keys
//     bench_endurance --full           24 hours and one hour
//     bench_endurance BATTLES KEYS [SEED]     so many game minutes of each
//
// The time is shared among the cores. Each share is one run of the real game from its main menu,
// and depends only on its seed: VARKESH_JOBS=1 and that SEED repeat it, VARKESH_TRACE=1 tells its
// missions. In the build of ./check it runs under the sanitizers: build/bench_endurance 60 60.
#include "base/random.h"
#include "base/text.h"
#include "bench/limits.h"
#include "game/ai/core/random.h"
#include "game/bridge/fullscreen.h"
#include "game/core/gamestate.h"
#include "game/frontend/menu.h"
#include "game/frontend/menu/column.h"
#include "game/station/frame/screen.h"
#include "platform/fakes.h"
#include "platform/files.h"
#include "tools/formats/files.h"
#include "tools/script/assembler.h"
#include "tools/stage/apart.h"
#include "tools/stage/randomplayer.h"
#include "tools/stage/stage.h"
#include "Wbx/input.h"

#include <bit>
#include <malloc.h>
#include <sstream>
#include <sys/resource.h>
#include <sys/time.h>
#include <unistd.h>

namespace {

#ifdef __SANITIZE_ADDRESS__
constexpr bool sanitized = true;  // it has an allocator of its own, and looks for leaks itself
#else
constexpr bool sanitized = false;
#endif

constexpr double megabyte = 1 << 20;
constexpr double mostMegabytes = 400, mostGrowth = 4;
constexpr int hangSeconds = 120;        // of the processor, for one frame
constexpr unsigned deadSeconds = 3600;  // real ones, on however busy a machine
constexpr int frameRate = 30;
constexpr double leavingSeconds = 120;  // for the way out of a mission
constexpr const char* melee = "melee.int";

struct Share {
    bool randomKeys;
    unsigned seed;
    double seconds;
};

struct Outcome {
    double seconds = 0, missions = 0, stations = 0, menuScreens = 0;
    double peak = 0, growth = 0;  // megabytes
    std::string failure{};
};

std::filesystem::path source(std::string_view name) {
    return std::filesystem::path(programFile()).parent_path() / "sources" / name;
}

// All that the simulator offers, but for the screen that only makes a battle.
std::vector<std::string> offeredMissions() {
    std::vector<std::string> files;
    const std::string list = make::readText(source("files/scripts/missions.txt"));
    for (const auto line : textSplit(list, '\n'))
        if (line.find(':') != line.npos) files.emplace_back(line.substr(0, line.find(':')));
    std::erase(files, "create.int");
    std::erase(files, "quick.int");
    return files;
}

// Unless it is set again in time, it ends the process.
void setAlarm(int hang, unsigned dead) {
    const itimerval timer{{}, {hang, 0}};
    setitimer(ITIMER_PROF, &timer, nullptr);
    alarm(dead);
}

// Leads from mission to mission. With random keys it only steps in when they lead nowhere.
class Run {
public:
    explicit Run(const Share& share)
        : share_(share),
          random_(share.seed),
          stage_(Stage::Source{"include \"shared/game.script\"", machine()}),
          player_(stage_.input(), share.seed) {}

    Outcome perform() {
        const auto path = source("scenes/shared/melee.script");
        const auto script = make::assembleScript(make::readText(path), path.string());
        if (!script.error.empty()) return {.failure = script.error};
        stage_.put(std::string("scripts/") + melee,
                   std::string(script.code.begin(), script.code.end()));
        stage_.put("options.kmf", textFormat("Difficulty = %u\n", share_.seed % 3));
        stage_.setFrameRate(frameRate);
        stage_.endAt(share_.seconds);
        stage_.everyFrame([this] { frame(); });
        const SceneVerdict verdict = stage_.run();
        setAlarm(0, 0);

        if (!verdict.failure.empty()) outcome_.failure = verdict.failure;
        outcome_.seconds = verdict.gameSeconds;
        outcome_.stations = std::popcount(stations_);
        outcome_.menuScreens = std::popcount(screens_);
        measureMemory();
        return outcome_;
    }

private:
    std::string machine() const {
        return textFormat("limit %g\n%s%s", share_.seconds + 10,
                          share_.seed % 4 == 3 ? "display 1024 768\n" : "",
                          share_.seed % 3 == 2 ? "gamepad\n" : "");
    }
    double between(double least, double most) {
        return least + (most - least) * double(random_() % 1000) / 1000;
    }

    void frame() {
        setAlarm(hangSeconds, deadSeconds);
        if (std::exchange(inMission_, mainIsMissionLoaded()) != inMission_) turn();
        if (feMainMenuActive()) screens_ |= 1u << (int(feShownScreen()) & 31);
        if (stationIsActive()) stations_ |= 1u << (int(stationGetCurrent()) & 31);
        if (stage_.seconds() >= due_) return inMission_ ? leaveMission() : startMission();
        if (!share_.randomKeys) return;
        if (feShownScreen() == FeScreen::quit) return feResetNextScreen();
        player_.act();
    }

    void turn() {
        outcome_.missions += inMission_;
        const double stay = inMission_ ? between(20, share_.randomKeys ? 200 : 600)
                                       : (share_.randomKeys ? between(1, 120) : 1);
        due_ = stage_.seconds() + stay;
    }

    // Esc, slowly enough for each screen to take it.
    void pressEscape() {
        if (++framesOfLeaving_ % 10 == 0) stage_.input().type(1);
        if (stage_.seconds() < due_ + leavingSeconds) return;
        outcome_.failure = textFormat("at second %.0f Esc leads nowhere", stage_.seconds());
        inputRequestQuit();
    }

    void leaveMission() {
        player_.letGo();
        if (feMainMenuActive()) feEndMenu(FeExit::quit);
        pressEscape();
    }

    void startMission() {
        player_.letGo();
        if (!feMainMenuActive() || feMenuExit() != FeExit::running) return pressEscape();
        if (feColumnLayout() == FeLayout::options) return pressEscape();
        if (feColumnLayout() != FeLayout::title) return feEndMenu(FeExit::quit);

        const std::string file = random_() % 4 ? melee : missions_[random_() % missions_.size()];
        const struct mallinfo2 heap = mallinfo2();
        heaps_.push_back(double(heap.uordblks + heap.hblkhd) / megabyte);
        if (std::getenv("VARKESH_TRACE"))
            std::fprintf(stderr, "%.0f s, %.2f MB: %s\n", stage_.seconds(), heaps_.back(),
                         file.c_str());
        const uint32_t dice = 1 + uint32_t(random_() % 1'000'000);
        randSetSeed(dice);
        RandomUniform(-int(dice));
        feEndWithMission(file);
    }

    void measureMemory() {
        rusage usage{};
        getrusage(RUSAGE_SELF, &usage);
        outcome_.peak = double(usage.ru_maxrss) * 1024 / megabyte;
        // The first half of the missions fills the caches. Longest grows what captains remember:
        // each class of ships has a file of 160 KB for each class that it has fought.
        if (heaps_.size() < 2) return;
        const auto middle = heaps_.begin() + std::ssize(heaps_) / 2;
        outcome_.growth = *std::min_element(middle + (heaps_.end() - middle) / 2, heaps_.end()) -
                          *std::max_element(heaps_.begin(), middle + 1);
    }

    const Share share_;
    std::mt19937 random_;
    Stage stage_;
    RandomPlayer player_;
    const std::vector<std::string> missions_ = offeredMissions();
    Outcome outcome_;
    std::vector<double> heaps_;  // before each mission
    unsigned stations_ = 0, screens_ = 0, framesOfLeaving_ = 0;
    bool inMission_ = false;
    double due_ = share_.randomKeys ? 30 : 1;
};

std::string perform(const Share& share) {
    const Outcome outcome = Run(share).perform();
    return textFormat("%f %f %f %f %f %f %s", outcome.seconds, outcome.missions, outcome.stations,
                      outcome.menuScreens, outcome.peak, outcome.growth, outcome.failure.c_str());
}

Outcome readOutcome(const std::optional<std::string>& report) {
    if (!report) return {.failure = "it has crashed, hung or leaked"};
    Outcome outcome;
    std::istringstream words(*report);
    words >> outcome.seconds >> outcome.missions >> outcome.stations >> outcome.menuScreens >>
        outcome.peak >> outcome.growth;
    std::getline(words >> std::ws, outcome.failure);
    return outcome;
}

void endure(bench::Limits& limits, bool randomKeys, double minutes, unsigned firstSeed) {
    if (minutes <= 0) return;
    const std::string what = randomKeys ? "random keys" : "battles";
    const size_t count = apartWorkerCount();
    const double seconds = minutes * 60 / double(count);
    const auto reports = apartRun(count, [&](size_t i) {
        return perform({randomKeys, firstSeed + unsigned(i), seconds});
    });
    Outcome all;
    for (unsigned seed = firstSeed; const auto& report : reports) {
        const Outcome one = readOutcome(report);
        std::printf("%s, seed %u: %.0f s, %.0f missions, %.0f stations, %.0f screens of the menu\n",
                    what.c_str(), seed++, one.seconds, one.missions, one.stations, one.menuScreens);
        limits.require(one.failure, one.failure.empty());
        all.seconds += one.seconds;
        all.missions += one.missions;
        all.peak = std::max(all.peak, one.peak);
        all.growth = std::max(all.growth, one.growth);
    }
    limits.atLeast(what + ", game minutes", all.seconds / 60, minutes);
    limits.atLeast(what + ", missions", all.missions, double(count));
    if (sanitized) return;
    limits.atMost(what + ", MB of memory", all.peak, mostMegabytes);
    limits.atMost(what + ", MB of growth after the first missions", all.growth, mostGrowth);
}

}  // namespace

int main(int count, char** words) {
    double battles = 30, keys = 10;
    if (count == 2 && words[1] == std::string_view("--full")) {
        battles = 24 * 60;
        keys = 60;
    } else if (count == 3 || count == 4) {
        battles = std::atof(words[1]);
        keys = std::atof(words[2]);
    } else if (count != 1) {
        std::fputs("Usage: bench_endurance [--full | BATTLES KEYS [SEED]]\n", stderr);
        return 2;
    }
    const unsigned seed = count == 4 ? unsigned(std::atoi(words[3])) : 1;
    bench::Limits limits;
    endure(limits, false, battles, seed);
    endure(limits, true, keys, seed);
    return limits.exitCode();
}
