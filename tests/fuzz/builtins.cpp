// Builtins in any order, with any of the hostile arguments, in a living world. An input is three
// bytes a call, and each gets a game of its own.
#include "base/state.h"
#include "tests/fuzz/seeds.h"
#include "tests/support/builtincalls.h"

#include <cstdlib>

extern "C" int LLVMFuzzerInitialize(int* argc, char*** argv) {
    logSetSink([](std::string_view) {});
    setenv("VARKESH_DATA", "build-release/data", 0);
    std::vector<uint8_t> all;
    for (size_t i = 0; i < builtinTable().size(); ++i)
        all.insert(all.end(), {static_cast<uint8_t>(i), static_cast<uint8_t>(i >> 8), 0xFF});
    fuzzSeed(*argc, *argv, "all", all);
    return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    constexpr size_t values = std::size(hostileArguments);
    std::vector<std::string> calls;
    for (; size >= 3; data += 3, size -= 3) {
        const BuiltinRow& row = builtinTable()[(data[0] | data[1] << 8) % builtinTable().size()];
        if (builtinIsCallable(row))
            calls.push_back(
                builtinCall(row, {{data[2] / values, hostileArguments[data[2] % values]}}));
    }
    stateReset(StateLife::mission);
    stateReset(StateLife::program);
    const std::string failure = callBuiltins(calls).failure;
    if (failure.empty()) return 0;
    std::fprintf(stderr, "%s\n", failure.c_str());
    std::abort();
}
