// Damaged programs: each ends in an error of its own, while the program beside it keeps running and
// gets an answer to every call.
#include "base/log.h"
#include "base/state.h"
#include "game/script/interpret.h"
#include "platform/fakes.h"
#include "tests/fuzz/seeds.h"
#include "tools/script/assembler.h"
#include "Wbx/input.h"

#include <cstdlib>
#include <iterator>

namespace {

constexpr const char* seeds[] = {
    R"(
        export var shared = 5
        import proc answer(a)
        var sum  var text = "x"
        export proc join(a, b) { var c = a + "-" + b  return c }
        proc count(n) { if n > 0 { return count(n - 1) + 1 } }
        proc later { sum = answer(sum) + shared }
        after 0 do later
        when sum > 3 do later
        critical { sum = sum + count(4) }
        text = join(text, answer(3))
        wait 20
        cancel all
        shared = text + 1.5
    )",
    R"(
        import var shared
        import proc join(a, b)
        critical proc hit(a) { return floor(a / 2.5) % 3 | 1 ^ ~a }
        proc first { shared = hit(8)  exit }
        shared = join("a", 2) == "a-2" or not 0 and -1 < 2
        when shared do first
        wait 5  detach  end
    )",
};

// A game in which the player closes the window as soon as it hangs.
class ClosingWindow : public FakeWindow {
public:
    void pump() override { inputRequestQuit(); }
};

// What runs beside the damaged program: it answers calls, and makes some.
constexpr const char* neighbour = R"(
    var rounds
    export proc answer(a) { rounds = rounds + 1  return 1 }
    import proc join(a, b)
    while 1 { rounds = rounds + 1 }
)";

void require(bool condition) {
    if (!condition) std::abort();
}

int roundsOf(const ScriptProgram* program) {
    return program->data.read(static_cast<uint32_t>(program->globalBase)).number();
}

void frames(FakeClock& clock, int count) {
    for (int i = 0; i < count && !inputQuitRequested(); ++i) {
        clock.advance(16);
        interpretRunAll();
    }
}

}  // namespace

extern "C" int LLVMFuzzerInitialize(int* argc, char*** argv) {
    logSetSink([](std::string_view) {});
    for (size_t i = 0; i < std::size(seeds); ++i) {
        const make::AssembledScript script = make::assembleScript(seeds[i], "seed");
        require(script.error.empty());
        fuzzSeed(*argc, *argv, "script" + std::to_string(i), script.code);
    }
    return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    static const Bytes good = make::assembleScript(neighbour, "neighbour").code;
    stateReset(StateLife::program);
    FakeClock clock;
    ClosingWindow window;
    const Installed<Clock> installedClock(clock);
    const Installed<Window> installedWindow(window);
    interpretInitOpcodes();
    interpretSetOutput([](std::string_view) { return 0; });
    interpretSetErrorOutput([](std::string_view) { return 0; });

    Ref<ScriptProgram> beside = interpretMakeProgram("neighbour.int", good);
    interpretListProgram(beside.get());
    ScriptProgram* damaged = interpretMakeProgram("damaged.int", {data, data + size});
    if (damaged) {
        interpretListProgram(damaged);
        frames(clock, 8);
        interpretRunScript("nowhere.int");
        frames(clock, 8);
    }
    if (!inputQuitRequested()) {
        require(bool(beside));
        const int before = roundsOf(beside.get());
        frames(clock, 60);
        require(inputQuitRequested() || roundsOf(beside.get()) > before);
    }
    interpretFreeAll();
    return 0;
}
