#include "tools/stage/look.h"

#include "base/text.h"
#include "game/core/gamestate.h"
#include "game/frontend/pointer.h"
#include "game/screen/namedwindows.h"
#include "game/screen/screeninput.h"
#include "game/shell/mainview.h"
#include "game/ship/ship.h"
#include "game/sound/sfx.h"
#include "platform/files.h"
#include "platform/window.h"
#include "tools/formats/files.h"
#include "tools/formats/png.h"
#include "tools/stage/recorder.h"
#include "tools/stage/words.h"
#include "Wbx/input.h"

#include <algorithm>
#include <chrono>
#include <cstdio>

namespace {

// False for a list that isn't one of seconds.
bool orderPictures(Stage& stage, const std::string& name, std::string_view list) {
    double last = 0;
    for (const auto text : textSplit(list, ',')) {
        const auto second = textToNumber<double>(text);
        if (!second) return false;
        last = std::max(last, *second);
        const std::string file = "look-" + name + '-' + std::string(text) + ".png";
        stage.shoot(*second, [file](const Picture32& picture) {
            const bool saved = savePng(file, picture.width, picture.height, picture.pixels);
            std::printf(saved ? "%s\n" : "%s can't be written\n", file.c_str());
        });
    }
    stage.endAt(last + 0.2);
    return true;
}

void tell(const SceneVerdict& verdict, double realSeconds) {
    std::puts(verdict.failure.empty() ? "passed" : ("failed: " + verdict.failure).c_str());
    std::printf("%.1f game seconds, %d frames, %.1f real seconds\n", verdict.gameSeconds,
                verdict.frames, realSeconds);
    for (const std::string& note : verdict.notes) std::printf("note: %s\n", note.c_str());
}

void saveRecording(const Recorder& recorder, const std::string& file) {
    std::fputs(recorder.describe().c_str(), stdout);
    std::printf("%d sounds were lost, since too many played\n", sfxLostCount());
    const bool saved = make::writeFile(file, make::packWave(recorder.mixed()));
    std::printf(saved ? "%s\n" : "%s can't be written\n", file.c_str());
}

}  // namespace

int lookAt(Stage& stage, const std::string& name, std::span<char* const> switches) {
    const std::string_view mode = switches.empty() ? "" : switches[0];
    std::shared_ptr<Recorder> recorder;
    if (mode == "--record") stage.record(recorder = std::make_shared<Recorder>());
    std::optional<ScreenWords> words;
    if (mode == "--run" || mode == "--words") words.emplace(stage);
    if (mode == "--words") {
        if (!words->asked()) {
            std::printf("Write \"at SECOND\" into %s first.\n",
                        std::filesystem::weakly_canonical(stage.beside(".words")).c_str());
            return 2;
        }
        stage.endAt(words->lastSecond() + 0.2);
    }
    const bool understood =
        mode == "--shot" ? orderPictures(stage, name, switches.size() > 1 ? switches[1] : "0")
                         : mode.empty() || words || recorder;
    if (!understood) {
        std::fputs("Usage: ./look NAME [--run | --shot SECONDS,... | --words | --record]\n",
                   stderr);
        return 2;
    }
    if (mode.empty()) stage.needsNoVerdict();  // whoever plays may end it as he likes
    const auto start = std::chrono::steady_clock::now();
    SceneVerdict verdict = mode.empty() ? stage.play() : stage.run();
    if (words && verdict.failure.empty()) {
        if (mode == "--words" && !words->renew()) verdict.failure = "the words can't be written";
        if (const std::string other = words->difference(); mode == "--run" && !other.empty())
            verdict.failure = "the screen says something else (./look " + name +
                              " --words renews the file)\n" + other;
    }
    tell(verdict, std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
    if (recorder) saveRecording(*recorder, "look-" + name + ".wav");
    return verdict.failure.empty() ? 0 : 1;
}

void stageOpenScreen(std::function<void()> screen) {
    // Filters run after the tick, where a station's key would be handled too.
    nwinAddKeyFilter([screen, opened = std::make_shared<bool>()](int) {
        if (!shipGetPlayer() || !mainHasView() || std::exchange(*opened, true)) return 0;
        mainRemoveView();
        mainSwapControlsEnabled(0);
        nwinSelect(nwinCreate("screen", 0, 0, nwinScreenWidth(), nwinScreenHeight(), 0, {}));
        nwinFill(0.06f, 0.08f, 0.12f);
        stageFrame();  // the tick finds that the view is gone
        nwinRefresh();
        mouseShow();
        screen();
        inputRequestQuit();
        return 1;
    });
}

int stageFrame() {
    frameWait();
    const int code = nwinPollInput();
    return inputQuitRequested() ? keyEscape : code;
}

int lookAtScreen(const std::string& name, Stage::Source source, std::function<void()> screen,
                 std::span<char* const> switches) {
    if (switches.empty()) source.cues.clear();
    Stage stage(std::move(source));
    // The star systems that a person makes are his own, and the next start finds them.
    if (switches.empty())
        stage.keep("systems", FolderFiles::usualFolders().userRoot + "/dromery/systems");
    stageOpenScreen(std::move(screen));
    return lookAt(stage, name, switches);
}
