// Damaged subtitles: those that can be read are shown, and their movie goes on to its end.
#include "game/core/files.h"
#include "game/frontend/movie.h"
#include "platform/clock.h"
#include "tests/fuzz/ingame.h"
#include "tools/formats/files.h"
#include "tools/formats/movie.h"
#include "Wbx/windows.h"

static int window;

extern "C" int LLVMFuzzerInitialize(int* argc, char*** argv) {
    const Stage::Source world{"include \"shared/home.script\"\nopenSpace()\nwhile 1 { wait 1000 }",
                              "limit 1e12"};
    return fuzzInGame(*argc, *argv, world, [=](Stage& stage) {
        const std::filesystem::path movies =
            std::filesystem::path(std::getenv("VARKESH_DATA")) / "movies";
        for (const char* const name : {"VID00100.slv", "VID00300.slv"})
            fuzzSeed(*argc, *argv, name, bytesOf(make::readText(movies / name)));
        stage.put("short.rlv", textOf(make::packMovie({.frames = {{32, 16, 3}, {32, 16, 5}}})));
        window = winsysWindowCreate(0, 0, 640, 480, 0, WindowFlag::hidden);
    });
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    if (!fileWriteWhole("short.slv", {data, size})) fuzzFinding("no subtitles can be written");
    movieSetFlags(movieSubtitled);
    moviePlayInRect(window, "short.rlv", 0, 0, 32, 16);
    while (movieIsPlaying()) {
        Clock::get().sleepMicroseconds(100'000);
        movieStep();
    }
    return 0;
}
