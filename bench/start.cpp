// From the program's first step to its first frame, with the small world that lies beside this
// program. The player waits for this, so it has to stay under a second.
#include "base/state.h"
#include "game/shell/gamemain.h"
#include "platform/fakes.h"
#include "Wbx/database.h"
#include "Wbx/windows.h"

#include <benchmark/benchmark.h>

#include <chrono>
#include <cstdlib>
#include <filesystem>

namespace {

constexpr double longestStart = 1;  // seconds

double now() {
    return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch())
        .count();
}

// Notes when the main loop has been through once, and closes itself.
class FirstFrame : public FakeWindow {
public:
    void frameWait() override {
        if (!at) at = now();
        requestClose();
    }
    double at = 0;
};

void startToFirstFrame(benchmark::State& state) {
    for (auto _ : state) {
        stateReset(StateLife::mission);
        stateReset(StateLife::program);
        FirstFrame window;
        FakeInput input;
        const Installed<Window> installedWindow(window);
        const Installed<DirectInput> installedInput(input);

        const char* const arguments[] = {"C:\\DROMERY\\dromery.exe"};
        const double start = now();
        gameMain(1, arguments);
        state.SetIterationTime(window.at - start);
        if (window.at - start > longestStart)
            state.SkipWithError("The first frame comes too late.");
        winsysExit();
        dbCloseAll();
    }
}
BENCHMARK(startToFirstFrame)->UseManualTime()->Iterations(5)->Unit(benchmark::kMillisecond);

}  // namespace

int main(int argc, char** argv) {
    char user[] = "/tmp/dromeryXXXXXX";
    setenv("VARKESH_USER", mkdtemp(user), 1);
    setenv("SDL_AUDIODRIVER", "dummy", 1);
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
    std::filesystem::remove_all(user);
}
