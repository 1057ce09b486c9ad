// From the program's first step until the title is seen, with the small world that lies beside this
// program. The player waits for this, so it has to stay under a second.
#include "base/state.h"
#include "bench/limits.h"
#include "game/shell/gamemain.h"
#include "platform/fakes.h"
#include "tools/stage/picture32.h"
#include "Wbx/database.h"
#include "Wbx/windows.h"

#include <cstdlib>
#include <filesystem>

namespace {

constexpr double giveUp = 5000;  // ms

// Closes itself when a hundredth of the picture is bright enough to read.
class Watcher : public FakeWindow {
public:
    void frameWait() override {
        screenShowChanges();
        if (bench::milliseconds(start_) > giveUp) requestClose();
        FakeWindow::frameWait();
    }
    void show(const ScreenPicture& screen) override {
        const Picture32 picture = toPicture32(screen);
        const auto isBright = [](uint32_t pixel) { return (pixel >> 8 & 255) >= 128; };
        if (std::ranges::count_if(picture.pixels, isBright) * 100 < std::ssize(picture.pixels))
            return;
        seenAfter = std::min(seenAfter, bench::milliseconds(start_));
        requestClose();
    }
    double seenAfter = giveUp;

private:
    std::chrono::steady_clock::time_point start_ = std::chrono::steady_clock::now();
};

double startToTitle() {
    stateReset(StateLife::mission);
    stateReset(StateLife::program);
    Watcher window;
    FakeInput input;
    const Installed<Window> installedWindow(window);
    const Installed<DirectInput> installedInput(input);
    const char* const arguments[] = {"C:\\DROMERY\\dromery.exe"};
    gameMain(1, arguments);
    winsysExit();
    dbCloseAll();
    return window.seenAfter;
}

}  // namespace

int main() {
    char user[] = "/tmp/dromeryXXXXXX";
    setenv("VARKESH_USER", mkdtemp(user), 1);
    setenv("VARKESH_ADDRESS", "127.0.0.1", 1);
    setenv("SDL_AUDIODRIVER", "dummy", 1);
    bench::Limits limits;
    limits.atMost("until the title is seen, ms",
                  std::min({startToTitle(), startToTitle(), startToTitle()}), 1000);
    std::filesystem::remove_all(user);
    return limits.exitCode();
}
