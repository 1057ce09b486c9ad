// Builtins in any order, with plausible and with hostile arguments, in a living world. An input is
// two bytes for each builtin, and one for each of its arguments.
#include "tests/fuzz/ingame.h"
#include "tests/support/builtincalls.h"

namespace {

constexpr size_t mostCalls = 6;
constexpr uint8_t plausible = 0;

std::optional<BuiltinCaller> caller;

std::vector<std::string> readCalls(std::span<const uint8_t> bytes) {
    ByteReader input(bytes);
    std::vector<std::string> calls;
    while (input.remaining() >= 2 && calls.size() < mostCalls) {
        const BuiltinRow& row = builtinTable()[input.u16be() % builtinTable().size()];
        std::map<size_t, std::string> others;
        for (size_t place = 0; place < plausibleArguments(row).size() && !input.atEnd(); ++place)
            if (const uint8_t choice = input.u8(); choice != plausible)
                others[place] = hostileArguments[choice % std::size(hostileArguments)];
        if (builtinIsCallable(row)) calls.push_back(builtinCall(row, others));
    }
    return calls;
}

}  // namespace

extern "C" int LLVMFuzzerInitialize(int* argc, char*** argv) {
    logSetSink([](std::string_view) {});
    return fuzzInGame(*argc, *argv, {BuiltinCaller::bystander, "limit 1e12"}, [=](Stage& stage) {
        caller.emplace(stage);
        for (size_t i = 0; i < builtinTable().size(); ++i) {
            ByteWriter seed;
            seed.u16be(static_cast<uint16_t>(i));
            seed.zeros(plausibleArguments(builtinTable()[i]).size());
            fuzzSeed(*argc, *argv, std::to_string(i), seed.data);
        }
    });
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    caller->begin(readCalls({data, size}));
    while (!caller->done() && !inputQuitRequested()) {
        winsysPollInput();
        frameWait();
    }
    if (inputQuitRequested()) caller->fail("the game ends");
    if (const std::string& failure = caller->outcomes().failure; !failure.empty())
        fuzzFinding(failure);
    return 0;
}
