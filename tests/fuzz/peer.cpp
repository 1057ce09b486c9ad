// A hostile peer against the session: every code, on every kind of stream, in every state.
#include "tests/fuzz/seeds.h"
#include "tests/support/hostilepeer.h"

extern "C" int LLVMFuzzerInitialize(int* argc, char*** argv) {
    for (uint8_t state = 0; state < static_cast<int>(HostilePeer::State::count); ++state)
        for (uint8_t role = 0; role < static_cast<int>(HostilePeer::Role::count); ++role) {
            std::vector<uint8_t> bytes{state};
            // A slot and a nested chat line, which is also a fair start for most other messages.
            for (uint8_t code = 72; code > 7; --code)
                bytes.insert(bytes.end(), {role, code, 10, 0, 2, 0, 0, 0, 4, 0, 0, 0, 13});
            fuzzSeed(*argc, *argv, "peer-" + std::to_string(state * 10 + role), bytes);
        }
    return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    HostilePeer::play({data, size});
    return 0;
}
