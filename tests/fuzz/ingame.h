// For inputs that need a running game: it starts once, and libFuzzer's loop runs inside one of its
// frames. There winsysPollInput() plays the next one.
#pragma once

#include "tests/fuzz/seeds.h"
#include "tools/stage/stage.h"
#include "Wbx/input.h"

#include <cstdio>
#include <cstdlib>
#include <functional>
#include <utility>
#include <vector>

extern "C" int LLVMFuzzerRunDriver(int* argc, char*** argv,
                                   int (*callback)(const uint8_t* data, size_t size));
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size);

[[noreturn]] inline void fuzzFinding(std::string_view what) {
    std::fprintf(stderr, "%.*s\n", static_cast<int>(what.size()), what.data());
    std::abort();
}

// To be called from LLVMFuzzerInitialize, which libFuzzer calls again from within the game.
inline int fuzzInGame(int argc, char** argv, Stage::Source game,
                      std::function<void(Stage&)> prepare) {
    static bool running = false;
    if (std::exchange(running, true)) return 0;
    setenv("VARKESH_DATA", "build-release/data", 0);
    // A world has caches, so what an input leaves behind is no leak.
    std::vector<char*> arguments(argv, argv + argc);
    static char noLeaks[] = "-detect_leaks=0";
    arguments.insert(arguments.begin() + 1, noLeaks);
    int count = argc + 1;
    char** values = arguments.data();

    Stage stage(std::move(game));
    stage.at(1, [&] {
        prepare(stage);
        std::exit(LLVMFuzzerRunDriver(&count, &values, LLVMFuzzerTestOneInput));
    });
    fuzzFinding("the game has ended: " + stage.run().failure);
}
