// What scripts cost: 100 million core instructions a second or more, and a thousand waiting
// programs under half a millisecond a frame.
#include "bench/limits.h"
#include "game/script/interpret.h"
#include "tools/script/assembler.h"

static ScriptProgram* start(const char* source) {
    ScriptProgram* program =
        interpretMakeProgram("bench.int", make::assembleScript(source, "bench").code);
    interpretListProgram(program);
    return program;
}

static void measureInstructions(bench::Limits& limits) {
    interpretInitOpcodes();
    ScriptProgram* program = start(R"(
        var sum  var i
        while 1 {
            i = i + 1
            if i > 100 { i = 0 } else { sum = sum + i * 2 }
        }
    )");
    constexpr int slice = 100000;
    const double time = bench::bestOf(200, [&] { interpret(program, slice); });
    limits.require("the script runs", program->listed);
    limits.atLeast("millions of instructions a second", slice / time / 1000, 100);
    interpretFreeAll();
}

static void measureWaiting(bench::Limits& limits) {
    interpretInitOpcodes();
    for (int i = 0; i < 1000; ++i) start("var a = 1  wait 100000000  a = 2");
    limits.atMost("a thousand waiting programs, ms", bench::bestOf(200, interpretRunAll), 0.5);
    interpretFreeAll();
}

int main() {
    bench::Limits limits;
    measureInstructions(limits);
    measureWaiting(limits);
    return limits.exitCode();
}
