// Damaged lists of explosions: wrong lines are skipped.
#include "game/ship/show/explosions.h"

#include "base/log.h"
#include "base/reader.h"
#include "tests/fuzz/seeds.h"

extern "C" int LLVMFuzzerInitialize(int* argc, char*** argv) {
    logSetSink([](std::string_view) {});
    fuzzSeed(*argc, *argv, "explosions",
             bytesOf("# blasts\nfire1: transparent: 31,0,0: expla\nphaser: opaque: spark\n"));
    return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    explosionsRead(textOf({data, size}));
    explosionPick(ExplosionClass::fire1);
    explosionsFree();
    return 0;
}
