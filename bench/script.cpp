// What scripts cost: 100 million core instructions a second or more, and a thousand waiting
// programs under half a millisecond a frame.
#include "game/script/interpret.h"
#include "tools/script/assembler.h"

#include <benchmark/benchmark.h>

static ScriptProgram* start(const char* source) {
    ScriptProgram* program =
        interpretMakeProgram("bench.int", make::assembleScript(source, "bench").code);
    interpretListProgram(program);
    return program;
}

static void scriptInstructions(benchmark::State& state) {
    interpretInitOpcodes();
    ScriptProgram* program = start(R"(
        var sum  var i
        while 1 {
            i = i + 1
            if i > 100 { i = 0 } else { sum = sum + i * 2 }
        }
    )");
    constexpr int slice = 100000;
    for (auto _ : state) interpret(program, slice);
    state.SetItemsProcessed(state.iterations() * slice);
    interpretFreeAll();
}
BENCHMARK(scriptInstructions);

static void scriptThousandWaiting(benchmark::State& state) {
    interpretInitOpcodes();
    for (int i = 0; i < 1000; ++i) start("var a = 1  wait 100000000  a = 2");
    for (auto _ : state) interpretRunAll();
    interpretFreeAll();
}
BENCHMARK(scriptThousandWaiting)->Unit(benchmark::kMillisecond);

BENCHMARK_MAIN();
