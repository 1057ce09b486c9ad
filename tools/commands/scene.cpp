// scene NAME [--run | --shot SECONDS,...]: what ./look starts.
// scene --survey DATA: a step of the build, see tools/stage/survey.h.
#include "base/text.h"
#include "tools/formats/png.h"
#include "tools/stage/stage.h"
#include "tools/stage/survey.h"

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

void tell(const Verdict& verdict, double realSeconds) {
    std::puts(verdict.failure.empty() ? "passed" : ("failed: " + verdict.failure).c_str());
    std::printf("%.1f game seconds, %d frames, %.1f real seconds\n", verdict.gameSeconds,
                verdict.frames, realSeconds);
    for (const std::string& note : verdict.notes) std::printf("note: %s\n", note.c_str());
    if (verdict.standIns.empty()) return;
    std::fputs("stand-ins met:", stdout);
    for (const std::string& name : verdict.standIns) std::printf(" %s", name.c_str());
    std::puts("");
}

}  // namespace

int main(int count, char** arguments) {
    if (count == 3 && arguments[1] == std::string_view("--survey"))
        return surveyShips(arguments[2]) ? 0 : 1;
    const std::string_view mode = count > 2 ? arguments[2] : "";
    Stage stage(count > 1 ? arguments[1] : "");
    const bool understood = mode == "--shot"
                                ? orderPictures(stage, std::filesystem::path(arguments[1]).stem(),
                                                count > 3 ? arguments[3] : "0")
                                : count > 1 && (mode.empty() || mode == "--run");
    if (!understood) {
        std::fputs("Usage: scene NAME [--run | --shot SECONDS,...]\n", stderr);
        return 2;
    }
    const auto start = std::chrono::steady_clock::now();
    const Verdict verdict = mode.empty() ? stage.play() : stage.run();
    tell(verdict, std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
    return verdict.failure.empty() ? 0 : 1;
}
